/*
 * Rebuilds a stored consultation field by field, since what was saved may be damaged or lack
 * fields. Id, status and phase are required, and everything else has a default. Facts and the
 * pending question pass through the same readers as a live reply.
 */
import { asArray, asNumber, asOneOf, asRecord, asText } from "@/core/read";
import type { ConsultPhase, ConsultSession, ConsultSessionTurn, ConsultStatus } from "./consultTypes";
import { readQuestion, readSlots } from "./payload/read";

const STATUSES: readonly ConsultStatus[] = ["active", "paused", "closed"];
/**
 * Stricter than a reply, whose phase may be any text: an unknown phase here rejects the whole
 * session.
 */
const PHASES: readonly ConsultPhase[] = ["triage", "clarify", "formulate", "plan", "closed", "safety"];

/**
 * Gives a list of one or none, so that `flatMap` drops unreadable turns and keeps the order. A
 * turn with empty text is kept.
 */
function readTurn(value: unknown): ConsultSessionTurn[] {
  const turn = asRecord(value);
  const role = asOneOf(turn?.role, ["user", "assistant"]);
  const text = asText(turn?.text);
  return role && text !== undefined ? [{ role, text, at: asText(turn?.at) ?? "" }] : [];
}

/** A stored case, or null for what is none. */
export function readConsultSession(value: unknown): ConsultSession | null {
  const session = asRecord(value);
  const sessionId = asText(session?.sessionId);
  const status = asOneOf(session?.status, STATUSES);
  const phase = asOneOf(session?.phase, PHASES);
  if (!session || !sessionId || !status || !phase) return null;
  return {
    sessionId,
    status,
    phase,
    chiefComplaint: asText(session.chiefComplaint) ?? "",
    caseSummary: asText(session.caseSummary) ?? "",
    topicLabel: asText(session.topicLabel) ?? "",
    facts: readSlots(session.facts),
    pendingQuestion: readQuestion(session.pendingQuestion) ?? null,
    clarifyRound: asNumber(session.clarifyRound) ?? 0,
    turns: (asArray(session.turns) ?? []).flatMap(readTurn),
    openedAt: asText(session.openedAt) ?? "",
    lastTurnAt: asText(session.lastTurnAt) ?? "",
    disclaimerShown: session.disclaimerShown === true,
    ...(session.skipSummary === true && { skipSummary: true }),
  };
}
