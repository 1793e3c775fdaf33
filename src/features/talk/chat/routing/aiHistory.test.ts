import { expect, it } from "vitest";
import { messagesToAiHistory } from "./aiHistory";

it("dates what was said on another day, but not the evening that went past midnight", () => {
  const said = (role: "user" | "ai", text: string, time: string) =>
    ({ role, text, createdAt: `2026-03-${time}:00+08:00` }) as const;
  const talk = [
    said("user", "明天期末考试", "01T22:00"),
    said("ai", "我陪着你。", "01T22:01"),
    said("ai", "昨晚好像有点辛苦。", "06T08:00"),
    said("user", "还醒着", "07T23:50"),
    said("ai", "在呢。", "08T00:10"),
  ];
  const history = (now: string) =>
    messagesToAiHistory(talk, 10, Date.parse(`2026-03-${now}:00+08:00`)).map(({ content }) => content);
  const old = ["明天期末考试\n（以上是7天前说的）", "我陪着你。", "昨晚好像有点辛苦。\n（以上是2天前说的）"];
  expect(history("08T00:20")).toEqual([...old, "还醒着", "在呢。"]);
  expect(history("09T21:00").slice(3)).toEqual(["还醒着\n（以上是昨天说的）", "在呢。"]);
});
