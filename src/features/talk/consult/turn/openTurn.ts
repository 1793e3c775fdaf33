/*
 * Settles which case a message belongs to and what is known before a model is asked: the case to
 * work on, the phase of the reply, and whether the words are already recorded. Nothing is stored
 * here; working is only a proposal that commitTurn may save later. The returned isWanted and
 * isCurrent compare the present state with that at opening, and later steps call them after each
 * wait.
 */
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { getMemoryContextCutoff } from "@/features/mind/memory/memoryStore";
import { isUrgentConsultMessage } from "@/features/talk/safety/classifySafety";
import type { ConsultPhase, ConsultSession } from "../consultTypes";
import { awaitsComplaint, isValidConsultAnswer, shouldTreatAsPendingAnswer } from "../continuation";
import { MAX_ASK_ROUNDS, resolveOutputPhase } from "../phases";
import { applyUserTurn, createConsultSession, shouldStartNewConsultSession } from "../session";
import { getConsultSessionRevision, getPausedConsultSessionSync, loadConsultSession } from "../sessionStore";
import type { ConsultTurnInput, OpenedTurn } from "./turnTypes";

/**
 * Needs the refusal and the verb side by side, with at most one of the listed fillers between:
 * "不要帮我保存" matches, "不要再保存" doesn't.
 */
const NOT_TO_BE_KEPT = /(?:不要|别|先不|不想|不用|无需|不需要)(?:给我|帮我|自动|在历史里)?(?:保存|归档|留档|记下|记录)/;

/**
 * A function, so that each throw gets its own error and stack.
 */
export const superseded = () => new Error("consult_turn_superseded");

/** A typed or tapped "end it" reaches the paused case, too. */
function findPaused(
  current: ConsultSession | null,
  { control, semanticCase }: ConsultTurnInput,
): ConsultSession | null {
  if (!control || semanticCase?.relation !== "continue" || current?.status === "active") return null;
  const paused = getPausedConsultSessionSync();
  return paused?.sessionId === semanticCase.sessionId ? paused : null;
}

/** Fails when the turn no longer fits the cases that are stored now. */
function assertFits(
  { consultAnswer, control, semanticCase }: ConsultTurnInput,
  revision: number,
  base: ConsultSession | null,
  resumesPaused: boolean,
): void {
  const isActive = base?.status === "active";
  if (semanticCase) {
    const isMeant = resumesPaused || (isActive && base.sessionId === semanticCase.sessionId);
    // The revision must match even where the id does: a caller who saw revision 4 is turned down
    // at 5, because the case may have changed since.
    if (semanticCase.revision !== revision || (semanticCase.relation === "continue" && !isMeant)) throw superseded();
  }
  if (consultAnswer && !isValidConsultAnswer(base, consultAnswer)) throw new Error("consult_question_stale");
  if (control && !isActive && !resumesPaused) throw new Error("consult_session_inactive");
}

function opensNewCase(input: ConsultTurnInput, base: ConsultSession | null): boolean {
  const { control, semanticCase, newCase, userMessage } = input;
  if (control) return false;
  // A caller who names a case decides; newCase and the guess from the wording count only without
  // semanticCase.
  if (semanticCase) return semanticCase.relation === "new_case";
  return newCase || shouldStartNewConsultSession(base, userMessage);
}

function chooseOutputPhase(working: ConsultSession, message: string, isAtLimit: boolean): ConsultPhase {
  // Danger goes before the limit, so a request to sum up still gets a safety reply.
  if (working.phase === "safety" || isUrgentConsultMessage(message)) return "safety";
  return isAtLimit ? "formulate" : resolveOutputPhase(working);
}

/** Finds the case that the user's words belong to, or opens one, and takes in what is certain before any reply. */
export async function openTurn(input: ConsultTurnInput): Promise<OpenedTurn> {
  const { userMessage, consultAnswer, control, semanticCase, isJustAsked } = input;
  // Taken before the first wait, so that an account change while the case loads is noticed below.
  const scope = captureMemoryScope();
  const current = await loadConsultSession();
  const paused = findPaused(current, input);
  const resumesPaused = paused !== null;
  const base = paused ?? current;
  const cutoff = getMemoryContextCutoff();
  const revision = getConsultSessionRevision();
  const isWanted = () =>
    isMemoryScopeCurrent(scope) && cutoff === getMemoryContextCutoff() && (input.isCurrent?.() ?? true);
  if (!isWanted()) throw superseded();
  assertFits(input, revision, base, resumesPaused);

  const opensCase = opensNewCase(input, base);
  const continued = opensCase ? null : base;
  // With semanticCase the words aren't guessed to be an answer; unless something else settles
  // them, shapeReply records them once the reply is known.
  const inferPendingAnswer = !semanticCase;
  const isAnswer =
    consultAnswer !== undefined ||
    (inferPendingAnswer && shouldTreatAsPendingAnswer(continued, userMessage, null, isJustAsked));
  let working = continued ?? createConsultSession(userMessage);
  if (continued && isAnswer && !control) {
    working = applyUserTurn(continued, userMessage, consultAnswer, { inferPendingAnswer });
  }
  // Ending a case before any complaint was told leaves nothing to sum up.
  const isEmpty = control === "finish" && awaitsComplaint(working);
  if (isEmpty || NOT_TO_BE_KEPT.test(userMessage)) working = { ...working, skipSummary: true };
  const isAtLimit = control !== undefined || working.clarifyRound >= MAX_ASK_ROUNDS;
  return {
    input,
    scope,
    revision,
    base,
    working,
    opensCase,
    resumesPaused,
    isSettled: control !== undefined || opensCase || isAnswer,
    isAtLimit,
    outputPhase: chooseOutputPhase(working, userMessage, isAtLimit),
    isWanted,
    // With revision 7 at opening, isCurrent() holds at 7 and isCurrent(1) only at 8, so a foreign
    // write is noticed even after the turn's own.
    isCurrent: (ownWrites = 0) => isWanted() && getConsultSessionRevision() === revision + ownWrites,
  };
}
