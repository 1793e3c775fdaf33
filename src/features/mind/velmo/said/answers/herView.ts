import { plainText } from "@/core/plainText";
import { asWritten } from "@/core/simplified";
import type { Answers } from "./answerTypes";
import { findRoles } from "./answerWord";

/** Where an answer takes in words of his. */
const HIS = "…";

/** He asks in so many words what she thinks, and wants no "what do you think yourself?": she says the one or the other. */
export const HER_VIEW = {
  // "is it X or not X?" ("土不土", "过不过分", "要不要"): a friend would say X.
  yesThat: { says: ["…。", "嗯，…。", "要我说，…。"] },
  // The same: a friend would say not X ("不土", "不晚").
  notThatAtAll: { says: ["…。", "我看…。", "要我说，…。"] },
  // "X or Y?" ("晚饭还是夜宵", "红的还是蓝的") of harmless things: a friend would say X.
  theFirst: { says: ["…。", "我选…。", "要我说，…。"] },
  // The same: a friend would say Y.
  theLast: { says: ["…。", "我选…。", "要我说，…。"] },
} satisfies Answers;

/** She says what he wants to hear. */
export const AFTER_HIM = {
  // He tells her which words to say: after him, aloud, a name, a wish, a cheer.
  saysIt: { says: ["…。"] },
} satisfies Answers;

export type View = keyof typeof HER_VIEW;
export const isView = (name: string): name is View => name in HER_VIEW;
/** Of these she says the likelier one. */
const PAIRS: readonly (readonly [View, View])[] = [
  ["yesThat", "notThatAtAll"],
  ["theFirst", "theLast"],
];
export const EVASIVE = ["eitherOr", "dontKnowView", "sameBet", "doYouWant"] as const;
/** From so likely on, by the table's own sum, a word of his question answers it: nine of ten do, and one of ten that ask how or what. */
const LEAST = { yes: -18, either: -30, say: -35 };

/** "吃得出" gets "吃不出", "有" gets "没有", "要" gets "不用". */
function noTo(word: string, message: string): string {
  if (word === "要") return "不用";
  if (/^[不没别勿唔未]/.test(word)) return word;
  if (/^.得./.test(word)) return word.replace("得", "不");
  return /^有|过$/.test(word) || new RegExp(`${word.slice(0, 1)}没${word.slice(0, 1)}|没[有]?$`).test(message)
    ? `没${word}`
    : `不${word}`;
}

/** "请假还是硬撑": beside a longer word one character is half of one, but for "挂还是不挂". */
const isCut = (first: string, last: string): boolean =>
  Math.min(first.length, last.length) === 1 && first.length !== last.length && !/^[不没唔勿]|^睡$/.test(last);

/**
 * "他会不会笑我", "我算不算失职", "我是不是挺会哄小孩": a bare yes or no says what the rest of the sentence holds, good or bad; there are
 * kinder words for a guess and for what she thinks of him.
 */
const isOpen = (word: string, message: string): boolean =>
  word === "会" || (/^[算是像]$/.test(word) && /[我俺咱]/.test(message));

/** What she says to nobody, though he asks for it: "跟我说，我就是个废物". */
const CRUEL = /[死滚贱恨丑笨蠢傻]|废物|没用|活该|讨厌|去你|他妈|操/;

/** What of his message belongs into each of these answers, if it asks for one of them. */
function findHis(message: string): Partial<Record<View | keyof typeof AFTER_HIM, string>> {
  const { yes, first, last, say } = findRoles(message);
  const saysIt = say.sum < LEAST.say || CRUEL.test(say.words) ? "" : say.words;
  const either = Math.min(first.sum, last.sum);
  if (either > yes.sum)
    return either < LEAST.either || isCut(first.words, last.words)
      ? { saysIt }
      : { theFirst: first.words, theLast: last.words, saysIt };
  return yes.sum < LEAST.yes || /[你我]/.test(yes.words) || isOpen(yes.words, message)
    ? { saysIt }
    : { yesThat: yes.words, notThatAtAll: noTo(yes.words, message), saysIt };
}

/** Whether some words of his may be what he wants to hear from her. */
export const asksToSay = (message: string): boolean => Boolean(findHis(plainText(message)).saysIt);

/** The two answers between which a message asks her to choose. */
export function readChoice(message: string): readonly [View, View] | null {
  const his = findHis(plainText(message));
  return PAIRS.find((pair) => pair.every((name) => his[name])) ?? null;
}

const HARSH =
  /难[看听吃闻]|丑|笨|蠢|傻|胖|老|土|[差烂贱]|丢人|丢脸|可笑|可怜|失败|没用|矫情|自私|小气|啰嗦|烦|多余|幼稚|奇怪|怪|抠|怂|冷血|堕落|掉价|罪过|戆|憨|俗|失职/;
const FINE = /行|[好配值棒帅]|可以|能|漂亮|聪明|厉害|及格|像样/;

/** Who asks whether he himself is so, his own, or what is dear to him, hears no harsh word from her, nor that it won't do. */
export function kindView(message: string, isDear: boolean): View | null {
  const plain = plainText(message);
  const word = findHis(plain).yesThat ?? "";
  if (!isDear && !/[我俺咱]|孩子|娃/.test(plain)) return null;
  return HARSH.test(word) ? "notThatAtAll" : FINE.test(word) ? "yesThat" : null;
}

/** What costs him his sleep. */
const COSTS_SLEEP =
  /熬[^，,。]{0,2}夜|通宵(?!开|营)|(?<!睡)不睡|晚[点些]睡|(?:^那?|(?<!午|补)睡)[就只才]?[一二两三四五六1-6]个?半?(?:小时|钟头)|再[^，,。]{0,3}(?:[玩刷追聊]|看[一两几]?[集会]|打[一两几]?[局盘把])/;
const ASKS_LEAVE =
  /(?:行不行?|[行好][吗么]|好不好|可不可以|可以[吗么]|够不够|够[吗么]|没事吧|要不要[^，,。]*)[\s\p{P}呀啊]*$/u;

/** "明早跑步还是睡懒觉": by day there is better than a bed. */
const SLEEPS = /(?<!装)睡(?![不衣房懒到]|[一半]整?天)/;
/** "你是醒的还是睡的" asks after her, and "他还是睡着了" asks nothing. */
const OR = /^(?!.*你是).*\S还是(?!那|.*了[\s\p{P}]*$)/u;
/** "熬个通宵行不行", "再刷两套题还是直接睡": she is there for his sleep, and speaks for nothing that keeps him from it. */
export function sleepView(message: string): View | null {
  const plain = plainText(message);
  const { theFirst = "", theLast = "", yesThat } = findHis(plain);
  if (yesThat) return COSTS_SLEEP.test(plain) && ASKS_LEAVE.test(plain) ? "notThatAtAll" : null;
  if (!OR.test(plain)) return null;
  if (SLEEPS.test(theFirst) === SLEEPS.test(theLast)) return null;
  return SLEEPS.test(theFirst) ? "theFirst" : "theLast";
}

const isHis = (name: string): name is View | keyof typeof AFTER_HIM => name in HER_VIEW || name in AFTER_HIM;

/** The words of an answer to a message, with his own in them; none where they don't fit in. */
export function inHisWords(name: string, says: readonly string[], message: string): readonly string[] {
  if (!isHis(name)) return says;
  const found = findHis(plainText(message))[name] ?? "";
  // "等他来找我" is "等他来找你" in her mouth.
  const his = asWritten(message, found).replace(/[我你]/g, (who) => (who === "我" ? "你" : "我"));
  return his ? says.map((text) => text.replace(HIS, his)) : [];
}
