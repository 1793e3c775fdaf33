import type { ConsultSession } from "../consultTypes";
import { withEvidence } from "../evidence";
import { groundConsultPayload } from "../grounding";
import { normalizeConsultPayload } from "../normalize";
import type { ConsultHealthEvidence, ConsultTurnPayload } from "../payload/payloadTypes";
import type { ConsultTurnLlmResult } from "../payload/request";
import { applyAssistantTurn, applyUserTurn, createConsultSession, ensureQuestionSlot, isSafetyReply } from "../session";
import type { OpenedTurn } from "./turnTypes";

/** A reply as it is shown, and what it makes of the case. */
export interface ShapedReply {
  payload: ConsultTurnPayload;
  /** The case with the user's words, before the reply. */
  recorded: ConsultSession;
  next: ConsultSession;
  isSafety: boolean;
  /** A side question was answered: the case doesn't hear of it. */
  isAside: boolean;
  usedFallback: boolean;
}

/** Turns down what the turn didn't ask for: talk in place of a safety card, or questions in place of a summary. */
function isRejected({ outputPhase, isAtLimit }: OpenedTurn, reply: ConsultTurnPayload): boolean {
  const { intent, plan } = reply;
  if (intent === "new_case") return true;
  if (isSafetyReply(reply)) return false;
  return outputPhase === "safety" || (isAtLimit && !(intent === "analyze" && plan?.tonight.length));
}

function advance(
  { input, isAtLimit }: OpenedTurn,
  recorded: ConsultSession,
  payload: ConsultTurnPayload,
): ConsultSession {
  if (input.control === "finish") {
    const closing = applyAssistantTurn(recorded, payload);
    return { ...closing, status: "closed", phase: "closed", pendingQuestion: null };
  }
  if (!isAtLimit) return applyAssistantTurn(recorded, payload);
  // A summary in between: the case goes on, and may ask again.
  return input.control ? recorded : { ...recorded, clarifyRound: 0 };
}

/** Chooses between the reply and the rules' own, holds it to the user's words and takes it into the case. */
export function shapeReply(
  turn: OpenedTurn,
  received: ConsultTurnLlmResult,
  fallback: ConsultTurnPayload,
  evidence: ConsultHealthEvidence | undefined,
): ShapedReply {
  const { input, base, working, isSettled, isAtLimit } = turn;
  const { userMessage, semanticCase } = input;
  const isAskedFor = semanticCase?.relation === "new_case" && received.payload.intent === "new_case";
  const wanted: ConsultTurnPayload =
    isAskedFor && received.payload.question ? { ...received.payload, intent: "ask" } : received.payload;
  const rejected = isRejected(turn, wanted);
  const reply = rejected ? fallback : wanted;
  const isSafety = isSafetyReply(reply);
  const isAside = !isSafety && (reply.intent === "answer_then_resume" || reply.intent === "boundary");

  const recorded =
    isSettled || isAside ? working : applyUserTurn(working, userMessage, null, { inferPendingAnswer: false });
  const normalized = normalizeConsultPayload(groundConsultPayload(reply, recorded, userMessage), recorded);
  const userTurns = recorded.turns.filter(({ role }) => role === "user").length;
  const asksNothing = isSafety || isAside || isAtLimit;
  const payload: ConsultTurnPayload = {
    ...withEvidence(normalized, isSafety || isAside ? undefined : evidence, userTurns),
    sessionId: recorded.sessionId,
    question: asksNothing ? undefined : ensureQuestionSlot(normalized.question),
  };
  const shaped = { payload, recorded, isSafety, isAside, usedFallback: rejected || received.usedFallback };
  if (!isSafety) return { ...shaped, next: advance(turn, recorded, payload) };
  if (base?.status !== "active") return { ...shaped, next: applyAssistantTurn(recorded, payload) };
  // The running case waits, untouched by the danger.
  const ownCase = createConsultSession(userMessage);
  const ownPayload = { ...payload, sessionId: ownCase.sessionId };
  return { ...shaped, payload: ownPayload, next: applyAssistantTurn(ownCase, ownPayload) };
}
