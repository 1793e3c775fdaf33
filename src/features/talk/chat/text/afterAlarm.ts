import { isHelpNeeded } from "@/core/quiet";
import { toSimplified } from "@/core/simplified";
import { namedLast, whichDanger } from "@/features/talk/safety/atStake";
import { type Reason, reasonOf } from "@/features/talk/safety/dangers";
import {
  isAtHospital,
  isInHospital,
  isMereLikeness,
  saysHelpIsCalled,
  saysItIsOver,
  saysWhatItWas,
  speaksOfOther,
} from "@/features/talk/safety/denial";
import { withoutRefuted } from "@/features/talk/safety/denialOfKind";
import { findWarning } from "@/features/talk/safety/warnings/findWarning";
import {
  alarmToAnswer,
  howThingsStand,
  lastAlarmReason,
  passedLately,
  wasAlarmedLately,
} from "../routing/howThingsStand";
import { namesComplaint } from "../routing/intentClassifier";
import { backAgain, calmedBy, takenBackBy } from "../routing/pastDangers";
import { isThereAgain } from "../routing/stillMeant";
import { IS_WELL, tapsNone } from "../routing/tapsNone";
import { isStillThere, noteAsked } from "../routing/worry";
import { answerAtOnce, answerNews } from "./answerAsked";
import { findDanger, noteDanger, UNNAMED } from "./findDanger";
import { causeOf, givenLately, noteGiven, spokenOf } from "./given";
import { explain, gladOfSafety, speakOf, tellOf, tellToPress } from "./ofDanger";
import { forgetWarning } from "./warn";
import { tellToCall, tellToCallPolice, withNumbers } from "./wayToHelp";

/** What he has said, and when. */
export interface Told {
  text: string;
  at: number;
}

/** So many of his last lines tell what it has become. */
const LAST_LINES = 5;

/** "到医院了 人好多 我想回家算了", "停好了 那我回车里睡": what he is about to do is nothing to be glad of. */
const GIVES_UP =
  /(?:想|先|就|要不|那我?)[^，,。\s]{0,3}(?:回家|回去|回车|回屋|走了|不看)|不(?:看|等|查|去)了|不用(?:去|看|查)|(?:明天|改天)再[来看去]/;
const SEE_IT_THROUGH = "都到这一步了，先别走，让他们看过再说。";

/** To who is there, a call for help is of no use. */
const AT_HOSPITAL = "那就好。照医生说的做，哪儿又不对劲，马上喊护士。";
/** To who says that it is over: "I'm at the guard's now, I'm fine." */
function gladThatPassed(said: string, reason?: Reason): string {
  if (GIVES_UP.test(toSimplified(said))) return SEE_IT_THROUGH;
  if (isAtHospital(said, reason)) return AT_HOSPITAL;
  const last = spokenOf().at(-1);
  const glad = last ? gladOfSafety(last, said) : null;
  if (glad !== null) return glad;
  return reason === "violence"
    ? `有人在身边就先别分开。要是又不对劲，别等，先${tellToCallPolice()}。`
    : `有人管着，就照他们说的做。要是又不对劲，别等，先${tellToCall()}。`;
}

/** To somebody who was asked whether he is in danger, and is not: what he had said is answered next. */
const CALMED = "是我多心了。";
/** Who only says that it is nothing, of what no rule knows for danger: true whether it is or not. */
const NOTED = "好，那我先不问了。哪儿不对劲，马上说。";

/** Who says no more than that it is nothing may be wrong, and hears what to do then. Despair was asked about outright, and is believed. */
function calm(said: string): string {
  const { reason = "self_harm", words = [] } = calmedBy(said) ?? {};
  // "I'm in hospital, they've put me on a drip": whatever else that sounds like, she was right.
  const isCaredFor = isInHospital(said) || (saysItIsOver(said) && !saysWhatItWas(said));
  if (reason !== "self_harm" && isCaredFor) return gladThatPassed(said, reason);
  const isExplained = reason === "self_harm" || saysWhatItWas(said);
  if ((isExplained || isMereLikeness(words)) && !isStillThere(said)) return isExplained ? CALMED : NOTED;
  return explain(findDanger(reason, [...words, ...howThingsStand(said).lines, said]).danger);
}

/** A mere card in answer to his words would leave him alone with it. */
export const WITH_YOU = "我在。你这会儿安全吗？最急的是哪件，先跟我说。";
/** What it may be that he has told, and what comes first, where that is sure enough. */
export function tellWhatItIs(told: readonly string[]): string {
  const said = told.map(withoutRefuted);
  const which = whichDanger(told);
  // "Play brown noise", "there's a thief in my house": the last line may say it all.
  const last = whichDanger(told.slice(-1));
  const isSaid = which.name !== undefined && (which.isPlain || which.reason !== "self_harm");
  const isSaidLast = last.isPlain && last.reason !== "self_harm";
  const { reason, since } = alarmToAnswer();
  const guess = namedLast(said) ?? (isSaid ? which.name : isSaidLast ? last.name : backAgain(told.at(-1)));
  // The card speaks of what she has spoken of before.
  const known = spokenOf().findLast((name) => reasonOf(name) === reason);
  const heard = guess && reasonOf(guess) !== reason && known ? known : guess;
  const warning = heard ? undefined : findWarning(told.at(-1) ?? "", told.slice(0, -1).join("，"));
  const isOfCard = warning?.danger !== undefined && reasonOf(warning.danger) === reason;
  const guessed = heard ?? (isOfCard ? warning.danger : undefined);
  const cause = causeOf(guessed ?? "other", told);
  const name = cause === "other" ? guessed : cause;
  if (name) noteDanger(name, since);
  const pressing = tellToPress(name ?? which.name ?? UNNAMED[which.reason], told.at(-1) ?? "");
  if (pressing) return pressing;
  if (name && warning) {
    noteGiven(name, warning.says[0]!);
    return withNumbers(warning.says[0]!);
  }
  return answerAtOnce(told, name ? { name, reason: reasonOf(name) } : which) ?? (name ? tellOf(name) : WITH_YOU);
}

export const GO_ON = "你接着说，我听着。";

/** What comes before the answer to whoever denies a danger, or takes an alarm back; nothing for all others, nor where an earlier one still holds. */
export function ownUp(said: string): string {
  const takenBack = takenBackBy(said);
  if (calmedBy(said)?.denial === "also") return wasAlarmedLately() ? "" : calm(said);
  if (!takenBack || isHelpNeeded()) return "";
  if (takenBack.isInsisted) return lastAlarmReason() === "violence" ? MISHEARD : lettingGo();
  if (!takenBack.hasPassed) return MISHEARD;
  const reason = lastAlarmReason();
  const last = spokenOf().at(-1);
  if (!last || !reason || isAtHospital(said, reason)) return gladThatPassed(said, reason);
  return gladOfSafety(last, said) ?? answerNews(last, said, reason) ?? gladThatPassed(said, reason);
}

/** To whoever says that there is no danger, or that it is somebody else's, who may still need help. */
export function answerToDenial(said: string, isAnswerNext = false): string {
  if (tapsNone(said)) {
    forgetWarning();
    // She may have taken it for the wrong danger.
    if (said !== IS_WELL) return WHAT_THEN;
    return isAnswerNext ? NOTED : NOTED + GO_ON;
  }
  if (takenBackBy(said)) return isHelpNeeded() ? stayWithWords(said) : ownUp(said) + GO_ON;
  // There was another alarm before the one that he denies.
  if (wasAlarmedLately() && !speaksOfOther(said)) return stayWithWords(said);
  const answer = speaksOfOther(said) ? tellOf("friendDies") : calm(said);
  return isAnswerNext ? answer : answer + GO_ON;
}

const WHAT_THEN = "好，记下了。那你说的是哪件事？再跟我说一句。";
const MISHEARD = "是我听岔了。";
/** To who has said twice that his body is well: true whether it is or not. */
const lettingGo = (): string => `${MISHEARD}真要难受，别等，${tellToCall()}。`;

/** "120来了整栋楼都看见" speaks of no ambulance that comes. */
const REFUSES = /[不没别][^，,。]{0,2}(?:打|叫)|(?:打|叫|来)[^，,。\s]*丢人|整栋楼|算了(?![^a-z]*1[12]0)/;

/** To who sits beside a bed, and sees it get worse. */
const CALL_NURSE = "现在就喊护士，说哪儿变了。没人应，就去护士站叫。";

/** What Velmo says by herself to somebody in danger. `told` is what he has said of late before it. */
export function stayWithWords(words = "", told: readonly Told[] = []): string {
  const over = passedLately();
  if (over?.isCaredFor && isThereAgain(words, over)) return CALL_NURSE;
  if (!wasAlarmedLately() && !over) noteAsked();
  const { reason = "self_harm", since, words: held } = alarmToAnswer();
  if (isAtHospital(words, reason)) return AT_HOSPITAL;
  const before = told.map(({ text }) => text).filter((text) => text !== words);
  const lately = [...before.slice(-LAST_LINES), words];
  const heard = [...held.filter((text) => !lately.includes(text)), ...lately];
  const { danger, isCorrected, isUnclear } = findDanger(reason, heard, since);
  // What was only asked about is there after all, when more of it is told. Where no card stood, he asks of a danger himself.
  const isThere = !wasAlarmedLately() || isHelpNeeded() || held.length > 1 || isStillThere(words);
  // Whoever came to help has gone again.
  const from = over ? over.at + 1 : since;
  const hasCalled =
    !REFUSES.test(words) &&
    (over?.isCaredFor ||
      [...told, { text: words, at: from }].some(({ text, at }) => at >= from && saysHelpIsCalled(text, reason)));
  const isAlarmedAnew = held.length > 1 && held.includes(words);
  const inDanger = { told: heard, reason, since, isThere, isUnclear, hasCalled, isAlarmedAnew };
  // "He didn't hit his head" answers her question.
  return speakOf(danger, inDanger, isCorrected && !givenLately().at(-1)?.endsWith("？") ? MISHEARD : "");
}

const ASKS_IF_GRAVE =
  /(?:要紧|严重|危险|正常|有事)[吗嘛么不没]|(?:要不要|用不用|该不该|需不需要)[^，,。\s]{0,3}(?:医院|医生|急诊|看)/;

/** To who asks whether it is serious, where he has told of a complaint and no alarm was raised; null to all others. */
export const answerIfGrave = (words: string, told: readonly Told[]): string | null =>
  ASKS_IF_GRAVE.test(toSimplified(words)) && told.some(({ text }) => namesComplaint(text))
    ? `隔着手机，我不敢说没事。拿不准就去急诊问一声，夜里也有人；忽然重了，就${tellToCall()}。`
    : null;
