/*
 * Maps phases to steps of progress and picks the phase of the next reply. Danger is tested first,
 * so neither a finished plan nor the question limit can hide it.
 */
import { isUrgentConsultMessage } from "@/features/talk/safety/classifySafety";
import type { ConsultPhase, ConsultSession } from "./consultTypes";

/** Further questions after which the next reply must sum up. */
export const MAX_ASK_ROUNDS = 3;

export type ConsultStep = 1 | 2 | 3 | 4;
const STEPS: Readonly<Record<string, ConsultStep>> = {
  triage: 1,
  clarify: 2,
  formulate: 3,
  plan: 4,
  closed: 4,
  safety: 4,
};

/**
 * Models may name other phases; those count as step 1.
 */
export const progressStepForPhase = (phase: string): ConsultStep => STEPS[phase] ?? 1;

/** What the next reply has to be. */
export function resolveOutputPhase(session: ConsultSession): ConsultPhase {
  const { phase, chiefComplaint, clarifyRound, pendingQuestion, facts, turns } = session;
  if (phase === "safety" || isUrgentConsultMessage(chiefComplaint)) return "safety";
  if (phase === "plan" || phase === "closed") return "plan";
  if (clarifyRound >= MAX_ASK_ROUNDS) return "formulate";
  if (phase === "triage") return "triage";
  // A second turn is enough to leave triage, even if no fact was gathered.
  if (pendingQuestion || facts.length > 0 || turns.length > 1) return "clarify";
  return phase === "formulate" ? "formulate" : "triage";
}
