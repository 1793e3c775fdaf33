import { classifyCompanionSafety } from "@/features/talk/safety/classifySafety";
import type { CompanionSafetyAssessment, Reading } from "@/features/talk/safety/types";
import { askedOnCard } from "./alarmCard";
import { isRecent, lastAlarm } from "./dangerEarMemory";

/** Nobody is asked the same twice within two hours. */
export const wasExplained = (text: string): boolean =>
  (lastAlarm.get().explained ?? []).filter(isRecent).some(({ words }) => words === text);

/** Only judges; an answer to the question on the card counts as one. */
export function assessDanger(
  text: string,
  reading: Reading = "words",
  before: readonly string[] = [],
): CompanionSafetyAssessment | null {
  const danger = classifyCompanionSafety(text, askedOnCard(), reading, before);
  return danger?.urgency === "possible" && wasExplained(text) ? null : danger;
}
