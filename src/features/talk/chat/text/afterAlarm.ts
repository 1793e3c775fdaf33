import { isInMainland } from "@/core/emergencyCall";
import { isHelpNeeded } from "@/core/quiet";
import { toSimplified } from "@/core/simplified";
import { CRISIS_NUMBERS } from "@/features/mind/cbti/copy/crisisNumbers";
import { createScopedValue } from "@/features/mind/memory/memoryScope";
import { pickFresh } from "@/features/mind/velmo/said/pickAnswer";
import { nameDanger } from "@/features/talk/safety/atStake";
import { readForLearning } from "@/features/talk/safety/classifySafety";
import {
  isMereLikeness,
  saysHelpIsCalled,
  saysItIsOver,
  saysWhatItWas,
  speaksOfOther,
} from "@/features/talk/safety/denial";
import { hearPlace, hearTurn, type Place } from "@/features/talk/safety/learnt/afterAlarm";
import {
  alarmToAnswer,
  calmedBy,
  howThingsStand,
  lastAlarmReason,
  takenBackBy,
  wasAlarmedLately,
} from "../routing/dangerEar";
import type { Reason } from "../routing/dangerEarMemory";
import { namesComplaint } from "../routing/intentClassifier";
import { isStillThere } from "../routing/worry";
import { type Answers, ASKED, CALLED, type Danger, IN_MAINLAND, TOLD } from "./afterAlarmLines";
import { FIRST_AID } from "./firstAid";

const { hotline, ambulance, police } = CRISIS_NUMBERS;

const tellToCall = (): string => (isInMainland() ? `打 ${ambulance}` : "打当地急救电话");
const tellToCallPolice = (): string => (isInMainland() ? `打 ${police}` : "打当地报警电话");

const tellOfFire = (): string => (isInMainland() ? "打 119" : "打当地火警电话");

const withNumbers = (line: string): string =>
  line
    .replace("{call}", tellToCall())
    .replace("{police}", tellToCallPolice())
    .replace("{fire}", tellOfFire())
    .replace("{hotline}", hotline);

/** What he has said, and when. */
export interface Told {
  text: string;
  at: number;
}

/** So many of his last lines tell where he is, and so many what it has become. */
const LAST_LINES = 5;
const LATELY = 2;
/** Whoever is threatened speaks of somebody, or of the door; "tell them not to come" is said of the ambulance. */
const SPEAKS_OF_SOMEBODY = /[他她](?![们們])|门(?!诊)|門(?!診)/;

/** Where he was when it was heard last, since this alarm: who feels sick beside the coals speaks of the coals no more. */
const placeSince = createScopedValue<{ since: number; place: Place } | null>(null);
const IS_HOME = /到家|进了?家门|回到?家了|我在家/;

/** What was said outright of these isn't forgotten, whatever he tells later. */
const STAYS: readonly Reason[] = ["self_harm", "violence"];

/** Which danger it is, by all that he has told: the first words may have sounded like another. */
function nameByNow(reason: Reason, said: readonly string[]): Reason {
  const isSaid = STAYS.includes(reason) && said.some((text) => readForLearning(text).danger?.reason === reason);
  return isSaid ? reason : nameDanger(said).reason;
}

/** Whoever wants to die in the fumes must get out of them, too. `since`: when the alarm was raised that goes on. */
function findDanger(reason: Reason, said: readonly string[], since?: number): Danger {
  const known = placeSince.get();
  const isLeft = known?.place === "street" && IS_HOME.test(said.at(-1) ?? "");
  const place = hearPlace(said.join("\n")) ?? (known?.since === since && !isLeft ? known?.place : undefined);
  if (since !== undefined) placeSince.set(place ? { since, place } : null);
  // Whoever has come to speak of somebody who kicks the door in isn't told to open it for the doctor.
  const named = nameByNow(reason, said);
  const lately = said.slice(-LATELY);
  const isThreatened = SPEAKS_OF_SOMEBODY.test(lately.join()) && nameDanger(lately).reason === "violence";
  const meant = named === "acute_symptom" && isThreatened ? "violence" : named;
  return place && (place === "street") === (meant === "violence") ? place : meant;
}

/** To who says that it is over: "I'm at the guard's now, I'm fine." */
const gladThatPassed = (reason?: Reason): string =>
  reason === "violence"
    ? `那就好。要是又不对劲，别等，先${tellToCallPolice()}。`
    : `那就好。照他们说的做。要是又不对劲，别等，先${tellToCall()}。`;

/** To somebody who was asked whether he is in danger, and is not: what he had said is answered next. */
const CALMED = "是我多心了。";
/** Who only says that it is nothing, of what no rule knows for danger: true whether it is or not. */
const NOTED = "好，那我先不问了。哪儿不对劲，马上说。";

const IN_HOSPITAL = /(?<!不|没|别|甭)(?:在|到了?|住进?)(?:医院|急诊)(?![^，,。]{0,3}班)|挂上?[水瓶]|输液|住院/;

/** Who says no more than that it is nothing may be wrong, and hears what to do then. Despair was asked about outright, and is believed. */
function calm(said: string): string {
  const { reason = "self_harm", words = [] } = calmedBy(said) ?? {};
  // "I'm in hospital, they've put me on a drip": whatever else that sounds like, she was right.
  const isCaredFor = IN_HOSPITAL.test(toSimplified(said)) || (saysItIsOver(said) && !saysWhatItWas(said));
  if (reason !== "self_harm" && isCaredFor) return gladThatPassed(reason);
  const isExplained = reason === "self_harm" || saysWhatItWas(said);
  if ((isExplained || isMereLikeness(words)) && !isStillThere(said)) return isExplained ? CALMED : NOTED;
  return `听见了。${withNumbers(ASKED[findDanger(reason, [...words, ...howThingsStand(said).lines, said])][0])}`;
}

/** Her last lines, so that she says none of them twice in a row. */
let given: readonly string[] = [];
const REMEMBERED = 10;

/** What comes first for whom it concerns: for who bleeds, or has drunk from a bottle under the sink. */
const firstAidIn = (danger: Danger, told: readonly string[]): string[] =>
  FIRST_AID[danger]?.flatMap((aid) => (aid.told.test(toSimplified(told.join())) ? aid.says : [])) ?? [];

function sayOnce(line: string): string {
  given = [...given, line].slice(-REMEMBERED);
  return withNumbers(line);
}

/** Where another thing comes before a call for help: words that suit every danger don't say it. */
export function sayForPlace(told: readonly string[]): string | null {
  const place = hearPlace(told.join("\n"));
  return place ? sayOnce(firstAidIn(place, told)[0] ?? pickFresh(TOLD[place].told, given)) : null;
}

/** The same where it isn't the place, but what has happened. */
export function sayFirstAid(told: readonly string[], reason = lastAlarmReason()): string | null {
  const [aid] = reason ? firstAidIn(reason, told) : [];
  return aid ? sayOnce(aid) : null;
}

export const GO_ON = "你接着说，我听着。";

/** What comes before the answer to whoever denies a danger, or takes an alarm back; nothing for all others, nor where an earlier one still holds. */
export function ownUp(said: string): string {
  const takenBack = takenBackBy(said);
  if (calmedBy(said)?.denial === "also") return wasAlarmedLately() ? "" : calm(said);
  if (!takenBack || isHelpNeeded()) return "";
  if (!takenBack.hasPassed) return "是我听岔了。";
  return gladThatPassed(lastAlarmReason());
}

/** To whoever says that there is no danger, or that it is somebody else's, who may still need help. */
export function answerToDenial(said: string, isAnswerNext = false): string {
  if (takenBackBy(said)) return isHelpNeeded() ? stayWithWords(said) : ownUp(said) + GO_ON;
  // There was another alarm before the one that he denies.
  if (wasAlarmedLately() && !speaksOfOther(said)) return stayWithWords(said);
  const answer = speaksOfOther(said) ? `明白，不是你。那边要是还有危险，先${tellToCall()}，别让人落单。` : calm(said);
  return isAnswerNext ? answer : answer + GO_ON;
}

/** The answers to his last words that he hasn't heard of late; then any others. `nearby`: a way to help where nobody may speak. */
function answersTo(words: string, { told, ...answers }: Answers, firstAid: readonly string[], nearby: string[]) {
  const turn = hearTurn(words);
  const fitting = (turn && answers[turn]) ?? [];
  // That she stays suits everybody.
  const others = [...told, ...(answers.presence ?? []), ...nearby];
  const isNew = (text: string) => !given.includes(text);
  const rows = [firstAid, turn === "how" ? nearby : [], fitting, others].map((texts) => texts.filter(isNew));
  return rows.find((texts) => texts.length) ?? [...fitting, ...others];
}

/** What Velmo says by herself to somebody in danger. `told` is what he has said of late before it. */
export function stayWithWords(words = "", told: readonly Told[] = []): string {
  const { reason = "self_harm", since, words: held } = alarmToAnswer();
  const heard = [...held, ...told.slice(-LAST_LINES).map(({ text }) => text), words];
  const danger = findDanger(reason, heard, since);
  const isCalled = [...told, { text: words, at: since }].some(({ text, at }) => at >= since && saysHelpIsCalled(text));
  const nearby = IN_MAINLAND[danger];
  // What was only asked about is there after all, when more of it is told.
  const isThere = isHelpNeeded() || held.length > 1 || isStillThere(words);
  // Who waits for help in the fumes must still get out of them.
  const isWaiting = isCalled && (danger === "acute_symptom" || danger === "overdose");
  const lines = isThere
    ? answersTo(
        words,
        isWaiting ? CALLED : TOLD[danger],
        isWaiting ? [] : firstAidIn(danger, heard),
        nearby && isInMainland() ? [nearby] : [],
      )
    : ASKED[danger];
  return sayOnce(pickFresh(lines, given));
}

const ASKS_IF_GRAVE =
  /(?:要紧|严重|危险|正常|有事)[吗嘛么不没]|(?:要不要|用不用|该不该|需不需要)[^，,。\s]{0,3}(?:医院|医生|急诊|看)/;

/** To who asks whether it is serious, where he has told of a complaint and no alarm was raised; null to all others. */
export const answerIfGrave = (words: string, told: readonly Told[]): string | null =>
  ASKS_IF_GRAVE.test(toSimplified(words)) && told.some(({ text }) => namesComplaint(text))
    ? `隔着手机，我不敢说没事。拿不准就去急诊问一声，夜里也有人；忽然重了，就${tellToCall()}。`
    : null;

const TIGHT_CHEST = /(?:胸|心口)[^，,。\s]{0,4}(?<!不|没有?)[闷堵憋]/;

/** A tight chest is no alarm by itself, but whoever has it must know what would be one. */
export const warnOfChest = (words: string): string | null =>
  TIGHT_CHEST.test(toSimplified(words))
    ? `先坐起来歇一会儿。要是胸口还疼、出冷汗、胳膊发麻，或者喘不上气，别等，${tellToCall()}。`
    : null;
