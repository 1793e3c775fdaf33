/*
 * Writes a shaped reply into the stored case, lets a closed case leave a summary, and logs the
 * turn's outcome last. The order matters: the summary is saved only after its case, and a turn
 * overtaken during either save throws before its outcome is logged. Callers get a preview only
 * where a summary was really stored.
 */
import { assertMemoryScope } from "@/features/mind/memory/memoryScope";
import { logConsultAnalytics } from "../analytics";
import type { ConsultSummaryPreview } from "../payload/payloadTypes";
import { saveConsultSession } from "../sessionStore";
import { buildConsultSummary, saveConsultSummary } from "../summaryStore";
import { superseded } from "./openTurn";
import type { ShapedReply } from "./shapeReply";
import type { OpenedTurn } from "./turnTypes";

async function saveSummary(
  { isCurrent }: OpenedTurn,
  { next, payload, isSafety }: ShapedReply,
): Promise<ConsultSummaryPreview | undefined> {
  if (next.status !== "closed" || isSafety || next.skipSummary) return undefined;
  const summary = buildConsultSummary(next, payload);
  // The case has been written by now, so the revision must be exactly one above that at opening. A
  // rejected save counts as not saved, and the turn goes on without a preview.
  const isSaved = await saveConsultSummary(summary, () => isCurrent(1)).catch(() => false);
  if (!isSaved) return undefined;
  const { sessionId, topicLabel, closedAt } = summary;
  logConsultAnalytics({ name: "consult_summary_saved", sessionId });
  return { sessionId, topicLabel, closedAt };
}

function logTurn(turn: OpenedTurn, { recorded, next, payload, usedFallback }: ShapedReply, usedApi: boolean): void {
  const { base, opensCase, input } = turn;
  // What was asked is read from the case before the turn, because recorded may already hold the
  // user's answer.
  const asked = opensCase ? recorded : (base ?? recorded);
  const optionAnswer = input.consultAnswer !== undefined;
  if (optionAnswer || asked.pendingQuestion || asked.phase === "clarify") {
    const name = optionAnswer ? "consult_option_answer" : "consult_free_text_answer";
    logConsultAnalytics({ name, sessionId: asked.sessionId, phase: asked.phase, optionAnswer });
  }
  const { sessionId, clarifyRound } = next;
  if (opensCase && base?.status === "active") logConsultAnalytics({ name: "consult_case_switched", sessionId });
  const outcome = { sessionId, phase: payload.phase, clarifyRound, usedFallback };
  if (next.status === "closed") logConsultAnalytics({ name: "consult_session_closed", ...outcome });
  logConsultAnalytics({ name: "consult_turn", ...outcome, optionAnswer, usedApi });
}

/** Stores what the turn made of the case, unless something else has changed the cases meanwhile. */
export async function commitTurn(
  turn: OpenedTurn,
  reply: ShapedReply,
  usedApi: boolean,
): Promise<ConsultSummaryPreview | undefined> {
  const { next, isSafety } = reply;
  const isSaved = await saveConsultSession(next, {
    parkCurrent: turn.opensCase || isSafety,
    consumePaused: turn.resumesPaused && next.status === "closed",
    mayWait: true,
    isCurrent: () => turn.isCurrent(),
  });
  // Only isWanted is asked here, as the save itself may have moved the revision; the next check
  // allows for that one write.
  if (!isSaved || !turn.isWanted()) throw superseded();
  assertMemoryScope(turn.scope);
  const summaryPreview = await saveSummary(turn, reply);
  if (!turn.isCurrent(1)) throw superseded();
  logTurn(turn, reply, usedApi);
  return summaryPreview;
}
