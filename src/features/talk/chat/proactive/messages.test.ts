// @vitest-environment jsdom
import { renderHook } from "@testing-library/react";
import { expect, it } from "vitest";
import { currentChatMessages, loadChatMessages } from "../model/chatStore";
import { useCompanionChat } from "../turn/useCompanionChat";
import { emitTaskClaimed } from "./bus";
import { buildMemoryFollowUpResult } from "./messages";

it("sees each thing that was done", async () => {
  await loadChatMessages();
  renderHook(() => useCompanionChat({ scrollToBottom: () => undefined } as never));
  for (const name of ["晨间打卡", "记一个梦"]) emitTaskClaimed(name, name, 5, ["Velmo见证 · 3 月 7 日"]);
  expect(currentChatMessages()).toMatchObject(
    ["晨间打卡", "记一个梦"].map((name) => ({
      text: "Velmo见证 · 3 月 7 日 能量 +5，我看见了。",
      agentResult: { markdown: expect.stringContaining(`**${name}** 已完成`) },
    })),
  );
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
