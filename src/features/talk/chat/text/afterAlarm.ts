import { isHelpNeeded } from "@/core/quiet";
import { toSimplified } from "@/core/simplified";
import { createScopedValue } from "@/features/mind/memory/memoryScope";
import { whichDanger } from "@/features/talk/safety/atStake";
import { readForLearning } from "@/features/talk/safety/classifySafety";
import { type DangerName, type Reason, reasonOf } from "@/features/talk/safety/dangers";
import {
  isMereLikeness,
  saysHelpIsCalled,
  saysItIsOver,
  saysWhatItWas,
  speaksOfOther,
} from "@/features/talk/safety/denial";
import {
  alarmToAnswer,
  calmedBy,
  howThingsStand,
  lastAlarmReason,
  takenBackBy,
  wasAlarmedLately,
} from "../routing/dangerEar";
import { namesComplaint } from "../routing/intentClassifier";
import { isStillThere } from "../routing/worry";
import { explain, speakOf, tellOf, tellToCall, tellToCallPolice } from "./ofDanger";

/** What suits all dangers of a card, where none of them is likely enough. */
export const UNNAMED: Readonly<Record<Reason, DangerName>> = {
  ...{ acute_symptom: "body", overdose: "pills", self_harm: "die", violence: "other" },
};

/** What he has said, and when. */
export interface Told {
  text: string;
  at: number;
}

/** So many of his last lines tell what it has become. */
const LAST_LINES = 5;

/** Which danger it was when it was heard last, since this alarm: who feels sick beside the coals speaks of the coals no more. */
const knownSince = createScopedValue<{ since: number; name: DangerName } | null>(null);

/** What was said outright of these isn't forgotten, whatever he tells later. */
const STAYS: readonly Reason[] = ["self_harm", "violence"];
const isSaidOutright = (reason: Reason, said: readonly string[]): boolean =>
  STAYS.includes(reason) && said.some((text) => readForLearning(text).danger?.reason === reason);

const LATELY = 2;
const OF_ANYONE = /[他她它谁]|有人|男的|女的|[敲砸踹撬踢拍按][^，,。]{0,2}[门锁铃]/;

/** "Nobody has had a shock", "what bottle? It was mushrooms": not "he isn't breathing", "it hasn't stopped". */
const DENIED =
  /(?<=^|[，,。！!？?\s])[可又都]?(?:没有?人?|不是|哪来的?|哪有)(?![^，,。！!？?\s]*[气喘醒应动劲力停走止好用事睡办])[^，,。！!？?\s]{1,6}/gu;
const withoutDenied = (text: string): string => toSimplified(text).replace(DENIED, "");
const deniesAny = (text: string): boolean => withoutDenied(text) !== toSimplified(text);

/** Which danger it is, by all that he has told: the first words may have sounded like another. `since`: when its alarm was raised. */
function findDanger(reason: Reason, told: readonly string[], since?: number): DangerName {
  const said = told.map(withoutDenied);
  // Whoever has come to speak of somebody who kicks the door in isn't told to open it for the doctor.
  const lately = whichDanger(said.slice(-LATELY));
  const heard = whichDanger(said);
  const known = knownSince.get();
  const before = since !== undefined && known?.since === since ? known.name : undefined;
  const isAtHome = before === undefined || reasonOf(before) !== "violence";
  // "I'm at home, alone. What now?", of his heart, only sounds like it.
  const isOfAnyone = !before || said.slice(-LATELY).some((text) => OF_ANYONE.test(text));
  if (isAtHome && isOfAnyone && (lately.name === "atTheDoor" || lately.name === "atHome")) return lately.name;
  // Another one is meant only where his last words name it, too: anybody who says little sounds as if he might want to die.
  const isNew = !before || (heard.isPlain && lately.name === heard.name);
  const isMeant = heard.name !== UNNAMED.self_harm || (!before && reason === "self_harm");
  // Whoever says what it isn't is heard anew.
  const isRefuted = before && heard.name !== before && deniesAny(told.at(-1) ?? "");
  const others = [lately.name, heard.name].filter((other) => other !== UNNAMED.self_harm);
  const name = isRefuted ? (others.find(Boolean) ?? before) : isNew && isMeant ? heard.name : before;
  if (since !== undefined) knownSince.set(name ? { since, name } : null);
  const meant = isSaidOutright(reason, said)
    ? reason
    : name
      ? reasonOf(name)
      : heard.reason === "self_harm"
        ? reason
        : heard.reason;
  return name && reasonOf(name) === meant ? name : UNNAMED[meant];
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
  return explain(findDanger(reason, [...words, ...howThingsStand(said).lines, said]));
}

/** What it may be that he has told, and what comes first; null where it may be one of several. */
export function tellWhatItIs(told: readonly string[]): string | null {
  const { name, isPlain } = whichDanger(told);
  if (!name || !isPlain) return null;
  knownSince.set({ since: alarmToAnswer().since, name });
  return tellOf(name);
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
  const answer = speaksOfOther(said) ? tellOf("friendDies") : calm(said);
  return isAnswerNext ? answer : answer + GO_ON;
}

/** "120来了整栋楼都看见" speaks of no ambulance that comes. */
const REFUSES = /[不没别][^，,。]{0,2}(?:打|叫)|丢人|整栋楼|算了/;

/** What Velmo says by herself to somebody in danger. `told` is what he has said of late before it. */
export function stayWithWords(words = "", told: readonly Told[] = []): string {
  const { reason = "self_harm", since, words: held } = alarmToAnswer();
  const lately = [...told.slice(-LAST_LINES).map(({ text }) => text), words];
  const heard = [...held.filter((text) => !lately.includes(text)), ...lately];
  const danger = findDanger(reason, heard, since);
  // What was only asked about is there after all, when more of it is told.
  const isThere = isHelpNeeded() || held.length > 1 || isStillThere(words);
  const hasCalled =
    !REFUSES.test(words) &&
    [...told, { text: words, at: since }].some(({ text, at }) => at >= since && saysHelpIsCalled(text));
  const isAlarmedAnew = held.length > 1 && held.includes(words);
  return speakOf(danger, words, { isThere, hasCalled, isAlarmedAnew });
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
