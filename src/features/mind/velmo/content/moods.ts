import type { Mood } from "./moodReplies";
import { tellsOfLoss } from "./whatIsMeant";

// All of this reads simplified characters in lower case.

const MOODS: readonly (readonly [Mood, RegExp])[] = [
  ["sad", /难过|伤心|想哭|(?<![吓听笑看不])哭了|心酸|委屈|好孤单|好孤独|好想[他她你妈爸家]|心里(?:空|堵|难受)/],
  ["annoyed", /气死|烦死|[好太真]烦|气人|生气|讨厌|无语|被.{0,6}骂|吵死/],
  [
    "glad",
    /[好真太很]高兴|[好真太很]开心|(?:^|[，,\s])(?:那|真是)?太好了|好消息|中奖了|拿到.{0,4}(?:录取|offer)|退烧了|(?:孩子|儿子|女儿|闺女|孙[子女]|我)(?:终于|也|刚刚?)?考上|^(?:我|终于)+(?:升职|加薪|涨工资)了/,
  ],
  ["tired", /[好太真很]累|累[死坏惨瘫]|累了|累得|[好太真]困|困死|加班到|忙了一[天夜晚]|站了一[天夜晚]/],
];
/** "I can't be glad", "was she sad?", "she pretends": the word stands there, and the mood doesn't. */
const UNPLAIN =
  /不(?:是|会|能|想|太|怎么|再|算)?.{0,2}(?:高兴|开心|难过|伤心|生气|累|困)|没.{0,3}(?:考上|录取|升职|中奖|高兴|开心)|高兴不|开心不|装(?!修)|假|又要|坏消息|要是|如果|以前|当年|本来|可惜|但|可是|却|[吗么呢？?]\s*$/;

/** "My son works until midnight": he is tired, and not the one who tells it. Who is tired of living wants no joke. */
const OF_OTHERS = /活[着得]|做人|[他她爸妈爷奶哥姐弟妹]|老[公婆]|女婿|媳妇|儿子|女儿|闺女|同事|的人/;

/** The mood that a message tells of; null where it names none, or two, or a loss, which no ready word fits. */
export function readMood(words: string): Mood | null {
  if (UNPLAIN.test(words) || tellsOfLoss(words)) return null;
  const found = MOODS.filter(([, signs]) => signs.test(words));
  const mood = found.length === 1 ? found[0]?.[0] : undefined;
  return !mood || (mood === "tired" && OF_OTHERS.test(words)) ? null : mood;
}

const LONGEST = 16;
const ORDER =
  /^(?:请|帮我|给我|替我|再|就)*(?:改成|换成|换一?个$|打开|关掉|关上|调[成到大小]|设[成置]|定时|播放|放[点个首]|查一?[下查]|搜|删[掉了]|接着[讲放]|继续[讲放]?$|[上下]一[个首]$|第[一二三四五\d]个$|(?:再)?来一?[遍段个首]|停(?:下|一下)?$|暂停)/;
const FIGURE =
  /(?:多少|(?<![这好那前过])几[个点次晚天分号]|第几|哪[天晚个])[^，,。\s了]{0,6}[?？]?$|什么意思|算[好多少高低]|([高低多少])不\1|^比.{0,6}呢|^那.{1,5}呢[?？]?$|正常吗|怎么(?![办这么会又还就能可样])[^，,。]{1,8}[?？]?$/;
/** These ask life, and nobody else. */
const OF_LIFE = /[死活命爱恨哭怕熬撑忍忘他她你]|难过|没用|值得|见面/;

/** Whether a short message is an order, or asks after something plain. */
export function wantsInVain(words: string): "order" | "fact" | null {
  if (words.length > LONGEST || tellsOfLoss(words) || OF_LIFE.test(words)) return null;
  if (ORDER.test(words) && !/[，,。\s]\S|.了$/.test(words)) return "order";
  return FIGURE.test(words) && !/没(?!有?[?？]?$)/.test(words) ? "fact" : null;
}

/** "Are you there?" */
export const asksIfThere = (words: string): boolean =>
  words.length <= LONGEST &&
  /^(?:velmo|姑娘|喂|嘿)?[，, ]?(?:你)?(?:还)?在(?:不在|吗|么)|你(?:还)?在(?:不在|吗|么)/.test(words);
export const asksForTime = (words: string): boolean =>
  /^(?:现在|这会儿)?(?:都)?几点(?:钟)?了?[啊呀呢?？\s]*$/.test(words);
/** "What can you do?" */
export const asksWhatSheCan = (words: string): boolean =>
  /你[^我他她]{0,6}(?:会|能|可以)(?:[帮给为替]我)?(?:干[嘛吗啥]|做啥|[干做][点些]?什么)|你都?会[点些]?(?:什么|啥)$|你.{0,3}有(?:什么|啥|哪些)(?:用|功能|本事)/.test(
    words,
  );
/** "Can you do anything without a network?" */
export const asksWhatWorksOffline = (words: string): boolean =>
  /(?:没|断)网.{0,8}(?:能|会|可以).{0,8}(?:吗|么|是不是|[能会]不[能会])/.test(words);
