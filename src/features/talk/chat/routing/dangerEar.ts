import { createEmitter } from "@/core/emitter";
import { raiseToAll, registerAlarmMemory } from "@/core/quiet";
import { asNumber, asOneOf, asRecord } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { isMemoryReadable } from "@/features/mind/memory/memoryScope";
import { classifyCompanionSafety } from "@/features/talk/safety/classifySafety";
import type { CompanionSafetyAssessment, Reading } from "@/features/talk/safety/types";
import { kv } from "@/platform/kv";

type Reason = CompanionSafetyAssessment["reason"];

interface Notice {
  /** When the alarm was raised, as the phone remembers it: another account's phone knows nothing of it. */
  at: number;
  assessment: CompanionSafetyAssessment;
  /** The conversation shows the card: the user had it before him, and may answer there. */
  isInTalk: boolean;
  closedAt?: number;
}

/** The danger that was heard. Its card stands on the screen until it is closed, though the session may end meanwhile. */
let notice: Notice | null = null;
let isTalkSeen = () => false;
/** So long after the card was closed "yes, now" still answers its question. */
const ANSWER_MS = 5 * 60_000;
const CARE_MS = 2 * 3_600_000;

interface LastAlarm {
  at: number;
  reason?: Reason;
  /** What its card says, until it is closed. */
  open?: CompanionSafetyAssessment;
}

const readReason = (stored: unknown): Reason | undefined =>
  asOneOf(stored, ["overdose", "acute_symptom", "self_harm", "violence"]);

function readOpen(stored: unknown): CompanionSafetyAssessment | undefined {
  const open = asRecord(stored);
  const kind = asOneOf(open?.kind, ["physical", "psych"]);
  const reason = readReason(open?.reason);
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
  decode(stored) {
    const { at, reason, open } = asRecord(stored) ?? {};
    return { at: asNumber(at) ?? 0, reason: readReason(reason), open: readOpen(open) };
  },
});
const isLately = () => Math.abs(Date.now() - lastAlarm.get().at) < CARE_MS;
const changed = createEmitter();

/** Tells whoever shows the card that it came, changed or went. */
export const subscribeDanger = changed.subscribe;

const heard = () => (notice?.at === lastAlarm.get().at ? notice : null);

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
    if (!notice?.isInTalk) return;
    // The login stands where the conversation was.
    notice = { ...notice, isInTalk: false };
    changed.emit();
  };
}

export function raiseAlarm(assessment: CompanionSafetyAssessment, routeSource = "rules"): void {
  if (!isMemoryReadable()) return;
  const at = Date.now();
  notice = { at, assessment, isInTalk: isTalkSeen() };
  void lastAlarm.change(() => ({ at, reason: assessment.reason, open: assessment }));
  changed.emit();
  raiseToAll(routeSource);
}

/** Brings back the card that stood as the app ended. */
export async function loadLastAlarm(): Promise<void> {
  const { at, open } = await lastAlarm.load();
  if (open && !heard()) notice = { at, assessment: open, isInTalk: isTalkSeen() };
  changed.emit();
}

const noteClosed = () => void lastAlarm.change((last) => (last.open ? { ...last, open: undefined } : last));

export function dismissDanger(): void {
  if (!notice) return;
  noteClosed();
  notice = null;
  changed.emit();
}

function quietUntil(): number {
  if (standing()) return Date.now() + CARE_MS;
  return isLately() ? lastAlarm.get().at + CARE_MS : 0;
}
registerAlarmMemory({ load: loadLastAlarm, quietUntil });

/** The user spoke of danger within the last two hours, or its card still stands. */
export const wasAlarmedLately = (): boolean => quietUntil() > 0;
/** What it was, for the way to help; none where that is too long ago. */
export const lastAlarmReason = (): Reason | undefined => (wasAlarmedLately() ? lastAlarm.get().reason : undefined);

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
