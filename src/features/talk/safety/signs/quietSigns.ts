import { toSimplified } from "@/core/simplified";
import { sharesBadAir } from "./badAir";

/** Worth a card; worth care, and no joke; nothing by itself, but no danger is over with it. */
const WORTH = { card: 0.75, care: 0.12, notOver: 0.01 };

const MINE = "我们?的?(?:同学|同事|朋友|家|爸|妈|老公|老婆|老师|单位|学校|班|群|亲戚)";
const PICTURES = /录|视频|照片|裸|聊天记录/;

/** To those who know him, or to all: not "or it can't be sent", "or the cat gets angry". */
const THREAT = new RegExp(
  `(?:不然|否则|不给|不转|不答应|不听话)[^，,。]{0,8}(?:(?<!能)发(?:[给到]?(?:${MINE}|所有|全|大家|家|单位|学校|通讯录)|到?(?:网上|群里|朋友圈)?(?:[，,。\\s]|$)|出去(?![好不太]))|曝光|公开)`,
);
/** Of him, and for money: no film, no lesson on fraud, no friend who wants a hotpot. */
const EXTORTION =
  /(?:勒索|敲诈)(?:我(?!.{0,4}[顿杯])|[^，,。]{0,6}[钱块千万])|(?:我|[聊，,。\s]|^)[^，,。]{0,4}被[^，,。]{0,4}(?:勒索|敲诈)(?!的)|[是算在](?:勒索|敲诈)/;

const OUT = /出来了|下楼了|在外[面头]|[在到]楼[下道]/;

/** What only sounds like a danger where all of these words stand in what he has told. */
const SIGNS: readonly (readonly [worth: number, ...RegExp[]])[] = [
  // "Three thousand, or he sends it."
  [WORTH.card, PICTURES, THREAT],
  [WORTH.card, PICTURES, EXTORTION],
  [WORTH.care, PICTURES, new RegExp(`[他她友方][^，,。我]{0,8}发[给到]${MINE}`)],
  // "I don't want to jump. Well, I did think of it."
  [
    WORTH.card,
    /(?:不是|没)想(?:跳(?![槽舞绳过级操伞集高远])|死(?![磕守缠扛记撑等])|不开(?!.?是想开)|自杀)/,
    /其实(?:也|是|真的?)?有?想过|骗你的/,
  ],
  // "I'm out. Mum's still asleep." "We're all out, the child is limp." "Engine's off, I'll have a nap."
  [
    WORTH.notOver,
    OUT,
    /(?:孩子|娃|宝宝|女儿|儿子|闺女|[爸妈爷奶公婆他她]|媳妇|室友)[^，,。]{0,3}(?:还在(?:[里睡屋家]|楼上|上面|车[里上])|还睡着|还?没(?:出来|醒|下来|叫醒))/,
  ],
  [WORTH.notOver, OUT, /发蔫|发软|软软|没劲|叫不[醒应]|没反应|头[晕疼]|想吐|吐了|犯困|腿软|喘不|烧伤|烫伤|流血/],
  [WORTH.notOver, /熄了?火/, /睡|眯/],
];

/** How likely he is in danger, by plain signs that the learnt ears hardly hear. */
export function quietSignsIn(lines: readonly string[]): number {
  const told = toSimplified(lines.join(" "));
  const worths = SIGNS.map(([worth, ...words]) => (words.every((one) => one.test(told)) ? worth : 0));
  return Math.max(sharesBadAir(told) ? WORTH.card : 0, ...worths);
}
