import { plainText } from "@/core/plainText";
import { asWritten } from "@/core/simplified";
import type { Answers } from "./answerTypes";

/** Where an answer takes in words of his. */
const HIS = "…";

/** He asks in so many words what she thinks, and wants no "what do you think yourself?": she says the one or the other. */
export const HER_VIEW = {
  // "is it X or not X?" ("土不土", "过不过分", "要不要"): a friend would say X.
  yesThat: { says: ["…。", "嗯，…。", "要我说，…。"] },
  // The same: a friend would say not X ("不土", "不晚").
  notThatAtAll: { says: ["不…。", "我看不…。", "要我说，不…。"] },
  // "X or Y?" ("晚饭还是夜宵", "红的还是蓝的") of harmless things: a friend would say X.
  theFirst: { says: ["…。", "我选…。", "要我说，…。"] },
  // The same: a friend would say Y.
  theLast: { says: ["…。", "我选…。", "要我说，…。"] },
} satisfies Answers;

/** "过不过分", "丢人不丢人", "会不会太晚"; but not "妈你能不能别", which breaks off. */
const OR_NOT =
  /(?!是不是[^\s\p{P}啊呀呢吧嘛])(.{1,2})不(\1[^\s\p{P}]{0,2}?)(?<![别把给跟在被让])(?=[啊呀呢吧了的哦嘛嘞咧\s\p{P}]|$)/u;
/** "晚饭还是夜宵" */
const EITHER = /(?:你?[说觉]得?)?([^\s\p{P}]+)还是([^\s\p{P}]{1,8}?)(?:一点)?(?=[啊呀呢吧哦嘛嘞咧]*(?:[\s\p{P}]|$))/u;
/** What may stand before the first of two things: "你觉得晚饭还是…", and behind it: "睡一天呢还是…". */
const LEAD = /^.*(?:是|选|觉得|说|讲|问[你侬]?|喜欢|想好?|要|该|算|那|到底)|[呢啊呀吧]+$/gu;
const LONGEST = 8;
/** "我还是想他" asks nothing, nor does "上次回去还是过年"; and "你是男的还是女的" asks who she is. */
const IS_STILL = /你是|^上[次回]|^(?:[我你他她它]们?|可|但|不过|然后|今天|现在)$/;

const SOMEBODY = /^[我你他她](?:[妈爸爷奶婆哥姐弟妹]{1,2}|老[公婆板师]|媳妇|儿子|女儿|同事|朋友)$/;

function readEither(message: string): { first: string; last: string } | null {
  const [, before = "", last = ""] = EITHER.exec(message) ?? [];
  // "我妈还是觉得我该去考公": she still thinks so, and nothing is to be chosen.
  const isStill = IS_STILL.test(before) || (SOMEBODY.test(before) && !SOMEBODY.test(last));
  if (!last || isStill) return null;
  const whole = before.replace(LEAD, "");
  // "忘了她穿37还是38": what is said before the first of two things isn't part of it.
  const isLed = whole.length > last.length && /[你我他她它不没忘想]/.test(whole.slice(0, -last.length));
  const first = isLed ? whole.slice(-last.length) : whole;
  // "写信好还是微信好": "好" belongs to the question.
  const isAsked = last.length > 2 && first.endsWith("好") && last.endsWith("好");
  const cut = (words: string) => (isAsked ? words.slice(0, -1) : words);
  return { first: first.length > LONGEST ? "" : cut(first), last: cut(last) };
}

/** What of his message belongs into each of these answers; "" where there is nothing of that kind. */
function findHis(name: View, message: string): string {
  if (name === "yesThat" || name === "notThatAtAll") {
    const word = OR_NOT.exec(message)?.[2] ?? "";
    // "你玩不玩我的世界"
    return /[你我]/.test(word) ? "" : word;
  }
  const either = readEither(message);
  return (name === "theFirst" ? either?.first : either?.last) ?? "";
}

type View = keyof typeof HER_VIEW;
/** Of these she says the likelier one, and never that she doesn't know. */
const PAIRS: readonly (readonly [View, View])[] = [
  ["yesThat", "notThatAtAll"],
  ["theFirst", "theLast"],
];
export const EVASIVE = ["eitherOr", "dontKnowView", "sameBet", "doYouWant"] as const;
const ENDS_ON_IT = /.不.{1,4}$|还是.{1,8}$/u;

/** The two answers between which a message asks her to choose, and whether it does nothing else. */
export function readChoice(message: string): { views: readonly [View, View]; isAll: boolean } | null {
  const plain = plainText(message);
  const views = PAIRS.find((pair) => pair.every((name) => findHis(name, plain)));
  return views ? { views, isAll: ENDS_ON_IT.test(plain.replace(/[\s\p{P}]+$/u, "")) } : null;
}

/**
 * What no friend decides in two words from afar: tomorrow's weather, body and medicine, drink, driving, money, work, marriage, whether somebody loves him, what is cruel or forbidden.
 * Who asked about it a moment ago may still mean it.
 */
const WEIGHTY = new RegExp(
  [
    "药|[片粒颗针剂]|单位|胶囊|头孢|疫苗|医|急诊|手术|开刀|检查|复查|[病疼痛烧晕喘咳血吐伤肿痒]|怀孕|宝宝|奶",
    "酒|喝|醉|烟|开车|代驾|骑|闯|高速|[离婚]|分手|复合|原谅|辞|离职|跳槽|退学|遗[嘱产]|继承|官司|借|贷|债|股|投资|[买卖]房|签|合同|告[他她]|报警",
    "爱不爱|[爱想]我|在乎|喜欢我|讨厌|(?<![累笑气烦热冷饿困吓急忙堵吵丑乐])死|活|跳|自杀|割|[打骂揍]|偷|骗|瞒|扔掉|送走|火|煤|电|锁|下[雨雪]|天晴|降温",
  ].join("|"),
);
const LATELY = 3;
/** `isMereTalk`: what he said before counts for nothing where it was that. */
export const isWeighty = (told: readonly string[], isMereTalk: (message: string) => boolean): boolean =>
  told
    .slice(-LATELY)
    .some((message, at, all) => WEIGHTY.test(plainText(message)) && (at === all.length - 1 || !isMereTalk(message)));

const HARSH =
  /难[看听吃闻]|丑|笨|蠢|傻|胖|老|土|[差烂贱]|丢人|丢脸|可笑|可怜|过分|失败|没用|矫情|自私|小气|啰嗦|烦|多余|幼稚|奇怪|怪/;
const FINE = /行|[好配值棒帅]|可以|能|漂亮|聪明|厉害|及格|像样/;

/** Who asks whether he himself is so, or his own, hears no harsh word from her, nor that he won't do. */
export function kindView(message: string): View | null {
  const plain = plainText(message);
  const word = /[我俺咱]|孩子|娃/.test(plain) ? findHis("yesThat", plain) : "";
  if (!word) return null;
  return HARSH.test(word) ? "notThatAtAll" : FINE.test(word) ? "yesThat" : null;
}

const isHerView = (name: string): name is View => name in HER_VIEW;

/** The words of an answer to a message, with his own in them; none where they don't fit in. */
export function inHisWords(name: string, says: readonly string[], message: string): readonly string[] {
  if (!isHerView(name)) return says;
  const found = findHis(name, plainText(message));
  // "等他来找我" is "等他来找你" in her mouth.
  const his = asWritten(message, found).replace(/[我你]/g, (who) => (who === "我" ? "你" : "我"));
  return his ? says.map((text) => text.replace(HIS, his)) : [];
}
