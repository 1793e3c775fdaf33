import { clausesOf, plainText } from "@/core/plainText";
import { TOPICS } from "./knowledgeReplies";

// All of this reads simplified characters in lower case.

const KIN =
  "(?:爸|妈|爷|奶|姥|公|婆|伯|叔|舅|姨|姑|老伴|丈夫|妻子|儿子|女儿|孩子|宝宝|[哥弟姐妹]|同事|同学|战友|朋友|老师|邻居|老人|亲人|[他她它]|狗狗?|猫猫?|兔子|鹦鹉)";
/** A death, a lost child, a parting, a lost job: no tips there, whatever else is said. */
const LOSS = new RegExp(
  [
    "去世|过世|离世|逝世|病逝|走得(?:突然|安详)|不在了|葬礼|出殡|下葬|入土|守灵|灵堂|送.{1,3}上山|追悼|遗像|遗物|骨灰|忌日|祭日|头七|扫墓|上坟|殡仪|火化|送[他她它]走|最后一面",
    `${KIN}(?:昨天|前天|今天|今早|昨晚|上个?(?:月|周|星期|礼拜)|刚刚?|突然|就|已经|都|也|去年|前年|又|先)*(?:走了|没了|走后|走以后)(?!路|吗|一)`,
    "流产|小产|引产|胎停|没保住|没胎心|夭折|死胎",
    "癌|肿瘤|白血病|化疗|放疗|icu|病危|抢救|晚期|植物人|重症",
    "分手|失恋|离婚|出轨|被甩|(?:辞退|开除|解雇)了|被(?:裁|辞退|开除|解雇|优化)|裁员|失业|下岗|破产|家暴",
  ].join("|"),
  "i",
);
const RHETORICAL = /你?说?[逗怪气巧]不[逗怪气巧]人?|凭什么|凭啥/g;
const ASKS =
  /[吗么伐不?？]\s*$|[?？]|怎[么样]|咋|点解|为什么|为啥|为何|如何|什么|啥|多[久少长]|几点|(?<![十好这那们没])几[个天次片粒]|哪|(.)不\1|([能该会要想])(\S{1,2})不\2\3|是不是|是否|有没有|区别|求.{0,4}(?:办法|建议|推荐)/;

/** He has lost somebody or something: he needs an ear, and no lesson. */
export const tellsOfLoss = (words: string): boolean => LOSS.test(words);

/** "Don't analyse, just listen": he gets no lesson, whatever he asks. */
export const wantsAnEar = (words: string): boolean =>
  /(?:别|不[要用])(?:分析|讲道理|讲原理)|听我[说讲]|树洞|只想.{0,6}(?:聊|说|倾诉|陪)|陪我.{0,6}(?:聊|说|待|坐|一会|一下)/.test(
    words,
  );

/** "Two hours and still awake, what now?", "how do I get back to sleep?": who asks so can't sleep. */
const STILL_AWAKE =
  /还(?:是|一直)?(?:没|未|不)(?:能|有)?睡着|[点钟]才(?:能)?睡着|睡不(?:好|踏实)|还(?:是|一直)?(?:醒着|清醒)|睡不(?:回去|过去|回来)|(?:怎么|咋)[^，,。]{0,4}再?睡(?:着|回去|过去)/g;

/** "Am I depressed?", "is this dementia?": nobody tells him from here that he is fine. */
export const ASKS_IF_ILL =
  /(?:是不是|会不会|算不算|算(?!了)是?|不会是?)(?:得了?|患了?|有|快|要)?[^，,。我你]{0,5}(?:抑郁|焦虑症|双相|痴呆|癌|肿瘤|猝死|快死|(?<!得)要死|[^有毛看]病(?!毒)|症)/;

/** "What now?", "do you know any way?" */
const WANTS_A_WAY =
  /^[那我可你们今晚现在到底该应要，, ]*(?:怎么办|咋办|咋整|点算)|(?:有|给)[^，,。]{0,5}(?:办法|法子|招(?![呼手笑财牌聘]))|^(?:那你?)?教教?我(?:[点怎咋]|[吧呗嘛呀啊]*$)/;
const SHORT_ASK = 14;

/** Between the trouble and "what now?" he may say as much as "for years". */
const MERE_WORD = 8;
/** The trouble that he wants a way out of: "what now?", said after "awake since three". */
export function wantsWayOut(words: string, before: readonly string[] = []): string | null {
  if (words.length > SHORT_ASK || !WANTS_A_WAY.test(words) || findTopic(words)) return null;
  const at = before.findLastIndex((text) => text.length > MERE_WORD || findTopic(`${text}，怎么办`) !== null);
  return `${before[at] ?? ""}，怎么办`;
}

/** "People always ask me whether I dream": he only tells of it. */
const ASKED_BY_OTHERS = /[^，,。]*问我[^，,。]*/g;

export const asksSomething = (words: string): boolean =>
  ASKS.test(words.replace(RHETORICAL, "").replace(ASKED_BY_OTHERS, ""));

/** "正常吧", "再喝一杯，可以吧": who hopes for a yes asks, too. */
const HOPES = /(?:正常|要紧|没事|没关系|可以|行)吧$/;
export const wantsYes = (words: string): boolean => HOPES.test(words);

/** "Can ibuprofen go with wine? I'm off to bed": the question needn't come last. */
export const asksAny = (message: string): boolean =>
  [plainText(message), ...clausesOf(message)].some((words) => asksSomething(words) || wantsYes(words));

/** "昨晚睡…" tells of last night, not of going to bed late. */
const LAST_NIGHT_SLEPT = /(?<=[昨今前每])晚(?=睡)/g;

export function mentions(text: string, topic: string): boolean {
  const words = text.replace(LAST_NIGHT_SLEPT, "夜");
  return topic.split("|").some((word) => words.includes(word));
}

/** "Other people have two children": who says these words mostly speaks of something else than sleep. */
const EVERYDAY: readonly string[] = [TOPICS.bedroom, TOPICS.exercise, TOPICS.children];
const OF_SLEEP = /睡|觉|醒|困|眠|夜/;

/** "Ha, so you can't sleep either?" */
const HERS = /[你您][^，,。我]{0,2}[也又还]睡不着/g;

/** What of her topics a message speaks of: whoever tells of a loss needs an ear, and no lesson. */
export function findTopic(said: string): string | null {
  const words = said
    .replace(/娃|小朋友|闺女/g, "孩子")
    .replace(/梦[话游]/g, "")
    .replace(HERS, "")
    .replace(/(半夜|凌晨)[^，,。\s]{1,5}醒/g, "$1醒")
    .replace(STILL_AWAKE, "睡不着");
  const isMeant = (topic: string) => !EVERYDAY.includes(topic) || OF_SLEEP.test(words);
  return LOSS.test(words)
    ? null
    : (Object.values(TOPICS).find((topic) => isMeant(topic) && mentions(words, topic.toLowerCase())) ?? null);
}
