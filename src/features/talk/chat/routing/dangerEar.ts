import { createEmitter } from "@/core/emitter";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { classifyCompanionSafety } from "@/features/talk/safety/classifySafety";
import type { CompanionSafetyAssessment, Reading } from "@/features/talk/safety/types";

interface Notice {
  scope: number;
  assessment: CompanionSafetyAssessment;
  /** The conversation shows the card: the user had it before him, and may answer there. */
  isInTalk: boolean;
  closedAt?: number;
}

/** The danger that was heard, and the account in whose time. Its card stands on the screen until it is closed. */
let notice: Notice | null = null;
let isTalkSeen = () => false;
/** So long after the card was closed "yes, now" still answers its question. */
const ANSWER_MS = 5 * 60_000;
/** The last alarm, which outlives its card: its words are kept from the model, which must still not chat them away. */
let lastAlarm: { scope: number; at: number } | null = null;
const CARE_MS = 2 * 3_600_000;
const changed = createEmitter();
const alarms = createEmitter<[routeSource: string]>();

/** Tells whoever shows the card that it came, changed or went. */
export const subscribeDanger = changed.subscribe;
/** Tells whoever is at work for the user that nothing else matters now. */
export const subscribeAlarms = alarms.subscribe;

const heard = () => (notice && isMemoryScopeCurrent(notice.scope) ? notice : null);

const standing = () => {
  const danger = heard();
  return danger && danger.closedAt === undefined ? danger : null;
};

export const currentDanger = (): CompanionSafetyAssessment | null => standing()?.assessment ?? null;

/** The same, for the one place that shows its card: the conversation, or a window above all that is open. */
export const dangerShownIn = (place: "talk" | "window"): CompanionSafetyAssessment | null =>
  standing()?.isInTalk === (place === "talk") ? currentDanger() : null;

/** `isSeen` answers whether the user has the conversation before him. */
export function followTalk(isSeen: () => boolean): () => void {
  isTalkSeen = isSeen;
  return () => {
    isTalkSeen = () => false;
  };
}

export function raiseAlarm(assessment: CompanionSafetyAssessment, routeSource = "rules"): void {
  const scope = captureMemoryScope();
  if (!isMemoryScopeCurrent(scope)) return;
  notice = { scope, assessment, isInTalk: isTalkSeen() };
  lastAlarm = { scope, at: Date.now() };
  changed.emit();
  alarms.emit(routeSource);
}

export function dismissDanger(): void {
  if (!notice) return;
  notice = null;
  changed.emit();
}

/** The user spoke of danger within the last two hours, or its card still stands. */
export const wasAlarmedLately = (): boolean =>
  standing() !== null ||
  (lastAlarm !== null && isMemoryScopeCurrent(lastAlarm.scope) && Math.abs(Date.now() - lastAlarm.at) < CARE_MS);

/** The user puts the card away. */
export function closeDanger(): void {
  if (!notice) return;
  notice = { ...notice, closedAt: Date.now() };
  changed.emit();
}

/** Only judges; an answer to the question on the card counts as one. */
export function assessDanger(text: string, reading: Reading = "words"): CompanionSafetyAssessment | null {
  const danger = heard();
  const isAsked = danger && Date.now() - (danger.closedAt ?? Date.now()) < ANSWER_MS;
  return classifyCompanionSafety(text, isAsked ? danger.assessment : null, reading);
}

/**
 * The ear. Whatever the user writes or says to Velmo, anywhere in the app, passes here before anything else is done with
 * it. True: the safety card stands, everything else has stopped, and the text goes no further.
 */
export function hearDanger(text: string, reading: Reading = "words"): boolean {
  const danger = assessDanger(text, reading);
  if (danger) raiseAlarm(danger);
  return danger !== null;
}
