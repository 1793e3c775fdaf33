/*
 * Answers a consultation turn by fixed rules when no model does. The session and the new message
 * pass through a chain of early returns: urgent signs, medical advice outside a case, a question
 * still open, the next question for known facts, and at last the opening of a case. The order
 * matters, since each branch relies on the earlier ones having been ruled out. A case with nothing
 * left to ask ends in an interim summary with one step to take.
 */
import { cutText } from "@/core/cutText";
import { isHelpNeeded } from "@/core/quiet";
import { adviseOnHealth } from "@/features/mind/velmo/content/healthAdvice";
import { detectConsultSymptomTopic } from "@/features/mind/velmo/persona/consultTopics";
import { isUrgentConsultMessage } from "@/features/talk/safety/classifySafety";
import { isSleepRelatedText } from "@/features/talk/safety/sleepText";
import { wantsAnswer } from "./besides";
import type { ConsultSession } from "./consultTypes";
import { asksOfMedicine, awaitsComplaint } from "./continuation";
import { findNextQuestion } from "./nextQuestion";
import type { ConsultTurnPayload } from "./payload/payloadTypes";
import { resolveOutputPhase } from "./phases";
import { buildCollectedSlots, UNNAMED_CASE } from "./session";

const LONGEST_SUMMARY = 120;
const LONGEST_MESSAGE = 80;
const MEDICATION = /用药|药物|处方|药片|安眠药|褪黑素/;
const ASK_WHO_PRESCRIBED = "这药怎么吃，开药的医生说了算。先问过他，别自己加，也别自己停。";

const OPENING = {
  phase: "triage",
  intent: "ask",
  progressStep: 1,
  topicLabel: UNNAMED_CASE,
  showDisclaimer: false,
} as const;
const WHAT_ABOUT = {
  id: "q_complaint",
  slotKey: "complaint",
  label: "想咨询的事",
  prompt: "好，我们开始。这次想咨询哪件事？用一句话说说就好。",
  type: "text",
} as const;

const LIES_AWAKE = ["onset", "maintenance", "early_wake"];
const WHEN_AWAKE = "醒着躺久了，不如先起来，找个暗一点的地方坐一会儿，困了再回床。时间先不用看。";
/**
 * Other complaints give undefined, and the opening reply then goes out without an acknowledgement.
 */
const helpWhenAwake = (complaint: string) =>
  LIES_AWAKE.includes(detectConsultSymptomTopic(complaint)) ? WHEN_AWAKE : undefined;

function summarize({ chiefComplaint, facts }: ConsultSession, message: string): string {
  // Empty parts are filtered out first, so that no stray comma appears when the complaint is still
  // blank.
  const known = [chiefComplaint, ...facts.map(({ value }) => value)].filter(Boolean).join("，");
  // The message counts only while neither complaint nor facts exist; once something is known, it
  // is not repeated here.
  return known ? cutText(known, LONGEST_SUMMARY) : cutText(message.trim(), LONGEST_MESSAGE);
}

/**
 * The wording is fixed and only the summary varies, so this card depends on no model. It carries
 * no question, which keeps the turn from asking on.
 */
export const buildConsultSafetyCard = (caseSummary: string): ConsultTurnPayload => ({
  phase: "safety",
  intent: "safety",
  progressStep: 4,
  topicLabel: "紧急信号",
  caseSummary,
  safety: {
    title: "请优先确保当下安全",
    bullets: [
      "如症状突发加重、意识不清或呼吸困难，请立即拨打 120 或前往急诊。",
      "若涉及自伤或轻生念头，请立刻联系身边可信任的人并寻求专业帮助。",
    ],
    hotlineHint: "危机干预热线因地区而异，可搜索当地 24 小时心理援助电话。",
  },
  showDisclaimer: true,
});

/** The next turn of a case without a model: danger first, then the open question, then what was just said. */
export function buildConsultTurnFallback(session: ConsultSession, message: string): ConsultTurnPayload {
  const { chiefComplaint, pendingQuestion, topicLabel } = session;
  const heard = summarize(session, message);
  // The complaint is tested along with the message, so a case that began with an urgent complaint
  // keeps getting the safety card, however harmless the later messages are.
  const isUrgent = [message, chiefComplaint].some(isUrgentConsultMessage);
  if (isUrgent || resolveOutputPhase(session) === "safety") return buildConsultSafetyCard(heard);
  // Danger was told a while ago: nobody asks on as if it had not been.
  if (isHelpNeeded() && !awaitsComplaint(session)) return { ...buildConsultSafetyCard(heard), empathy: "我在，不走。" };

  const collectedSlots = buildCollectedSlots(session);
  const lastFact = session.facts.at(-1)?.value.trim();
  // Spread first in the replies below, so that a branch can override single fields, as the open
  // question does with the session's own `caseSummary`.
  const common = { intent: "ask", heard, caseSummary: heard, collectedSlots, showDisclaimer: false } as const;
  // Specific health advice wins; the sentence about the prescriber stands in only when there is
  // none and the message asks about medicine. Otherwise `advice` stays undefined and the branches
  // choose their own acknowledgement.
  const advice = adviseOnHealth(message) ?? (asksOfMedicine(message) ? ASK_WHO_PRESCRIBED : undefined);
  // What only a doctor may answer opens no case of questions.
  if (advice && !pendingQuestion && !session.facts.length) {
    // No question is attached, so the advice stands alone. With a question open or facts
    // collected, the same advice becomes the acknowledgement of the next reply instead.
    return { phase: "triage", intent: "answer_then_resume", topicLabel, ack: advice };
  }
  // The open question is put again unchanged until the session no longer holds it, which keeps its
  // id and slot stable for the answer.
  if (pendingQuestion) {
    return {
      ...common,
      phase: "clarify",
      progressStep: 2,
      topicLabel,
      caseSummary: session.caseSummary,
      ack: advice ?? acknowledge(message, chiefComplaint, lastFact),
      question: pendingQuestion,
    };
  }
  if (session.facts.length) {
    const question = findNextQuestion(session);
    // Who has told all of it gets a step to take, not one more "noted".
    if (!question) return buildConsultInterimSummary(session);
    // Only the latest fact is echoed, cut to 40; a blank one leaves the plain acknowledgement.
    const ack = advice ?? (lastFact ? `记下了：${cutText(lastFact, 40)}。` : "记下了。");
    return { ...common, phase: "clarify", progressStep: 2, topicLabel, ack, question };
  }
  // Reached only with no open question and no facts, so asking for the complaint can't interrupt a
  // case under way.
  if (awaitsComplaint(session)) return { ...OPENING, question: WHAT_ABOUT };
  // Cut short because it is quoted inside the question below.
  const complaint = cutText(chiefComplaint.trim() || message.trim(), 18);
  return {
    ...common,
    ...OPENING,
    // Whoever lies awake is helped before he is asked.
    ack: helpWhenAwake(chiefComplaint || message),
    question: {
      id: "q_next_needed",
      slotKey: "next_needed",
      label: "你最卡的一点",
      prompt: `你说到「${complaint}」。再补一句这件事里你最卡的是哪一点？`,
      type: "text",
    },
  };
}

function acknowledge(message: string, complaint: string, lastFact?: string): string {
  // The complaint is joined on because a bare request for help names no subject: after a complaint
  // about 安眠药, it still gets the medication answer.
  if (wantsAnswer(message)) return tonightStep(`${message}。${complaint}`);
  return lastFact ? `好的，${cutText(lastFact, 24)}，我记下了。` : "收到。";
}

function tonightStep(matter: string): string {
  // Medication is tested before sleep, since a word such as 安眠药 may concern both and must not lead
  // to a mere sleep tip.
  if (MEDICATION.test(matter)) return "需要确认药物时，请带上药盒或处方咨询医生或药师。请勿自行加量。";
  return isSleepRelatedText(matter)
    ? "今晚先记录一次实际入睡或醒来的时间，明天回看它对早晨精神的影响。"
    : "先记下症状或困扰最近一次出现的时间和经过，和专业人员沟通时可用作参考。";
}

/** One step that can be taken now, for a case that was asked enough. */
export function buildConsultInterimSummary(session: ConsultSession): ConsultTurnPayload {
  const { chiefComplaint, caseSummary, topicLabel } = session;
  // Built from the complaint alone: collected facts don't change the step for tonight. The list of
  // mechanisms stays empty and the limitations say why, so that no cause is claimed without a
  // model.
  return {
    phase: "formulate",
    intent: "analyze",
    progressStep: 4,
    topicLabel: topicLabel === UNNAMED_CASE ? "本次咨询" : topicLabel,
    heard: chiefComplaint,
    caseSummary,
    analysis: {
      summary: "先根据你已提供的信息给一个可执行的下一步。",
      mechanisms: [],
      limitations: "目前的信息不足以判断具体病因。",
    },
    plan: {
      tonight: [tonightStep(chiefComplaint)],
      thisWeek: [],
      whenToSeekCare: { department: "医疗机构", when: "困扰持续或加重，或明显影响白天活动时，安排专业评估。" },
    },
    showDisclaimer: true,
  };
}
