import { createEmitter } from "@/core/emitter";
import { asNumber, asOneOf, asRecord } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { classifyCompanionSafety } from "@/features/talk/safety/classifySafety";
import type { CompanionSafetyAssessment, Reading } from "@/features/talk/safety/types";
import { kv } from "@/platform/kv";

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
const CARE_MS = 2 * 3_600_000;

interface LastAlarm {
  at: number;
  /** What its card says, until it is closed. */
  open?: CompanionSafetyAssessment;
}

function readOpen(stored: unknown): CompanionSafetyAssessment | undefined {
  const open = asRecord(stored);
  const kind = asOneOf(open?.kind, ["physical", "psych"]);
  const reason = asOneOf(open?.reason, ["overdose", "acute_symptom", "self_harm", "violence"]);
  const urgency = asOneOf(open?.urgency, ["urgent", "possible"]);
  return kind && reason && urgency && { kind, reason, urgency };
}

/**
 * The last alarm outlives its card, whose words are kept from the model: it must still not chat them away. It outlives the
 * app, too, which a phone may end while its user calls for help.
 */
const lastAlarm = createStoredState<LastAlarm>({
  key: "@velmo_last_alarm",
  storage: kv,
  follows: "account",
  showsEarly: true,
  empty: () => ({ at: 0 }),
  decode: (stored) => ({ at: asNumber(asRecord(stored)?.at) ?? 0, open: readOpen(asRecord(stored)?.open) }),
});
const isLately = () => Math.abs(Date.now() - lastAlarm.get().at) < CARE_MS;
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
  void lastAlarm.change(() => ({ at: Date.now(), open: assessment }));
  changed.emit();
  alarms.emit(routeSource);
}

/** Brings back the card that stood as the app ended. */
export async function loadLastAlarm(): Promise<void> {
  const { open } = await lastAlarm.load();
  if (open && !heard() && isLately()) {
    notice = { scope: captureMemoryScope(), assessment: open, isInTalk: isTalkSeen() };
  }
  changed.emit();
}

const noteClosed = () => void lastAlarm.change((last) => (last.open ? { at: last.at } : last));

export function dismissDanger(): void {
  if (!notice) return;
  noteClosed();
  notice = null;
  changed.emit();
}

/** The user spoke of danger within the last two hours, or its card still stands. */
export const wasAlarmedLately = (): boolean => standing() !== null || isLately();

/** The user puts the card away. */
export function closeDanger(): void {
  if (!notice) return;
  noteClosed();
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
