/*
 * Checks how a message is sorted while a case runs: as an answer to the open question, as part of
 * the case, or as neither. The tests share one session and spread it into copies where they need
 * another state, so no test disturbs the next. The tables ask for an answer first and for a
 * continuation second, because whatever answers by its words also continues an active case, and
 * the other order would hide the difference.
 */
import { describe, expect, it } from "vitest";
import type { ConsultAnswer, ConsultSession } from "./consultTypes";
import {
  isConsultContinuation,
  isValidConsultAnswer,
  looksLikeCaseContinuation,
  shouldParkAndRestart,
  shouldTreatAsPendingAnswer,
} from "./continuation";

const session: ConsultSession = {
  sessionId: "cs_1",
  status: "active",
  phase: "clarify",
  chiefComplaint: "最近躺下一个多小时才能睡着",
  caseSummary: "入睡困难",
  topicLabel: "入睡困难",
  facts: [{ key: "since", label: "多久了", value: "换工作以后" }],
  pendingQuestion: {
    id: "q_1",
    slotKey: "latency",
    label: "入睡用时",
    prompt: "一般躺下多久能睡着？",
    type: "single",
    options: [
      { id: "a", label: "半小时内" },
      { id: "b", label: "一小时以上" },
    ],
  },
  clarifyRound: 1,
  turns: [],
  openedAt: "2026-05-01T15:00:00.000Z",
  lastTurnAt: "2026-05-01T15:00:00.000Z",
  disclaimerShown: false,
};

// The long account has 66 characters, over the limit of 64 for an answer, and so only continues.
// "那怎么办" is all filling, which makes it a question about the open case, while "最近头疼怎么办" leaves
// "头疼", which the case doesn't know.
describe("an active case with a question open", () => {
  it.each([
    ["半小时内", "answer"],
    ["一小时以上吧", "answer"],
    ["大概40分钟", "answer"],
    ["不知道", "answer"],
    ["我最近两个月都这样了", "answer"],
    ["有时候很快，有时候天亮才睡", "answer"],
    ["躺下很久才能睡着，越急越清醒", "answer"],
    ["一般要两个小时", "answer"],
    ["半小时不到吧", "answer"],
    ["换工作以后压力大", "answer"],
    ["外面一下雨就醒", "answer"],
    [
      "躺下以后想起白天开会时领导说的那些话，越想越气，翻来覆去到两点多，起来喝了杯水，又看了一会儿手机，后来听着外面的车声不知不觉才睡过去",
      "continues",
    ],
    ["能吃褪黑素吗", "continues"],
    ["要不要去医院", "continues"],
    ["挂什么科", "continues"],
    ["好的", "leaves"],
    ["好的，今晚试试", "leaves"],
    ["为什么要问这个", "leaves"],
    ["深睡是什么意思", "leaves"],
    ["对了，换个轻松话题", "leaves"],
    ["暂停咨询", "leaves"],
    ["我去洗澡了", "leaves"],
    ["等一下", "leaves"],
    ["算了算了", "leaves"],
    ["那怎么办", "continues"],
    ["最近头疼怎么办", "leaves"],
    ["开始新的专业咨询", "leaves"],
  ])("%s: %s", (message, expected) => {
    const isAnswer = shouldTreatAsPendingAnswer(session, message);
    expect(isAnswer ? "answer" : isConsultContinuation(session, message) ? "continues" : "leaves").toBe(expected);
    // Only an active case takes messages, so even a plain answer is turned away once it is paused.
    expect(isConsultContinuation({ ...session, status: "paused" }, message)).toBe(false);
  });
});

// Without the question just before it, a short statement must be a bare amount or resemble the
// question. "换工作以后压力大" does neither, but 4 of its 7 character pairs are in the collected fact, and
// 0.57 is above the 0.3 that continues a case.
it.each([
  ["大概40分钟", "answer"],
  ["一小时以上吧", "answer"],
  ["三个星期了", "answer"],
  ["换工作以后压力大", "continues"],
  ["我家猫今天生了三只小猫，好可爱呀", "leaves"],
  ["加班到十点", "leaves"],
])("after other talk, %s: %s", (message, expected) => {
  const isAnswer = shouldTreatAsPendingAnswer(session, message, null, false);
  expect(isAnswer ? "answer" : isConsultContinuation(session, message, false) ? "continues" : "leaves").toBe(expected);
});

it.each([
  ["心里发慌", true],
  ["好的", false],
  ["陪我聊聊", false],
  ["为什么要问这个", false],
])("with nothing to tap, the user's own words answer: %s, %s", (message, expected) => {
  const { pendingQuestion } = session;
  // With no options left, "心里发慌" can match no label and counts because the question was just
  // asked, which is the default.
  const open = { ...session, pendingQuestion: pendingQuestion && { ...pendingQuestion, options: [] } };
  expect(shouldTreatAsPendingAnswer(open, message)).toBe(expected);
});

// "数羊我试试了也没用" has the form of a promise, but "没用" overrules it. Thanks followed by a call for help
// or by a new question take no advice either.
it.each([
  ["嗯嗯", true],
  ["谢谢！", true],
  ["OK", true],
  ["行，我试试", true],
  ["我今晚试试看", true],
  ["好难受，试过了没用", false],
  ["数羊我试试了也没用", false],
  ["好的，那半夜醒了怎么办", false],
  ["新问题，好的", false],
])("%s takes the advice: %s", (message, expected) => {
  expect(looksLikeCaseContinuation(message)).toBe(expected);
});

it("takes a tapped option only while its own question is open", () => {
  const answer: ConsultAnswer = {
    sessionId: "cs_1",
    questionId: "q_1",
    slotKey: "latency",
    optionId: "a",
    rawText: "半小时内",
  };
  expect(isValidConsultAnswer(session, answer)).toBe(true);
  // Each changes one field and must fail alone. Option "b" exists, but its label is not the text
  // that was tapped, and both have to belong to the same option.
  for (const stale of [{ rawText: "半小时" }, { questionId: "q_0" }, { sessionId: "cs_0" }, { optionId: "b" }]) {
    expect(isValidConsultAnswer(session, { ...answer, ...stale })).toBe(false);
  }
  expect(isValidConsultAnswer({ ...session, status: "paused" }, answer)).toBe(false);
});

it("parks the case for another complaint, not for the same one", () => {
  expect(shouldParkAndRestart(session, "我妈血压高该怎么办")).toBe(true);
  // Without its filling the message is wholly contained in the complaint, an overlap of 1. "我妈血压高"
  // shares no pair with the case, and 0 is below the 0.28 that keeps it open.
  expect(shouldParkAndRestart(session, "躺下一个多小时才能睡着怎么办")).toBe(false);
  expect(shouldParkAndRestart(session, "我妈血压高该怎么办", null, "answer_then_resume")).toBe(false);
  // The hint is enough here: these words alone would not pass for a complaint.
  expect(shouldParkAndRestart(session, "说说别的", null, "new_case")).toBe(true);
});
