/*
 * Pins down the rules that surround the model: the replies made without it, the clean-up of the
 * replies it gives, and the prompt it receives. Cases are built with the real
 * `createConsultSession` and then bent to the state a test needs, so a change to a new session's
 * defaults shows up here too. Many expectations quote Chinese wording or part of it, so rewording
 * a rule's text means changing its test as well. The groups are independent of each other and
 * share only the small builders at the top.
 */
import { describe, expect, it } from "vitest";
import type { ConsultSession } from "./consultTypes";
import { withLocalEmergencyNumber } from "./emergencyNumber";
import { buildConsultInterimSummary, buildConsultTurnFallback } from "./fallback";
import { groundConsultPayload } from "./grounding";
import { normalizeConsultPayload } from "./normalize";
import type { ConsultTurnPayload } from "./payload/payloadTypes";
import { assembleConsultSessionPrompt, buildConsultUserMessageForLlm } from "./prompt";
import { createConsultSession } from "./session";

/**
 * The default key is also the `slotKey` of the `question` below, so by default a fact answers that
 * question.
 */
const fact = (value: string, key = "since") => ({ key, label: "多久了", value });
/**
 * `more` is spread last and so overrides what a new session starts with.
 */
const caseOf = (complaint: string, more: Partial<ConsultSession> = {}): ConsultSession => ({
  ...createConsultSession(complaint),
  ...more,
});
const reply = (more: Partial<ConsultTurnPayload>): ConsultTurnPayload => ({ phase: "clarify", ...more });
const question = { id: "q", slotKey: "since", label: "", prompt: "多久了？", type: "text" as const };

describe("the reply by rules", () => {
  it("asks, notes, asks again or warns, as the case stands", () => {
    // This complaint has 21 characters and the expected question quotes the first 18, so the cut
    // is tested along with the wording.
    const opened = caseOf("最近总是凌晨三点醒，醒了以后就再也睡不着了");
    expect(buildConsultTurnFallback(opened, "").question?.prompt).toBe(
      "你说到「最近总是凌晨三点醒，醒了以后就再也睡」。再补一句这件事里你最卡的是哪一点？",
    );
    const known = caseOf("早醒", { phase: "clarify", facts: [fact("一周三四次")] });
    expect(buildConsultTurnFallback(known, "").ack).toBe("记下了：一周三四次。");
    // The same fact is acknowledged in other words once a question is pending, and the question is
    // put again.
    const asked = { ...known, pendingQuestion: question };
    expect(buildConsultTurnFallback(asked, "")).toMatchObject({ question, ack: "好的，一周三四次，我记下了。" });
    expect(buildConsultTurnFallback({ ...asked, facts: [] }, "").ack).toBe("收到。");
    // One answer that covers duration, daytime effect and what was tried is expected to bring a
    // step for tonight.
    const told = caseOf("早醒", { phase: "clarify", facts: [fact("三周了，白天犯困，试过早睡")] });
    expect(buildConsultTurnFallback(told, "继续").plan?.tonight).toHaveLength(1);
    // The case itself is harmless; the danger stands only in the new message, which therefore has
    // to be checked too.
    expect(buildConsultTurnFallback(known, "我胸口剧痛，喘不上气").safety?.bullets).toHaveLength(2);
  });

  it("helps before it asks, and asks nothing where only a doctor may answer", () => {
    const awake = buildConsultTurnFallback(caseOf("睡不着怎么办"), "睡不着怎么办");
    expect([awake.ack, awake.question?.id]).toEqual([expect.stringContaining("不如先起来"), "q_next_needed"]);
    const asked = "安眠药不管用了，能不能吃两片";
    // Shared by three checks. The later ones spread it and then override `intent`, so the order
    // inside those objects matters.
    const pills = { intent: "answer_then_resume", ack: expect.stringContaining("没问过医生或药师，先别多吃") };
    expect(buildConsultTurnFallback(caseOf(asked), asked)).toMatchObject(pills);
    const change = { intent: "answer_then_resume", ack: expect.stringContaining("医生") };
    expect(buildConsultTurnFallback(caseOf("该不该换药"), "该不该换药")).toMatchObject(change);
    // With a question already open, the medicine advice must not lose it: the same question comes
    // back and the intent is "ask".
    const open = caseOf("早醒", { phase: "clarify", pendingQuestion: question });
    expect(buildConsultTurnFallback(open, asked)).toMatchObject({ ...pills, intent: "ask", question });
    // Here the pills appear in an answer and not in a request, and the warning is still expected.
    const answered = caseOf("早醒", { phase: "clarify", facts: [fact("吃过两片安眠药，还是睡不着", "tried")] });
    expect(buildConsultTurnFallback(answered, "吃过两片安眠药，还是睡不着")).toMatchObject({ ...pills, intent: "ask" });
  });

  it.each([
    ["褪黑素能天天吃吗", "药师"],
    ["总是早醒", "入睡或醒来的时间"],
    ["头疼", "记下症状"],
  ])("sums up %s with a step that fits", (complaint, step) => {
    const { plan, showDisclaimer, topicLabel } = buildConsultInterimSummary(caseOf(complaint));
    expect([plan?.tonight.length, showDisclaimer, topicLabel]).toEqual([1, true, "本次咨询"]);
    expect(plan?.tonight[0]).toContain(step);
  });

  // The second bullet holds 120 as a heart rate and must stay as it is: a plain replacement of the
  // number would spoil it. "打120", without a space, covers the shorter way of writing the call.
  it("names 120 only where it reaches an ambulance", () => {
    const card = { title: "求助", bullets: ["请立即拨打 120 或前往急诊。", "心率超过 120 次"], hotlineHint: "打120" };
    // `toBe` checks identity: where the number works, the very same card is handed back.
    expect(withLocalEmergencyNumber(card, true)).toBe(card);
    expect(withLocalEmergencyNumber(card, false)).toEqual({
      title: "求助",
      bullets: ["请立即拨打当地急救电话或前往急诊。", "心率超过 120 次"],
      hotlineHint: "拨打当地急救电话",
    });
  });
});

describe("a reply is held to the user's own words", () => {
  const session = caseOf("最近入睡很慢，差不多两周了");
  // The message is left empty, so only the session's own words can support what a reply claims.
  const ground = (more: Partial<ConsultTurnPayload>, of = session) => groundConsultPayload(reply(more), of, "");

  it("keeps what was said and drops what was not", () => {
    const collectedSlots = [fact("两周"), fact("每晚吃褪黑素3mg", "drug")];
    expect(ground({ collectedSlots }).collectedSlots).toEqual([fact("两周")]);
    // The key alone doesn't save a fact: under "since" the invented dose is dropped as well, and a
    // list with nothing left becomes undefined, not [].
    expect(ground({ collectedSlots: [fact("每晚吃褪黑素3mg")] }).collectedSlots).toBeUndefined();
  });

  // A shortened retelling passes, with its opening words. One added medicine, or a story that was
  // never told, makes the complaint take the place of the whole text.
  it.each([
    ["我听到的：入睡很慢，两周了", "我听到的：入睡很慢，两周了"],
    ["最近入睡很慢，差不多两周了，吃了褪黑素", "最近入睡很慢，差不多两周了"],
    ["失恋以后心里很难过", "最近入睡很慢，差不多两周了"],
  ])("hears %s as %s", (heard, grounded) => {
    expect(ground({ heard, caseSummary: heard })).toMatchObject({ heard: grounded, caseSummary: grounded });
  });
});

describe("a reply agrees with itself", () => {
  const analysis = { summary: "像是压力", mechanisms: [] };
  const plan = { tonight: ["关灯"], thisWeek: [] };
  // Each row gives the reply's name, the fields sent and the fields expected; `reply` adds phase
  // "clarify" unless the row sets another. The first row sends no plan and still expects a step
  // for tonight, so filling in is tested as well as removing.
  it.each<[string, Partial<ConsultTurnPayload>, object]>([
    [
      "an analysis asks nothing",
      { intent: "analyze", question },
      { phase: "formulate", progressStep: 4, question: undefined, plan: { tonight: ["今晚先休息观察"] } },
    ],
    [
      "a question brings no analysis",
      { question, analysis, plan },
      { intent: "ask", phase: "triage", progressStep: 1, analysis: undefined, plan: undefined, question },
    ],
    ["a new case is a question", { phase: "formulate", intent: "new_case", question }, { intent: "ask", question }],
    ["a boundary is a plan", { intent: "boundary", ack: "好" }, { phase: "plan", progressStep: 4 }],
    ["a boundary with a question asks", { intent: "boundary", question }, { intent: "ask", question }],
    [
      "danger stands alone",
      { intent: "safety", question, analysis, safety: { title: "求助", bullets: [] } },
      { phase: "safety", question: undefined, analysis: undefined, safety: { title: "求助" } },
    ],
    [
      "an empty safety card is none",
      { ack: "好", safety: { title: " ", bullets: [], hotlineHint: "" } },
      { safety: undefined, topicLabel: "咨询中", caseSummary: "早醒" },
    ],
  ])("%s", (_, given, expected) => {
    // `toMatchObject` wants an expected key to exist even where its value is undefined. Taking
    // `safety` out and putting it back guarantees the key when the reply has no card.
    const { safety, ...rest } = normalizeConsultPayload(reply(given), caseOf("早醒"));
    expect({ ...rest, safety }).toMatchObject(expected);
  });
});

describe("what the model is told", () => {
  // Both inputs are too long on purpose: 5000 characters of evidence against a limit of 3200, and
  // twelve facts of 150 characters against 80 each.
  const prompt = (session: ConsultSession, more = {}) =>
    assembleConsultSessionPrompt({
      session,
      healthCtx: "均值".repeat(2500),
      hasHealthData: true,
      knownHealth: Array.from({ length: 12 }, () => "对花生过敏".repeat(30)),
      ...more,
    });

  it.each([
    ["the first message", caseOf("入睡慢"), {}, ['"phaseHint": "triage"', "you_decide", "用户健康摘要"]],
    [
      "a summary",
      caseOf("入睡慢", { phase: "clarify" }),
      { control: "finish" },
      ['"phaseHint": "formulate"', "不要提问"],
    ],
    ["the limit", caseOf("入睡慢", { phase: "clarify", clarifyRound: 3 }), {}, ["（3/3）", '"intentHint": "analyze"']],
    ["danger", caseOf("我胸口剧痛，喘不上气"), {}, ['"intentHint": "safety"', "只出安全卡"]],
  ])("of %s", (_, session, more, parts) => {
    const text = prompt(session, more);
    for (const part of parts) expect(text).toContain(part);
    // Bounds the whole prompt, so longer rule texts can break this even when the cuts still work.
    expect(text.length).toBeLessThan(11_800);
  });

  // The evidence is supplied and `hasHealthData` is true, so only the subject of the complaint
  // keeps it out.
  it("leaves nights out of a case that isn't about sleep", () => {
    expect(prompt(caseOf("头疼"))).not.toContain("用户健康摘要");
  });

  it("frames the words of a running case, and only those", () => {
    const opened = caseOf("入睡慢");
    expect(buildConsultUserMessageForLlm(" 入睡慢 ", opened)).toBe("入睡慢");
    const asked = { ...opened, pendingQuestion: question };
    // The pattern fixes the order of the first three lines and leaves the wording of the closing
    // instruction open.
    expect(buildConsultUserMessageForLlm("两周", asked)).toMatch(
      /^【进行中的本案主诉】入睡慢\n【上一问】多久了？\n【用户这句】两周\n/,
    );
    // No question is pending in `opened`, so the label falls back to the answer's `slotKey`,
    // "since".
    const answer = { slotKey: "since", optionId: "a", rawText: "两周", questionId: "q", sessionId: opened.sessionId };
    expect(buildConsultUserMessageForLlm("两周", opened, answer)).toBe("【主诉】入睡慢\n【点选回答·since】两周");
  });
});
