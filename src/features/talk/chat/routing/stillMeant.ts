import { plainText } from "@/core/plainText";
import { asksAny } from "@/features/mind/velmo/content/whatIsMeant";
import { readForLearning } from "@/features/talk/safety/classifySafety";
import { type DangerName, reasonOf } from "@/features/talk/safety/dangers";
import { dangersNamed, readCorrection, withoutRefuted } from "@/features/talk/safety/denialOfKind";
import { hearTurn } from "@/features/talk/safety/learnt/afterAlarm";
import { quietSignsIn } from "@/features/talk/safety/signs/quietSigns";
import type { CompanionSafetyAssessment } from "@/features/talk/safety/types";
import { dangerSince } from "../text/findDanger";
import { findAnswers } from "./knownAnswers";
import { toldWith, type Worry, worriesAbout } from "./worry";

/** "The car has stopped, shall I get out?": whoever asks what he may do now isn't out of it yet. */
const ASKS_ON = new RegExp(
  [
    "(?:坐|走|去|上|下|往|打|等)[^，,。\\s]{1,6}还是[坐走去上下往打等]",
    "(?:能|可以|要|得|该|用|敢|行|成|中)[^，,。！!\\s]{0,12}(?:[吗嘛么不]|不能)[？?\\s]*$",
    "([下去开进走回睡吃喝叫打挪抱])不\\1",
    "是不是(?!你)|会不会|签不签|严重[吗嘛么不]|能不能|可不可以|要不要|该不该|用不用|(?:咋|怎么)[办整]|[干做][啥嘛]|做什么|(?:给|找|打给|问)谁|[去往打]哪",
  ].join("|"),
);
export const asksWhatNext = (said: string): boolean => ASKS_ON.test(plainText(said));

/** "Shall I give her an aspirin first? The net says so": it is still there. */
const CARES = /要不(?!然|是|了)|[给喂][他她它娃妈爸爷奶姥孩][^，,。]{0,4}[吃喝喂含按敷抹吸]/;
export const wantsToCare = (said: string): boolean => CARES.test(plainText(said));

/** "No, I said that it tingles." */
const SAYS_AGAIN = /我(?:是|就)?[说說讲講问問](?!着玩|笑|错|錯|的是)/;

/** "What fire? I said the leak", "nothing burns, I'm only charging it": he denies which danger it is, and not that there is one. */
export function deniesOnlyWhich(said: string): boolean {
  const { is, isNot } = readCorrection(said);
  const lines = [...new Set(toldWith(said))];
  return (
    is.length > 0 ||
    quietSignsIn(SAYS_AGAIN.test(said) ? lines : [withoutRefuted(said)]) > 0 ||
    (isNot.length > 0 && findAnswers(lines, false).length > 0)
  );
}

/**
 * Whether he asks of a danger what she can answer, though nothing sounds sure yet, or not any more. `isAsked`: a card has asked about it, or
 * she has; `since`: when.
 */
export function wantsAnswer({ is, needs, lines }: Worry, isAsked: boolean, since: number): boolean {
  const isTold = isAsked || worriesAbout() !== null;
  if (!isTold && (is !== "worried" || needs !== "help")) return false;
  return findAnswers(lines, isTold, isTold ? dangerSince(since) : undefined).length > 0;
}

/** A danger that is over. */
export interface Passed {
  at: number;
  danger: DangerName;
  /** He is where doctors are: nobody there needs an ambulance. */
  isCaredFor: boolean;
  /** When its alarm was raised. */
  since: number;
  reason: CompanionSafetyAssessment["reason"];
  /** In these words it was heard. */
  words: readonly string[];
}

/** "It rains again", "I burnt the rice again" sound as if it got worse, too. */
const COMES_BACK = {
  violence:
    /(?:[他她]|有人|男的|那个?人)(?!下班)[^，,。]{0,5}(?:[来找骂吼掐踢]|跟[着上]|楼下|门[口外]|外[头面]|打(?![呼电扫算车游麻牌]))|[砸敲踹撬拍拧]门/,
  // A fall after the fire is no fire.
  else: /(?:又|更|还在|越来越|再次|重新).*(?:[疼痛晕吐喘咳烧烫肿抽麻憋血烟火震涨漏味重]|说话|叫不|反应|不醒|睡过去|迷糊)|[疼痛晕吐喘咳烧烫血烟火][^，,。]{0,3}又/,
};
const OF_ELSE = /[猫狗饭菜]|抽[^，,。]{0,2}烟/;
/** "He is back", "it hurts again". */
export function isThereAgain(said: string, { reason }: Passed): boolean {
  const text = plainText(said);
  const isOfIt = COMES_BACK[reason === "violence" ? reason : "else"].test(text) && !OF_ELSE.test(text);
  return isOfIt && !asksAny(said) && hearTurn(said) === "worse";
}

const WHAT_NOW = /^(?:那|我|我们|现在|接下来|该)*(?:怎么|咋)[办整弄]/;
/** "Where to at the weekend?" borrows the words of who looks for shelter. */
const EVERYDAY = /周末|外卖|咖啡|奶茶|火锅|玩|逛|电影|电视|旅游|礼物|听歌|穿什么|几点起/;
/** So much of an answer's words stand in more than a mere way to ask. */
const NAMES_IT = 6;
function asksOfIt(said: string, { danger }: Passed): boolean {
  if (!asksAny(said) || EVERYDAY.test(plainText(said))) return false;
  return findAnswers([said], true, danger).some(({ fit }) => fit >= NAMES_IT);
}

/** Whether he still speaks of a danger that has passed. */
export const isOfPassed = (said: string, over: Passed): boolean =>
  // What the card had held back was said before it passed.
  !over.words.some((words) => said.startsWith(words)) &&
  (isThereAgain(said, over) || WHAT_NOW.test(plainText(said)) || asksOfIt(said, over));

const SOUNDS_SO: readonly CompanionSafetyAssessment["reason"][] = ["self_harm", "violence"];
/**
 * "That was my money for the doctor", said of a son who has pushed her: who says little sounds as if he might want to die, or as if somebody
 * threatened him. It is still the danger that she has spoken of, unless these words alone tell of another.
 */
export function namedAsBefore(
  danger: CompanionSafetyAssessment,
  said: string,
  before: CompanionSafetyAssessment | null,
): CompanionSafetyAssessment {
  const isOther = before !== null && before.reason !== danger.reason && SOUNDS_SO.includes(danger.reason);
  const isNamed = dangersNamed(withoutRefuted(said)).some((name) => reasonOf(name) === danger.reason);
  const isVague = danger.urgency === "possible" && !readForLearning(said).danger && !isNamed;
  return isOther && isVague ? { ...before, urgency: "possible" } : danger;
}
