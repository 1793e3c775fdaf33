/*
 * Makes a reply consistent before it is used. `settleKind` first decides whether it is a safety
 * card, a summing-up, a question or a boundary, and drops the parts that don't fit;
 * `normalizeConsultPayload` then fills gaps from the session and adapts the emergency number.
 */
import type { ConsultSession } from "./consultTypes";
import { withLocalEmergencyNumber } from "./emergencyNumber";
import type { ConsultPlan, ConsultTurnPayload } from "./payload/payloadTypes";
import { isSafetyReply } from "./session";

const DEFAULT_PLAN: ConsultPlan = { tonight: ["今晚先休息观察"], thisWeek: ["记录变化"] };

/** Makes phase, intent and step say the same, and takes away what doesn't go with them. */
function settleKind(reply: ConsultTurnPayload, session: ConsultSession): ConsultTurnPayload {
  const { phase, intent, plan } = reply;
  // Safety is decided first, so a question or plan in the same reply can't survive beside it.
  if (isSafetyReply(reply)) {
    const alone = { question: undefined, analysis: undefined, plan: undefined };
    return { ...reply, phase: "safety", intent: "safety", progressStep: 4, ...alone };
  }
  // A new case is exempt even in phase "formulate": it falls through to the asking branch, which
  // removes its analysis and plan.
  if (intent === "analyze" || (phase === "formulate" && intent !== "new_case")) {
    const summed = { phase: "formulate", progressStep: 4, showDisclaimer: true } as const;
    return { ...reply, ...summed, question: undefined, plan: plan ?? DEFAULT_PLAN };
  }
  const asks = intent === "ask" || intent === "answer_then_resume" || intent === "new_case";
  // A written question outweighs the intent: a "boundary" reply that has one becomes "ask".
  if (asks || reply.question?.prompt.trim()) {
    const isOpening = session.phase === "triage" && !session.facts.length;
    return {
      ...reply,
      intent: intent === "answer_then_resume" ? intent : "ask",
      phase: isOpening ? "triage" : "clarify",
      progressStep: isOpening ? 1 : 2,
      analysis: undefined,
      plan: undefined,
    };
  }
  return intent === "boundary" ? { ...reply, phase: "plan", progressStep: 4, question: undefined } : reply;
}

/** Brings a reply into agreement with itself and with its case. */
export function normalizeConsultPayload(reply: ConsultTurnPayload, session: ConsultSession): ConsultTurnPayload {
  // Safety and slots are taken out here and put back only if they hold something, so an empty card
  // leaves no key behind.
  const { safety, collectedSlots, ...settled } = settleKind(reply, session);
  const hasSafetyCard = safety && [safety.title, ...safety.bullets, safety.hotlineHint].some((text) => text?.trim());
  const slots = collectedSlots?.length ? collectedSlots : session.facts;
  // Empty strings fall through as well as missing ones: a blank summary takes what was heard, then
  // the session's.
  return {
    ...settled,
    ...(hasSafetyCard && { safety: withLocalEmergencyNumber(safety) }),
    ...(slots.length > 0 && { collectedSlots: slots }),
    caseSummary: settled.caseSummary || settled.heard || session.caseSummary,
    topicLabel: settled.topicLabel || session.topicLabel,
  };
}
