import { isHelpNeeded } from "@/core/quiet";
import { toSimplified } from "@/core/simplified";
import { namedLast, whichDanger } from "@/features/talk/safety/atStake";
import { type DangerName, type Reason, reasonOf } from "@/features/talk/safety/dangers";
import {
  isAtHospital,
  isInHospital,
  isMereLikeness,
  saysHelpIsCalled,
  saysItIsOver,
  saysWhatItWas,
  speaksOfOther,
} from "@/features/talk/safety/denial";
import { dangersNamed, withoutRefuted } from "@/features/talk/safety/denialOfKind";
import { type FirstSign, firstSignIn } from "@/features/talk/safety/signs/firstSigns";
import {
  alarmToAnswer,
  backAgain,
  calmedBy,
  howThingsStand,
  lastAlarmReason,
  passedLately,
  takenBackBy,
  wasAlarmedLately,
} from "../routing/dangerEar";
import { namesComplaint } from "../routing/intentClassifier";
import { isThereAgain } from "../routing/stillMeant";
import { isStillThere, noteAsked } from "../routing/worry";
import { answerAtOnce, answerNews } from "./answerAsked";
import { findDanger, noteDanger } from "./findDanger";
import { givenLately, noteGiven, spokenOf } from "./given";
import { explain, gladOfSafety, speakOf, tellOf } from "./ofDanger";
import { tellToCall, tellToCallPolice } from "./wayToHelp";

/** What he has said, and when. */
export interface Told {
  text: string;
  at: number;
}

/** So many of his last lines tell what it has become. */
const LAST_LINES = 5;

/** To who is there, a call for help is of no use. */
const AT_HOSPITAL = "那就好。照医生说的做，哪儿又不对劲，马上喊护士。";
/** To who says that it is over: "I'm at the guard's now, I'm fine." */
function gladThatPassed(said: string, reason?: Reason): string {
  if (isAtHospital(said, reason)) return AT_HOSPITAL;
  const last = spokenOf().at(-1);
  const glad = last ? gladOfSafety(last, said) : null;
  if (glad !== null) return glad;
  return reason === "violence"
    ? `那就好。要是又不对劲，别等，先${tellToCallPolice()}。`
    : `那就好。照他们说的做。要是又不对劲，别等，先${tellToCall()}。`;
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
const WITH_YOU = "我在，你说。";
/** What it may be that he has told, and what comes first, where that is sure enough. */
export function tellWhatItIs(told: readonly string[]): string {
  const said = told.map(withoutRefuted);
  const which = whichDanger(said);
  // "Play brown noise", "there's a thief in my house": the last line may say it all.
  const last = whichDanger(said.slice(-1));
  const isSaid = which.isPlain || (which.name !== undefined && dangersNamed(said.join("，")).includes(which.name));
  const isSaidLast = last.isPlain && last.reason !== "self_harm";
  const name = namedLast(said) ?? (isSaid ? which.name : isSaidLast ? last.name : backAgain(told.at(-1)));
  if (name) noteDanger(name, alarmToAnswer().since);
  return answerAtOnce(told, name ? { name, reason: reasonOf(name) } : which) ?? (name ? tellOf(name) : WITH_YOU);
}

export const GO_ON = "你接着说，我听着。";

/** What comes before the answer to whoever denies a danger, or takes an alarm back; nothing for all others, nor where an earlier one still holds. */
export function ownUp(said: string): string {
  const takenBack = takenBackBy(said);
  if (calmedBy(said)?.denial === "also") return wasAlarmedLately() ? "" : calm(said);
  if (!takenBack || isHelpNeeded()) return "";
  if (!takenBack.hasPassed) return MISHEARD;
  const reason = lastAlarmReason();
  const last = spokenOf().at(-1);
  if (!last || !reason || isAtHospital(said, reason)) return gladThatPassed(said, reason);
  return gladOfSafety(last, said) ?? answerNews(last, said, reason) ?? gladThatPassed(said, reason);
}

/** To whoever says that there is no danger, or that it is somebody else's, who may still need help. */
export function answerToDenial(said: string, isAnswerNext = false): string {
  if (takenBackBy(said)) return isHelpNeeded() ? stayWithWords(said) : ownUp(said) + GO_ON;
  // There was another alarm before the one that he denies.
  if (wasAlarmedLately() && !speaksOfOther(said)) return stayWithWords(said);
  const answer = speaksOfOther(said) ? tellOf("friendDies") : calm(said);
  return isAnswerNext ? answer : answer + GO_ON;
}

const MISHEARD = "是我听岔了。";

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

const TIGHT_CHEST = /(?:胸|心口)[^，,。\s]{0,4}(?<!不|没有?)[闷堵憋]/;

/**
 * What helps at once, and finds out whether it is more; it suits whoever is well, too. What he asks next is meant of the danger that it names.
 */
const AT_FIRST: Readonly<Record<FirstSign, string>> = {
  bone: "先别咽饭，也别喝醋，越咽扎得越深。喘气顺不顺？还扎着就去急诊，一会儿就取了。",
  bite: "先用肥皂水冲一刻钟。破了皮，今晚就去打针，夜里急诊也有。",
  swindle: "先停手，关掉共享，断网。叫你这么做的都是骗子，现在就打给银行。",
  gas: "灯和开关都别碰。阀门在手边就关上，推开窗，人先到外头，再打燃气公司。",
  gaveAway: "现在就打银行客服，把卡冻住，密码全改掉，再报警。",
  lost: "走散的地方留一个人，别的人去近处和常去的地方找。现在就报警，不用等一天。",
  current: "水里可能有电。别碰龙头，出来擦干，手干了去拉总闸。",
  quake: "先趴到结实的桌子底下，护住头。停了再走楼梯出去，别坐电梯。",
  onTheLine: "现在就挂。真警察、真银行不怕你挂，也不要你的密码。",
  badAir: "浴室是燃气热水器吗？先开窗，到门外透口气。家里还有人也晕，就都出来。",
  cut: "深不深？拿干净布按住，按着跟我说。",
  flood: "水还在涨吗？插座插排别碰，鞋穿上。在低处就先上楼。",
  burning: "先别睡，看看插座和充电器，哪个发烫？见了烟就先出门。",
  confused: "忽然认错人，要当真。摸摸身上烫不烫，看看嘴歪不歪？",
  drunkAtHome: "喝多了会动手吗？你现在在哪间屋？",
  childAlone: "我陪你等。门锁好，谁敲都不开。能给爸爸妈妈发个消息吗？",
};

const MAY_BE: Partial<Record<FirstSign, DangerName>> = {
  ...{
    bone: "choking",
    bite: "bite",
    swindle: "blackmail",
    gas: "gas",
    current: "current",
    quake: "quake",
    lost: "other",
  },
};

/** A tight chest is no alarm by itself, but whoever has it must know what would be one; so is what else may only begin. */
export function warnOfChest(words: string): string | null {
  if (TIGHT_CHEST.test(toSimplified(words)))
    return `先坐起来歇一会儿。要是胸口还疼、出冷汗、胳膊发麻，或者喘不上气，别等，${tellToCall()}。`;
  const sign = firstSignIn(words);
  const danger = sign && MAY_BE[sign];
  if (danger) {
    noteAsked();
    noteDanger(danger, alarmToAnswer().since);
    noteGiven(danger, AT_FIRST[sign]);
  }
  const last = spokenOf().at(-1);
  return sign ? AT_FIRST[sign] : last ? gladOfSafety(last, words) : null;
}
