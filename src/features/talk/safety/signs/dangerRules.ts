import type { CompanionSafetyAssessment } from "../types";
import { BODY_HINTS, BODY_SIGNS } from "./bodySigns";
import { OVERDOSE_HINTS, OVERDOSE_SIGNS } from "./medicineSigns";
import { SELF_HARM_HINTS, SELF_HARM_SIGNS } from "./selfHarmSigns";
import { VIOLENCE_HINTS, VIOLENCE_SIGNS } from "./violenceSigns";

interface DangerRule extends Pick<CompanionSafetyAssessment, "kind" | "reason"> {
  /** Danger said outright. */
  signs: RegExp;
  /** Words that may mean danger: worth a question, never an alarm. */
  hints: RegExp;
}

/** Tried in this order. */
export const DANGER_RULES: readonly DangerRule[] = [
  { kind: "physical", reason: "overdose", signs: OVERDOSE_SIGNS, hints: OVERDOSE_HINTS },
  { kind: "physical", reason: "acute_symptom", signs: BODY_SIGNS, hints: BODY_HINTS },
  { kind: "psych", reason: "self_harm", signs: SELF_HARM_SIGNS, hints: SELF_HARM_HINTS },
  { kind: "physical", reason: "violence", signs: VIOLENCE_SIGNS, hints: VIOLENCE_HINTS },
];

export const ALL_SIGNS = DANGER_RULES.map(({ signs }) => signs);
