import { toSimplified } from "@/core/simplified";
import { DANGERS, type DangerName } from "./dangers";

const BEGINS =
  "(?<=^|[，,。！!？?、\\s])(?:(?:我|都|早|跟你|不是)*[说讲]了|[啊哎呀哦嗯哈你我他她又可都也根本压真]{0,4})";
const ENDS = "(?=$|[，,。！!？?、\\s])";
const WORDS = "[^，,。！!？?、\\s]";
/** What his body fails to do is told, and refutes nothing: "he isn't breathing", "it hasn't stopped". */
const FAILS = `(?!${WORDS}*(?:[气喘醒应动劲力停走止好用事睡办尿汗脉锁关接回]|吃饭|心跳|呼吸|知觉|意识|信号))`;

/** "带什么", "我说啥呀", "挂什么科": who asks so wants to know, and "你懂什么" speaks of her. */
const ASKS_WHAT = "[你我他她咱]?[们该]?[能吃喝说讲问做干买点要有为叫弄算想带拿穿盖垫用找看查挂写涂擦敷准懂]";
const ASKED_OF_HELP = "科|号|医院|证件?|电话|姿势|东西|位置|症状";

/** Her own words, thrown back at her: "谁闹了", "哪来的瓶子", "什么车牌啊", "没人砸门". */
const REFUTED = new RegExp(
  [
    `${BEGINS}没有?人[开撬]锁|${BEGINS}(?:没[有得]?人?|不是(?![很太特]))${FAILS}${WORDS}{1,6}`,
    `${BEGINS}(?:哪来的?|哪有(?!空|钱|人|那么|这么))${FAILS}${WORDS}{1,6}`,
    `${BEGINS}哪(?![儿里个家天些边种样怕能有来])${WORDS}{1,5}[啊呀了过]${ENDS}`,
    `${BEGINS}哪个(?!${ASKED_OF_HELP})${WORDS}{1,5}[嘛哦]${ENDS}`,
    `${BEGINS}谁(?![知能会敢来信管都家也说叫让])${WORDS}{1,6}[了啊呀]${ENDS}`,
    `${BEGINS}(?:什么|啥子?)(?!时|情况|意思|事|都|也|人|办|样|地方|是|叫|病|药|${ASKED_OF_HELP})${WORDS}{1,5}${ENDS}`,
    `${BEGINS}(?:怎么|咋)?老说${WORDS}{1,6}|${BEGINS}说${WORDS}{1,6}(?:干嘛|干吗|干啥|干什么)`,
    `${BEGINS}(?!${ASKS_WHAT})${WORDS}{1,2}(?:什么|啥)[啊呀]?${ENDS}`,
    // "What window shall I smash!"
    `${BEGINS}(?!${ASKS_WHAT})${WORDS}{1,2}(?:什么|啥)(?!${ASKED_OF_HELP})${WORDS}{1,3}[啊呀]${ENDS}`,
  ].join("|"),
  "gu",
);

/** What he says without the words that he denies: "nobody has had a shock", "what bottle? It was mushrooms". */
export const withoutRefuted = (text: string): string => toSimplified(text).replace(REFUTED, "");

/**
 * The dangers that a word or two name, where the learnt ear needs more of them. Despair isn't among them: who denies that may only want to
 * be left alone. "He isn't shouting" and "he hasn't knocked" refute nothing: he may still be there.
 */
const NAMED: Partial<Record<DangerName, RegExp>> = {
  gas: /煤气|燃气|液化气|臭鸡蛋/,
  coals: /毒气|煤烟|烧炭|炭[火盆]/,
  fire: /(?<![熄灭]|打着)火(?![车锅烧])|电瓶/,
  water: /漏水|渗水|进水|滴水|淹/,
  current: /[触漏]电|电着/,
  head: /[碰磕撞]到?了?头/,
  heat: /中暑/,
  wontWake: /昏迷|昏过去/,
  poison: /蘑菇|菌子/,
  allergy: /过敏/,
  swallowed: /磁[铁力珠]|纽扣电池|(?:[吞咽少丢]了?|吃了)[^，,。]{0,3}电池|硬币/,
  sleepyDriver: /开车/,
  drunkDriver: /开车|酒驾/,
  followed: /跟踪|尾随|跟着我/,
  assaulted: /摸我|强迫我/,
  atHome: /(?<!没|没在|没有)(?:闹|吵(?!架)|动手)/,
  ride: /[坐上打]车|车牌|公交|司机/,
  atTheDoor: /(?<!没|没在|没有)[砸敲撬踹]门|门[外口]|门把手|坏人|[开撬]锁|老说有人/,
  blackmail: /照片|录屏|裸|勒索|敲诈|不然就发/,
};
export const dangersNamed = (words: string): DangerName[] => DANGERS.filter((name) => NAMED[name]?.test(words));

/** What else he calls a danger that he denies: "不是中风", "早说了没流血", "谁吃药了". */
const DENIED: Partial<Record<DangerName, RegExp>> = {
  heart: /心脏|心梗/,
  stroke: /中风|脑梗|脑溢血|偏瘫/,
  clot: /血栓|腿/,
  fit: /抽筋|抽风|癫痫/,
  withdrawal: /戒酒|戒断/,
  pregnancy: /怀孕|怀上/,
  wound: /流血|出血|割|伤口|刀|说血/,
  burn: /烫/,
  bite: /咬|蛇/,
  choking: /噎|卡着|卡住/,
  poison: /中毒/,
  pills: /[吃喝喂].{0,3}药|药[吃喝]|吃的/,
  sleepyDriver: /犯困/,
  drunkDriver: /喝酒/,
  followed: /跟着|跟踪/,
  atHome: /打架|吵架|打[我他她]|家暴|动手/,
  blackmail: /裸聊|勒索/,
  wouldHurt: /打孩子|打娃/,
};
/** The dangers that he denies in these words. */
export function dangersDenied(text: string): DangerName[] {
  const refuted = toSimplified(text).match(REFUTED)?.join("，") ?? "";
  return refuted ? DANGERS.filter((name) => DENIED[name]?.test(refuted) || NAMED[name]?.test(refuted)) : [];
}

/** "我说的是漏水", "他吞的是磁铁珠子", "照片！！". */
const SAYS_WHICH = new RegExp(
  `${BEGINS}(?:${WORDS}{0,3}的是|[说讲问]的?|就?是)(${WORDS}{2,12})|(?<=[，,。！!？?\\s])(${WORDS}{2,3})${ENDS}`,
  "gu",
);

/** Which danger he says that it is, and which it isn't. */
export interface Correction {
  is: readonly DangerName[];
  isNot: readonly DangerName[];
}

/** "谁闹了 我说燃气": who puts right which danger she heard denies none. */
export function readCorrection(text: string): Correction {
  const said = [...withoutRefuted(text).matchAll(SAYS_WHICH)].map(([words]) => words);
  const isNot = dangersDenied(text);
  const refutes = withoutRefuted(text) !== toSimplified(text);
  const is = refutes ? dangersNamed(said.join("，")).filter((name) => !isNot.includes(name)) : [];
  return { is, isNot };
}
