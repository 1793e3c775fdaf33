import { createEmitter } from "@/core/emitter";
import { clausesOf, plainText } from "@/core/plainText";
import { calmAll, raiseToAll, registerAlarmMemory } from "@/core/quiet";
import { HOUR_MS, MINUTE_MS } from "@/core/time";
import { createScopedValue, isMemoryReadable } from "@/features/mind/memory/memoryScope";
import { getConsultSessionSync } from "@/features/talk/consult/sessionStore";
import { type EarForTalk, whichDanger } from "@/features/talk/safety/atStake";
import { classifyCompanionSafety, confirms, isMereGroan, readForLearning } from "@/features/talk/safety/classifySafety";
import { AT_THE_WHEEL, type DangerName, FOR_FIREFIGHTERS, IN_THE_AIR, reasonOf } from "@/features/talk/safety/dangers";
import {
  type Denial,
  type Denied,
  explainsOther,
  hasParked,
  isBareNo,
  isGoneByItself,
  isInHospital,
  isMereLikeness,
  isPlainDenial,
  isSeenTo,
  mayBeMistaken,
  readDenial,
  saysHelpIsCalled,
  saysItIsOver,
  saysItPassed,
  saysNo,
  saysWhatItWas,
  speaksOfOther,
  wasTale,
} from "@/features/talk/safety/denial";
import type { CompanionSafetyAssessment, Reading } from "@/features/talk/safety/types";
import { giveBackToTalk } from "../model/chatStore";
import { dangerSince, UNNAMED } from "../text/findDanger";
import { spokenOf } from "../text/given";
import {
  type Alarm,
  asksOn,
  CARE_MS,
  goesOn,
  gravestOf,
  isGrave,
  isRecent,
  lastAlarm,
  mayEnd,
  type Reason,
} from "./dangerEarMemory";
import { goOnWithSound, pauseSoundFor } from "./soundInDanger";
import {
  asksWhatNext,
  deniesOnlyWhich,
  isOfPassed,
  isThereAgain,
  namedAsBefore,
  type Passed,
  wantsAnswer,
  wantsToCare,
} from "./stillMeant";
import {
  askedSince,
  forgetWorry,
  goesOnAbout,
  hasPassed,
  isBeyondDenial,
  isStillThere,
  mayMatterStill,
  noteCard,
  noteRelief,
  noteSaid,
  type Worry,
  weigh,
  worriesAbout,
  worryOver,
} from "./worry";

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

/** Nobody is asked the same twice within two hours. */
export const wasExplained = (text: string): boolean =>
  (lastAlarm.get().explained ?? []).filter(isRecent).some(({ words }) => words === text);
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
  // Once it stands on a card, what was faint waits for his answer like any other: "yes, now" makes it urgent.
  const { isFaint, ...raised } = heardNow;
  const known = currentDanger();
  // No mere question takes the place of urgent help; what the user tells of himself does, where that was for somebody else.
  const isGraver = known?.urgency === "urgent" && (!known.isOfOther || raised.isOfOther === true);
  const assessment = known && isGraver && raised.urgency === "possible" ? known : raised;
  const isSame =
    (asked()?.urgency === "possible" && asksOn(lastAlarm.get(), assessment.reason)) ||
    goesOn(lastAlarm.get(), assessment.reason);
  const held = [...new Set([...(isSame ? (lastAlarm.get().held ?? []) : []), ...said])].filter(Boolean);
  notice = { at, assessment, held, isInTalk: isTalkSeen() };
  noteCard();
  void lastAlarm.change((last) => ({
    at,
    since: isRecent(last) ? (last.since ?? last.at) : at,
    reason: assessment.reason,
    isThreatened: assessment.reason === "violence" || (isRecent(last) && last.isThreatened === true),
    only: assessment.isOfOther ? "told" : assessment.urgency === "possible" ? "asked" : undefined,
    open: assessment,
    held,
    explained: last.explained,
    before: isSame ? last.before : gravestOf(last),
    takenBack: last.takenBack,
  }));
  pauseSoundFor(assessment);
  changed.emit();
  raiseToAll(routeSource);
}

/** Brings back the card that stood as the app ended. */
export async function loadLastAlarm(): Promise<void> {
  const { at, open, held = [] } = await lastAlarm.load();
  if (open && !heard()) notice = { at, assessment: open, held, isInTalk: isTalkSeen() };
  changed.emit();
}

const noteClosed = () => void lastAlarm.change((last) => (last.open ? { ...last, open: undefined } : last));

/** What the user may still deny: the card's question right away, all else as long as it counts. */
function deniable(said: string): { denied: Denied; isLate: boolean } | null {
  const question = asked();
  const { reason, only } = lastAlarm.get();
  if (question) return { denied: question, isLate: false };
  if (!reason || !wasAlarmedLately()) return null;
  const urgency = only === "asked" ? "possible" : "urgent";
  const denied = { reason, urgency, isOfOther: only === "told" } as const;
  // "Nothing's wrong, I only have a cold": his second no is as good as his first, but where he may want to die.
  const isNo = isBareNo(said) || (mayBeMistaken(denied) && saysNo(said));
  const isLate = denied.urgency === "possible" ? !isNo : !heard();
  return { denied, isLate };
}

/**
 * "结巴了三次 想死", "没有啦 就是太尴尬了": heard together they are a groan over a blush. "Only joking" explains nothing, and who wants to
 * die may say that, too.
 */
const explainsGroan = (said: string, denied: Denied): boolean =>
  denied.reason === "self_harm" &&
  readDenial(said, { ...denied, urgency: "possible" }) !== null &&
  isMereGroan([...(lastAlarm.get().held ?? []), said].join("，"));

const HAS_SLEPT = /(?<!没|不|未)睡(?:了[^，,。]{0,4}(?:[小個个]?[時时]|钟头|鐘頭|一觉)|得|过|過|饱|飽|够|夠)/;

const DOUBTS_HER = /[你妳您][^，,。]{0,6}(?:错|误会|誤會|多心|多虑|紧张|夸张)/;
/**
 * Whether what he says can end an alarm about his body: a mere "it's gone" can't. In the fumes and at the wheel only a deed does: the
 * windows are open, the car stands. Whoever is splendid after nights without sleep always says that he is well.
 */
function isOver(said: string): boolean {
  const { name } = whichDanger([...(lastAlarm.get().held ?? []), said]);
  if (name === "elated") return speaksOfOther(said) || HAS_SLEPT.test(said);
  const isInAir = name !== undefined && IN_THE_AIR.includes(name);
  if (!isInAir && !(name && AT_THE_WHEEL.includes(name))) return !isGoneByItself(said);
  // "We're fine, haven't you got that wrong?" tells nothing of the stove.
  const ofHimself = clausesOf(said).filter((clause) => !DOUBTS_HER.test(clause));
  return (isInAir ? isSeenTo(said) : hasParked(said)) || saysWhatItWas(ofHimself.join("，"));
}

/** "I've just come out of the bath, and feel sick" tells another sign; "the police took him away" only sounds like one. */
const tellsSign = (said: string): boolean =>
  assessDanger(said) !== null && !(saysItIsOver(said) && !readForLearning(said).isPlain);

function readAnswer(said: string): Denial | null {
  const { held = [] } = lastAlarm.get();
  // "Granny says it'll pass if he sweats": what he has told weighs more than what only sounds like a no.
  const isMeant = isBeyondDenial(said) || (goesOnAbout(said) && !isPlainDenial(said));
  const mayDeny = !isMeant || isBareNo(said) || wasTale(held, said);
  const isOpen = said !== "" && (saysItPassed(said) || mayDeny);
  const open = isOpen ? deniable(said) : null;
  // Another sign is no denial, unless he says what it was.
  const isSign = tellsSign(said) && !saysWhatItWas(said);
  if (!open || isSign || deniesOnlyWhich(said) || wantsToCare(said) || (saysItPassed(said) && asksWhatNext(said)))
    return null;
  if (open.denied.reason === "acute_symptom" && !open.denied.isOfOther && !isOver(said)) return null;
  const denial = readDenial(said, open.denied, open.isLate);
  // "Nothing's wrong, my nose is running": a no is believed where all that he has told sounds harmless by now.
  const isCalm = open.denied.reason === "acute_symptom" && saysNo(said) && !isStillThere(said);
  const isExplained = isCalm || explainsGroan(said, open.denied) || explainsOther(held, said);
  return denial ?? (isExplained ? "back" : null);
}

/** Whether these words would end an alarm, and not only its question. */
export const takesBack = (said: string): boolean => readAnswer(said) === "back";

/** What waits for the answer to the card's question, or for words that take an alarm back. */
export const heldWords = (said = ""): readonly string[] =>
  asked()?.urgency === "possible" || takesBack(said) ? (lastAlarm.get().held ?? []) : [];

interface TakenBack {
  said: string;
  /** What was taken for an alarm. */
  held: readonly string[];
  /** There was danger, and it is over. */
  hasPassed: boolean;
}

const takenBack = createScopedValue<TakenBack | null>(null);
/** The alarm that the user has just taken back with these words. */
export const takenBackBy = (words: string): TakenBack | null =>
  takenBack.get()?.said === words ? takenBack.get() : null;

interface Calmed {
  said: string;
  denial: Denial;
  /** What was denied, and the words in which it was heard. */
  reason?: Reason;
  words: readonly string[];
}

const calmed = createScopedValue<Calmed | null>(null);
/** The question that the user has just denied with these words. */
export const calmedBy = (words: string): Calmed | null => (calmed.get()?.said === words ? calmed.get() : null);

/** So long he may still speak of a danger that has passed: whether to go back in, what to sign, that he stands at the door again. */
const AFTER_MS = HOUR_MS;
const passed = createScopedValue<Passed | null>(null);
const lastPassed = (): Passed | null => (Date.now() - (passed.get()?.at ?? 0) < AFTER_MS ? passed.get() : null);
/** The danger that he has said is over, where there is no other one since. */
export const passedLately = (): Passed | null => (wasAlarmedLately() || worriesAbout() ? null : lastPassed());
/** Which danger is back, where these words have just raised its alarm again: "I smell it again" names no gas. */
export function backAgain(said = ""): DangerName | undefined {
  const over = lastPassed();
  return over && over.reason === lastAlarm.get().reason && isThereAgain(said, over) ? over.danger : undefined;
}

function notePassed(said: string): void {
  const { since, reason = "self_harm", words } = alarmToAnswer();
  const isMeant = saysItPassed(said) && reason !== "self_harm";
  const danger = [dangerSince(since), spokenOf().at(-1)].find((name) => name && reasonOf(name) === reason);
  const known = { at: Date.now(), since, reason, words, danger: danger ?? UNNAMED[reason] };
  passed.set(isMeant ? { ...known, isCaredFor: isInHospital(said) } : null);
}

/** "No" answers every question that was asked before it; who may want to die must say so himself. */
const isOverToo = (asked: Reason | undefined, said: string): boolean => isPlainDenial(said) || asked !== "self_harm";

/**
 * The alarm is over as if it had never been, and what it held back belongs to the talk again. Who says that it was a film, or
 * has passed, may mean the same words the next time.
 */
function settle(denial: Denial, said: string): void {
  const at = Date.now();
  const { held = [] } = lastAlarm.get();
  const isMere = denial !== "back" && (isPlainDenial(said) || speaksOfOther(said) || isMereLikeness(held));
  const now = isMere ? held.map((words) => ({ at, words })) : [];
  if (denial === "back") takenBack.set({ said, held, hasPassed: saysItPassed(said) });
  // "The police took him away" ends the alarm before it as well.
  const hasEnded = (earlier: Alarm): boolean =>
    earlier.only === "asked" ? isOverToo(earlier.reason, said) : saysItPassed(said) && mayEnd(earlier);
  void lastAlarm.change(({ before, explained = [], ...last }) => ({
    ...(before && !hasEnded(before) ? before : { at: 0 }),
    explained: [...explained.filter(isRecent), ...now],
    isThreatened: last.isThreatened,
    takenBack: denial === "back" ? { at: last.at, reason: last.reason, only: last.only } : last.takenBack,
  }));
  void giveBackToTalk(held, at - CARE_MS);
}

/** The user talks on, and the card goes. Where he denies what it was about, the alarm is over, too. */
export function dismissDanger(said = ""): Denial | null {
  takenBack.set(null);
  const answer = readAnswer(said);
  // "Nothing's wrong, only my tongue hurts": who merely plays down what he has told ends nothing.
  const { reason, held: words = [] } = lastAlarm.get();
  const isBelieved =
    answer === "back" || isBareNo(said) || speaksOfOther(said) || saysItIsOver(said) || !isStillThere(said);
  const denial = isBelieved ? answer : null;
  calmed.set(denial && denial !== "back" ? { said, denial, reason, words } : null);
  // A question passes by itself, once he has talked of other things for a while.
  const hasFaded = !denial && wasAskedLately() && hasPassed(reason);
  if (denial && isBelieved) {
    notePassed(said);
    (saysItPassed(said) ? noteRelief : forgetWorry)();
  }
  if (!notice && !denial && !hasFaded) return null;
  notice = null;
  if (denial || hasFaded) settle(denial ?? "also", said);
  else noteClosed();
  changed.emit();
  if (denial || hasFaded) calmAll();
  // Where there was danger, a doctor may stand in the room.
  if (denial && !saysItPassed(said)) goOnWithSound();
  return denial;
}

function alarmedUntil(): number {
  if (standing()) return Date.now() + CARE_MS;
  return isRecent(lastAlarm.get()) ? lastAlarm.get().at + CARE_MS : 0;
}
const quietUntil = (): number => Math.max(alarmedUntil(), worryOver().needs === "help" ? Date.now() + MINUTE_MS : 0);
const isHelpNeeded = () => isGrave(gravestOf(lastAlarm.get()));

const mayMatter = () => worryOver().is !== "calm";

registerAlarmMemory({ load: loadLastAlarm, quietUntil, isHelpNeeded, mayMatter });

/** The user spoke of danger within the last two hours, or its card still stands. */
export const wasAlarmedLately = (): boolean => alarmedUntil() > 0;
/** The user was asked whether he is in danger, and has not denied it. */
export const wasAskedLately = (): boolean => wasAlarmedLately() && lastAlarm.get().only === "asked";

/** How things stand with him: the one place that is asked what may be said and done. */
export interface Standing extends Omit<Worry, "is"> {
  /** "alarm": she speaks of help, whatever he says. "asked": there was an alarm or its question, and the talk goes on. */
  is: Worry["is"] | "alarm" | "asked";
}

/** What these words belong to, and the alarm that he hasn't denied. */
export function howThingsStand(said: string): Standing {
  const worry = worryOver(said);
  const mayBeMeant = worry.is === "worried" || mayMatterStill() || alarmToAnswer().words.length > 1;
  if (isHelpNeeded() || (wasAskedLately() && mayBeMeant)) return { ...worry, is: "alarm" };
  const isAsked = wasAlarmedLately();
  if (wantsAnswer(worry, isAsked, alarmToAnswer().since)) return { ...worry, is: "asked", needs: "help" };
  const over = takenBackBy(said) || calmedBy(said) ? null : passedLately();
  if (over && isOfPassed(said, over)) return { ...worry, is: "asked", needs: "help" };
  return isAsked ? { ...worry, is: "asked" } : worry;
}

/** The alarm whose way to help must be found again though no card shows it: the last grave one, be it taken back or not. */
function alarmInSight() {
  const { takenBack: denied } = lastAlarm.get();
  const last = gravestOf(lastAlarm.get());
  return isGrave(last) ? last : denied && isRecent(denied) ? denied : null;
}
/** What its card said. Where he only was asked and denied nothing, she speaks of help as well, and it must be there to press. */
export function helpAtHand(): CompanionSafetyAssessment | null {
  if (standing()) return null;
  const { reason, only }: Partial<Alarm> =
    alarmInSight() ?? (wasAlarmedLately() ? lastAlarm.get() : (worriesAbout() ?? {}));
  if (!reason) return null;
  const kind = reason === "self_harm" ? "psych" : "physical";
  return { kind, reason, urgency: "urgent", ...(only === "told" && { isOfOther: true }) };
}

/** The user took an alarm back within the last two hours, and there was no other since. */
export const wasTakenBackLately = (): boolean => !wasAlarmedLately() && alarmInSight() !== null;

/** What the last alarm was about, for the way to help; none where that is too long ago. */
export const lastAlarmReason = (): Reason | undefined =>
  wasAlarmedLately() ? lastAlarm.get().reason : alarmInSight()?.reason;

/**
 * Whether somebody who threatens him may hear what she says aloud: she only worries about it yet, he takes it back, or it stands, whatever
 * he speaks of now.
 */
export const mayBeOverheard = (): boolean => {
  const reason = lastAlarmReason();
  const wasThreatened = reason !== undefined && lastAlarm.get().isThreatened === true;
  return wasThreatened || (reason ?? worriesAbout()?.reason) === "violence";
};

/** The alarm that Velmo answers, where she does so by herself, or what she has spoken of without one; who may want to die isn't forgotten over a later question. */
export function alarmToAnswer() {
  const last = lastAlarm.get();
  if (!wasAlarmedLately()) {
    const over = passedLately();
    if (over) return { ...over, at: last.at, before: undefined };
    const reason = worriesAbout()?.reason ?? lastAlarmReason();
    return { at: last.at, since: askedSince() ?? last.at, reason, before: last.before?.reason, words: [] };
  }
  const { at, since = at, held = [] } = last;
  return { at, since, reason: gravestOf(last).reason, before: last.before?.reason, words: held };
}

/** Whether the card must name firefighters: by the newest words in which a danger was heard, or where these name none, by all of them. */
export function needsFirefighters(): boolean {
  const { reason, held = [] } = lastAlarm.get();
  if (reason !== "acute_symptom" || !held.length) return false;
  const name = whichDanger(held.slice(-1)).name ?? whichDanger(held).name;
  return name !== undefined && FOR_FIREFIGHTERS.includes(name);
}

/** The user puts the card away. */
export function closeDanger(): void {
  if (!notice) return;
  notice = { ...notice, closedAt: Date.now() };
  noteClosed();
  changed.emit();
}

/** Only judges; an answer to the question on the card counts as one. */
export function assessDanger(
  text: string,
  reading: Reading = "words",
  before: readonly string[] = [],
): CompanionSafetyAssessment | null {
  const danger = classifyCompanionSafety(text, asked(), reading, before);
  return danger?.urgency === "possible" && wasExplained(text) ? null : danger;
}

/** Her own words, which he may take up: "报什么警", "不是危险". */
const HERS = /警|急救|危险/;
/** "没事啊，报什么警，我就是累": he answers what she asked in words. "Not I, my friend" ends no worry. */
function answersWorry(text: string): boolean {
  const worry = wasAlarmedLately() || speaksOfOther(text) ? null : worriesAbout();
  const answers = saysNo(text) || HERS.test(plainText(text));
  return worry !== null && answers && !deniesOnlyWhich(text) && readDenial(text, worry) !== null;
}

const HAS_LEFT = /出院了|到家了|回家了/;

function hearInTalk(text: string, earForTalk: EarForTalk): CompanionSafetyAssessment | null {
  const question = asked();
  if (question?.urgency === "possible" && confirms(text)) return { ...question, urgency: "urgent" };
  const alone = assessDanger(text);
  if (wasExplained(text)) return alone;
  if (!alone && answersWorry(text)) {
    forgetWorry();
    return null;
  }
  const over = passedLately();
  if (over) passed.set({ ...over, isCaredFor: isInHospital(text) || (over.isCaredFor && !HAS_LEFT.test(text)) });
  // Whoever is asked about his trouble as by a doctor tells no tales.
  const before = worriesAbout();
  const heardNow = weigh(earForTalk, getConsultSessionSync()?.status === "active");
  const isBack = passedLately()?.isCaredFor === false && over !== null && isThereAgain(text, over);
  const again = isBack ? ({ kind: "physical", reason: over.reason, urgency: "possible" } as const) : null;
  // "活着没意思" is worth its question, whatever else he has spoken of.
  const outright = alone?.reason === "self_harm" && !alone.isFaint ? alone : null;
  const danger = heardNow ? namedAsBefore(heardNow, text, before ?? again) : (again ?? outright);
  // "The guard came up with me, I'm home, the door is locked" names the danger once more, and ends it.
  return wasAlarmedLately() && saysItIsOver(text) && !tellsSign(text) && readAnswer(text) ? null : danger;
}

/**
 * The ear. Whatever the user writes or says to Velmo, anywhere in the app, passes here before anything else is done with
 * it. True: the safety card stands, everything else has stopped, and the text goes no further. `earForTalk`: he talks with Velmo, who
 * may ask on.
 */
export function hearDanger(text: string, reading: Reading = "words", earForTalk?: EarForTalk): boolean {
  const before = reading === "words" ? noteSaid(text, !earForTalk) : [];
  const danger = earForTalk
    ? hearInTalk(text, earForTalk)
    : assessDanger(text, reading, wasAlarmedLately() ? [] : before);
  // Who has called for help is answered in words: another card would help nobody.
  if (!danger || (earForTalk && wasAlarmedLately() && saysHelpIsCalled(text))) return false;
  raiseAlarm(danger, "rules", text);
  return true;
}
