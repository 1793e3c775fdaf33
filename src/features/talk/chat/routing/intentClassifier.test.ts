import { describe, expect, it } from "vitest";
import type { ChatStyle, IntentOptions } from "@/features/mind/velmo/persona/chatStyleTypes";
import { parseCompanionRouteJson } from "./aiRoute";
import { classifyCompanionIntent, mergeCompanionRouteDecision } from "./intentClassifier";

it.each<[string, ChatStyle | null, IntentOptions, string]>([
  ["好吧，知道了", "explain", {}, "explain unknown continued"],
  ["好吧，知道了", "explain", { closedConsultSession: true }, "chat unknown continued"],
  ["随便聊聊天", null, { consultAnswer: true }, "consult assessment continued"],
  ["我胸口很疼", null, { consultAnswer: true }, "consult assessment danger"],
  // Company, and an answer that knows his nights.
  ["最近总是半夜醒", null, {}, "chat assessment"],
  ["最近老是凌晨三點醒怎麼辦", null, {}, "consult assessment"],
  ["深睡是什么", null, {}, "explain education"],
  ["别分析，听我说，我最近睡不着怎么办", null, {}, "chat companionship"],
  ["我爸该不该换药", null, {}, "consult assessment"],
])("%j after %s %o", (text, previousStyle, options, expected) => {
  const { style, intent, continuation, redFlag } = classifyCompanionIntent(text, previousStyle, options);
  const more = [continuation && "continued", redFlag && "danger"].filter(Boolean);
  expect([style, intent, ...more].join(" ")).toBe(expected);
});

describe("the AI's verdict", () => {
  const answer = (fields: object) =>
    parseCompanionRouteJson(`好的：\n\`\`\`json\n${JSON.stringify({ style: "explain", ...fields })}\n\`\`\``);
  const rules = classifyCompanionIntent("最近总是半夜醒");

  it("is read out of prose, and refused without one of the three styles", () => {
    expect(answer({ intent: "education", confidence: 3 })).toMatchObject({ intent: "education", confidence: 1 });
    expect(answer({ style: "poem" })).toBeNull();
    expect(parseCompanionRouteJson("} explain {")).toBeNull();
  });

  it.each([
    [{ confidence: 0.65 }, "llm"],
    [{ confidence: 0.64 }, "fallback"],
    [{}, "fallback"],
  ])("%o: the source is %s", (fields, source) => {
    expect(mergeCompanionRouteDecision(rules, answer(fields), false).source).toBe(source);
    expect(mergeCompanionRouteDecision(rules, answer(fields), true).source).toBe("fallback");
  });

  it("is heard whenever it speaks of danger, and never lowers an alarm", () => {
    const unsure = answer({ style: "panic", redFlag: true, confidence: 0.1 });
    expect(mergeCompanionRouteDecision(rules, unsure, false)).toMatchObject({ redFlag: true, source: "llm" });
    expect(mergeCompanionRouteDecision(rules, unsure, true).redFlag).toBe(false);
    const urgent = classifyCompanionIntent("我不想活了");
    expect(mergeCompanionRouteDecision(urgent, answer({ confidence: 1 }), false)).toBe(urgent);
  });
});
