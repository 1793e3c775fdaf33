/*
 * Judges whether a reply carries enough words for its phase and intent. The tests run in order and
 * the first that matches decides, so a safety reply is measured as a card whatever else it holds.
 */
import type { ConsultTurnPayload } from "./payloadTypes";

/** Whether a reply holds what its kind needs. */
export function validateConsultTurnPayload(reply: ConsultTurnPayload): boolean {
  const { phase, intent, safety, analysis, plan, ack } = reply;
  const has = (text: string | undefined) => Boolean(text?.trim());
  const hasQuestion = has(reply.question?.prompt);
  const hasHeard = [reply.heard, ack, reply.caseSummary].some(has);
  const hasStep = Boolean(plan?.tonight.length);

  if (phase === "safety" || intent === "safety") return has(safety?.title) && Boolean(safety?.bullets.length);
  if (intent === "analyze" || phase === "formulate") {
    return has(analysis?.summary) && Boolean(analysis?.mechanisms.length) && hasStep;
  }
  // An ack is enough here, while an analysis without a step for tonight fails.
  if (intent === "boundary" || phase === "plan") return hasStep || has(ack);
  if (intent === "answer_then_resume" || intent === "new_case") return hasHeard && hasQuestion;
  if (phase === "triage" || phase === "clarify" || intent === "ask") {
    return hasHeard && (hasQuestion || has(ack) || has(analysis?.summary));
  }
  return hasHeard;
}
