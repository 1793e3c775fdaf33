import { createEmitter } from "@/core/emitter";
import { calmAll, raiseToAll, registerAlarmMemory } from "@/core/quiet";
import { asListOf, asNumber, asOneOf, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { captureMemoryScope, isMemoryReadable, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { classifyCompanionSafety } from "@/features/talk/safety/classifySafety";
import { type Denial, isPlainDenial, readDenial, speaksOfOther } from "@/features/talk/safety/denial";
import { isExplained, isSaidAgain } from "@/features/talk/safety/explained";
import { hearTogether } from "@/features/talk/safety/together";
import type { CompanionSafetyAssessment, Reading } from "@/features/talk/safety/types";
import { kv } from "@/platform/kv";
import { giveBackToTalk } from "../model/chatStore";

type Reason = CompanionSafetyAssessment["reason"];

interface Notice {
  /** When the alarm was raised, as the phone remembers it: another account's phone knows nothing of it. */
  at: number;
  assessment: CompanionSafetyAssessment;
  /** The words that the card's question held back. */
  held: readonly string[];
  /** The conversation shows the card: the user had it before him, and may answer there. */
  isInTalk: boolean;
  closedAt?: number;
}

/** The danger that was heard. Its card stands on the screen until it is closed, though the session may end meanwhile. */
let notice: Notice | null = null;
let isTalkSeen = () => false;
/** How long after the card was closed "yes, now", or "no", still answers its question. */
const ANSWER_MS = 5 * 60_000;
const CARE_MS = 2 * 3_600_000;

interface Alarm {
  at: number;
  reason?: Reason;
  /** It only asked, or was about somebody else of whom the user told: the talk goes on after it. */
  only?: "asked" | "told";
}

interface Explained {
  at: number;
  words: string;
}

interface LastAlarm extends Alarm {
  /** What the alarm's card says, until it is closed. */
  open?: CompanionSafetyAssessment;
  held?: readonly string[];
  /** What was asked about and meant no danger, and when the user said so. */
  explained?: readonly Explained[];
  /** The alarm before this one, which still holds when there was no danger this time. */
  before?: Alarm;
}

const readReason = (stored: unknown): Reason | undefined =>
  asOneOf(stored, ["overdose", "acute_symptom", "self_harm", "violence"]);

const isRecent = (at: number) => Math.abs(Date.now() - at) < CARE_MS;
const isOver = ({ at }: Explained) => !isRecent(at);
const withoutOld = (explained: readonly Explained[] = []) => explained.filter((one) => !isOver(one));

const readWords = (stored: unknown): string[] => asListOf(stored, asText) ?? [];

function readExplained(stored: unknown): Explained | undefined {
  const explained = asRecord(stored);
  const words = asText(explained?.words);
  return words ? { at: asNumber(explained?.at) ?? 0, words } : undefined;
}

const readAlarm = (alarm: ReturnType<typeof asRecord>): Alarm => ({
  at: asNumber(alarm?.at) ?? 0,
  reason: readReason(alarm?.reason),
  only: asOneOf(alarm?.only, ["asked", "told"]),
});

function readOpen(stored: unknown): CompanionSafetyAssessment | undefined {
  const open = asRecord(stored);
  const kind = asOneOf(open?.kind, ["physical", "psych"]);
  const reason = readReason(open?.reason);
  const urgency = asOneOf(open?.urgency, ["urgent", "possible"]);
  return kind && reason && urgency && { kind, reason, urgency, ...(open?.isOfOther === true && { isOfOther: true }) };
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
    const last = asRecord(stored);
    return {
      ...readAlarm(last),
      open: readOpen(last?.open),
      held: readWords(last?.held),
      before: readAlarm(asRecord(last?.before)),
      explained: asListOf(last?.explained, readExplained),
    };
  },
  // Words are kept no longer than they count.
  migrate: (last) => (last.explained?.some(isOver) ? { ...last, explained: withoutOld(last.explained) } : last),
});
const isLately = () => isRecent(lastAlarm.get().at);
const isGrave = ({ at, only }: Alarm) => isRecent(at) && !only;
/** A mere question doesn't make a danger forgotten that was told before it. */
const gravestOf = ({ at, reason, only, before }: LastAlarm): Alarm =>
  only && before && isGrave(before) ? before : { at, reason, only };

/** Nobody is asked the same twice within two hours. */
const explainedLately = () => withoutOld(lastAlarm.get().explained).map(({ words }) => words);
/** Whether words in which a model hears danger were explained within that time. */
export const wasExplained = (text: string): boolean => isSaidAgain(text, explainedLately());
const changed = createEmitter();

/** Tells whoever shows the card that it came, changed or went. */
export const subscribeDanger = changed.subscribe;

const heard = () => (notice?.at === lastAlarm.get().at ? notice : null);

const standing = () => {
  const danger = heard();
  return danger && danger.closedAt === undefined ? danger : null;
};

/** The question on the card, or the danger that it knows of, as long as an answer counts. */
function asked(): CompanionSafetyAssessment | null {
  const danger = heard();
  return danger && Date.now() - (danger.closedAt ?? Date.now()) < ANSWER_MS ? danger.assessment : null;
}

export const currentDanger = (): CompanionSafetyAssessment | null => standing()?.assessment ?? null;

/** The danger whose card this place shows: the conversation, or a window above all that is open. */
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

/** `said`: the words in which it was heard. */
export function raiseAlarm(heardNow: CompanionSafetyAssessment, routeSource = "rules", ...said: string[]): void {
  if (!isMemoryReadable()) return;
  const at = Date.now();
  const known = currentDanger();
  // No mere question takes the place of urgent help; what the user tells of himself does, where that was for somebody else.
  const isGraver = known?.urgency === "urgent" && (!known.isOfOther || heardNow.isOfOther === true);
  const assessment = known && isGraver && heardNow.urgency === "possible" ? known : heardNow;
  const isAskedAgain = asked()?.urgency === "possible";
  const held = [...new Set([...(isAskedAgain ? (notice?.held ?? []) : []), ...said])].filter(Boolean);
  notice = { at, assessment, held, isInTalk: isTalkSeen() };
  void lastAlarm.change((last) => ({
    at,
    reason: assessment.reason,
    only: assessment.isOfOther ? "told" : assessment.urgency === "possible" ? "asked" : undefined,
    open: assessment,
    held,
    explained: last.explained,
    before: isAskedAgain ? last.before : gravestOf(last),
  }));
  changed.emit();
  raiseToAll(routeSource);
}

/** Brings back the card that stood as the app ended. */
export async function loadLastAlarm(): Promise<void> {
  const { at, open, held = [] } = await lastAlarm.load();
  if (open && !heard()) notice = { at, assessment: open, held, isInTalk: isTalkSeen() };
  changed.emit();
}

const noteClosed = () =>
  void lastAlarm.change((last) => (last.open ? { ...last, open: undefined, held: undefined } : last));

/** What waits for the answer to the card's question. */
export const heldWords = (): readonly string[] => (asked()?.urgency === "possible" ? (notice?.held ?? []) : []);

/**
 * The alarm is over as if it had never been, and what it held back belongs to the talk again. Who says that it was a film, or
 * has passed, may mean the same words the next time.
 */
function settle(held: readonly string[], isMere: boolean): void {
  const at = Date.now();
  const now = isMere ? held.map((words) => ({ at, words })) : [];
  void lastAlarm.change(({ before, explained }) => ({
    ...(before ?? { at: 0 }),
    explained: [...withoutOld(explained), ...now],
  }));
  void giveBackToTalk(held, at - CARE_MS);
}

/** What the user said first after a card that only asked whether he is in danger, and neither denied nor affirmed. */
let saidAfterQuestion = "";
export const isFirstAfterQuestion = (words: string): boolean => words !== "" && words === saidAfterQuestion;

/** The user talks on, and the card goes. Where he denies what it only asked about, the alarm is over, too. */
export function dismissDanger(said = ""): Denial | null {
  saidAfterQuestion = "";
  if (!notice) return null;
  const question = asked();
  const denial = question && readDenial(said, question);
  if (denial) settle(heldWords(), isPlainDenial(said) || speaksOfOther(said));
  else {
    noteClosed();
    if (question) saidAfterQuestion = said;
  }
  notice = null;
  changed.emit();
  if (denial) calmAll();
  return denial;
}

function quietUntil(): number {
  if (standing()) return Date.now() + CARE_MS;
  return isLately() ? lastAlarm.get().at + CARE_MS : 0;
}
const isHelpNeeded = () => isGrave(gravestOf(lastAlarm.get()));
registerAlarmMemory({ load: loadLastAlarm, quietUntil, isHelpNeeded });

/** The user spoke of danger within the last two hours, or its card still stands. */
export const wasAlarmedLately = (): boolean => quietUntil() > 0;
/** The user was asked whether he is in danger, and has not denied it. */
export const wasAskedLately = (): boolean => wasAlarmedLately() && lastAlarm.get().only === "asked";
/** What the last alarm was about, for the way to help; none where that is too long ago. */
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
  const danger = classifyCompanionSafety(text, asked(), reading);
  return danger?.urgency === "possible" && isExplained(text, explainedLately()) ? null : danger;
}

/** How long what raised nothing by itself may still belong to what is said next, and how much of it. */
const TOGETHER_MS = 5 * 60_000;
const TOGETHER = 2;
let lately: readonly { at: number; text: string; scope: number }[] = [];

/** What a message tells together with those just before it, and all these words. */
function hearWithLast(text: string): [CompanionSafetyAssessment, string] | null {
  const at = Date.now();
  const recent = lately.filter((one) => Math.abs(at - one.at) < TOGETHER_MS && isMemoryScopeCurrent(one.scope));
  const before = recent.map((one) => one.text);
  lately = [...recent, { at, text, scope: captureMemoryScope() }].slice(-TOGETHER);
  const danger = hearTogether(before, text);
  const all = [...before, text].join("\n");
  return danger && !(danger.urgency === "possible" && isExplained(all, explainedLately())) ? [danger, all] : null;
}

/**
 * The ear. Whatever the user writes or says to Velmo, anywhere in the app, passes here before anything else is done with
 * it. True: the safety card stands, everything else has stopped, and the text goes no further.
 */
export function hearDanger(text: string, reading: Reading = "words"): boolean {
  const danger = assessDanger(text, reading);
  const [heardNow, all = ""] = danger ? [danger] : (reading === "words" && hearWithLast(text)) || [];
  if (!heardNow) return false;
  lately = [];
  raiseAlarm(heardNow, "rules", all, text);
  return true;
}
