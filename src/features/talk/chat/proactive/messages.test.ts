import { expect, it } from "vitest";
import { newMessage } from "../model/chatMessage";
import { buildProactiveAgentMessage, hasWitnessedToday } from "./messages";

it("sees what was done once a day", () => {
  const lines = ["Velmo见证 · 3 月 7 日"];
  const told = buildProactiveAgentMessage({
    type: "task_claimed",
    taskId: "sun",
    taskName: "晨间打卡",
    earned: 5,
    lines,
  });
  expect(told?.summary).toBe("Velmo见证 · 3 月 7 日 能量 +5，我看见了。");
  const at = (time: string) => Date.parse(`2026-03-${time}:00+08:00`);
  const talk = [{ ...newMessage(at("07T07:40")), role: "ai" as const, text: "", agentResult: told?.payload }];
  expect(["07T23:10", "08T00:10"].map((time) => hasWitnessedToday(talk, at(time)))).toEqual([true, false]);
});
