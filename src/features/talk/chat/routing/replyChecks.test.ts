import { expect, it } from "vitest";
import { resolveConsultReply, violatesConsultReply, violatesExplainReply } from "./replyChecks";

it.each([
  ["", true],
  ["（轻声）我在这儿陪着你。", true],
  ["别担心，慢慢说！", true],
  ["我会陪着你", true],
  ["别担心，我在这儿陪着你。先说结论：午睡太长了。", false],
  [`（${"月".repeat(25)}）慢慢说`, false],
  ["慢慢说，不急", false],
])("%j is no explanation: %s", (reply, expected) => {
  expect(violatesExplainReply(reply)).toBe(expected);
});

it("demands the professional framework, and honesty about missing data", () => {
  const framework = "想先确认：你入睡难，可能和压力相关，建议先固定起床。不构成医疗诊断。";
  expect(violatesConsultReply(framework, true)).toBe(false);
  expect(violatesConsultReply(framework)).toBe(true);
  expect(violatesConsultReply(`暂无监测数据。${framework}`)).toBe(false);
  expect(violatesConsultReply(framework.replace("不构成医疗诊断", ""), true)).toBe(true);
  expect(violatesConsultReply(`（点头）${framework}`, true)).toBe(true);
  const longAside = `（${"灯".repeat(30)}）`;
  expect(resolveConsultReply(`${framework}${longAside}`, false, true, () => "offline")).toBe(framework);
});
