import { expect, it } from "vitest";
import { DANGERS } from "../dangers";
import { WARNINGS } from "./all";
import { findWarning } from "./findWarning";

it("has three answers to each thing that it warns of, and two signs of it", () => {
  const names = new Set<string>(["-", ...DANGERS]);
  const isRight = (line: string) => {
    const [danger = "", when = "", says = "", ...more] = line.split("\t");
    const signs = when.split(" ").filter((group) => !group.startsWith("!"));
    return names.has(danger) && signs.length > 1 && says.split(" / ").length === 3 && !more.length;
  };
  expect(WARNINGS.flatMap(({ lines }) => lines.trim().split("\n")).filter((line) => !isRight(line))).toEqual([]);
});

it.each([
  ["电瓶车推屋里充电了 楼下老丢电瓶", "fire"],
  ["小太阳上搭着我明天要穿的裤子 烘一晚上应该能干", "fire"],
  ["无语 车坏高速上了 坐车里等拖车呢 好无聊", "other"],
  ["水从阳台进来了", "water"],
  ["鱼刺卡喉咙了", "swallowed"],
  // Nothing of the kind, long over, or told of a film.
  ["电瓶车充满了 明天骑去海边", undefined],
  ["去年有回烧炭取暖 头晕了一天", undefined],
  ["刷到个电影 有人在浴缸边上插着充电", undefined],
])("hears what may become an emergency tonight: %s", (said, danger) => {
  expect(findWarning(said, "")?.danger).toBe(danger);
});
