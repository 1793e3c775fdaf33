import { expect, it } from "vitest";
import { newMessage } from "../model/chatMessage";
import { buildMemoryFollowUpResult, buildProactiveAgentMessage, hasWitnessedToday } from "./messages";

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

it("quotes the user when it comes back to something, and never itself", () => {
  const memory = (text: string, tags?: string[]) =>
    ({ id: text, text, tags, kind: "fact", source: "user", salience: 1, createdAt: "" }) as const;
  const report = memory("睡眠类型解读：你是脑内小剧场型，躺下以后", ["cli"]);
  const exam = memory("周三面试");
  const said = (...memories: ReturnType<typeof memory>[]) => buildMemoryFollowUpResult(memories)?.summary;
  expect(said(report)).toBe("上次一起看过睡眠类型解读，现在还想聊聊吗？");
  expect(said(report, exam)).toBe("你之前提过「周三面试」，现在还想聊聊吗？");
  expect(said(exam, memory("要复诊"))).toContain("你之前提过几件事，包括「周三面试」");
});
