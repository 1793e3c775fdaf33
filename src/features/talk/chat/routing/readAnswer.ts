import { clausesOf } from "@/core/plainText";
import { whichDanger } from "@/features/talk/safety/atStake";
import { isMereGroan, readForLearning } from "@/features/talk/safety/classifySafety";
import { AT_THE_WHEEL, IN_THE_AIR } from "@/features/talk/safety/dangers";
import {
  type Denial,
  type Denied,
  explainsOther,
  hasParked,
  isBareNo,
  isGoneByItself,
  isPlainDenial,
  isSeenTo,
  mayBeMistaken,
  readDenial,
  saysItIsOver,
  saysItPassed,
  saysNo,
  saysWhatItWas,
  speaksOfOther,
  wasTale,
} from "@/features/talk/safety/denial";
import { askedOnCard, isCardUnanswered } from "./alarmCard";
import { assessDanger } from "./assessDanger";
import { lastAlarm } from "./dangerEarMemory";
import { wasAlarmedLately } from "./howThingsStand";
import { asksWhatNext, deniesOnlyWhich, wantsToCare } from "./stillMeant";
import { tapsNone } from "./tapsNone";
import { goesOnAbout, isBeyondDenial, isStillThere } from "./worry";

/** What the user may still deny: the card's question right away, all else as long as it counts. */
function deniable(said: string): { denied: Denied; isLate: boolean } | null {
  const question = askedOnCard();
  const { reason, only } = lastAlarm.get();
  if (question) return { denied: question, isLate: false };
  if (!reason || !wasAlarmedLately()) return null;
  const urgency = only === "asked" ? "possible" : "urgent";
  const denied = { reason, urgency, isOfOther: only === "told" } as const;
  // "Nothing's wrong, I only have a cold": his second no is as good as his first, but where he may want to die.
  const isNo = isBareNo(said) || (mayBeMistaken(denied) && saysNo(said));
  const isLate = denied.urgency === "possible" ? !isNo : !isCardUnanswered();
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
export const tellsSign = (said: string): boolean =>
  assessDanger(said) !== null && !(saysItIsOver(said) && !readForLearning(said).isPlain);

/** What these words deny of the alarm that stands or stood lately; null: they leave it as it is. */
export function readAnswer(said: string): Denial | null {
  if (tapsNone(said)) return "only";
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
  askedOnCard()?.urgency === "possible" || takesBack(said) ? (lastAlarm.get().held ?? []) : [];
