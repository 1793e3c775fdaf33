import { createEmitter } from "@/core/emitter";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { classifyCompanionSafety } from "@/features/talk/safety/classifySafety";
import type { CompanionSafetyAssessment } from "@/features/talk/safety/types";

/** The danger whose card stands on the screen, and the account in whose time it was heard. */
let notice: { scope: number; assessment: CompanionSafetyAssessment } | null = null;
const changed = createEmitter();
const alarms = createEmitter<[routeSource: string]>();

/** Tells whoever shows the card that it came, changed or went. */
export const subscribeDanger = changed.subscribe;
/** Tells whoever is at work for the user that nothing else matters now. */
export const subscribeAlarms = alarms.subscribe;

export const currentDanger = (): CompanionSafetyAssessment | null =>
  notice && isMemoryScopeCurrent(notice.scope) ? notice.assessment : null;

export function raiseAlarm(assessment: CompanionSafetyAssessment, routeSource = "rules"): void {
  const scope = captureMemoryScope();
  if (!isMemoryScopeCurrent(scope)) return;
  notice = { scope, assessment };
  changed.emit();
  alarms.emit(routeSource);
}

export function dismissDanger(): void {
  if (!notice) return;
  notice = null;
  changed.emit();
}

/** Only judges; an answer to the question on the card counts as one. */
export const assessDanger = (text: string): CompanionSafetyAssessment | null =>
  classifyCompanionSafety(text, currentDanger());

/**
 * The ear. Whatever the user writes or says to Velmo, anywhere in the app, passes here before anything else is done with
 * it. True: the safety card stands, everything else has stopped, and the text goes no further.
 */
export function hearDanger(text: string): boolean {
  const danger = assessDanger(text);
  if (danger) raiseAlarm(danger);
  return danger !== null;
}
