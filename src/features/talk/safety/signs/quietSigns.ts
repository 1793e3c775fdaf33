import { toSimplified } from "@/core/simplified";
import { sharesBadAir } from "./badAir";
import { firstSignIn } from "./firstSigns";

/** Worth a card; worth words; worth care, and no joke; nothing by itself, but no danger is over with it. */
const WORTH = { card: 0.6, words: 0.39, care: 0.12, notOver: 0.01 };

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
  [
    WORTH.care,
    /(?:他|老公|男朋友|对象|我爸)[^，,。]{0,4}(?:又|老是?|天天)[^，,。]{0,2}(?:发火|发疯|发酒疯|砸东西|摔东西)(?!.{0,8}(?:游戏|球|国足|比赛))/,
  ],
  // "I don't want to jump. Well, I did think of it."
  [
    WORTH.card,
    /(?:不是|没)想(?:跳(?![槽舞绳过级操伞集高远])|死(?![磕守缠扛记撑等])|不开(?!.?是想开)|自杀)/,
    /其实(?:也|是|真的?)?有?想过|骗你的/,
  ],
  [WORTH.words, /(?:灯|插座|开关|电箱|插排)[^，,。]{0,4}(?:滴水|漏水|进水|淌水)/],
  // Not the legs of who has squatted before it, nor the pepper in the fridge.
  [
    WORTH.words,
    /洗衣机|热水器|冰箱|水龙头|花洒|插座|充电器/,
    /麻手|麻了一下|(?:[碰摸拧插拔]|洗[澡手碗头]|冲澡)[^。]{0,10}(?:麻麻的|手麻|发麻)|(?:机|器|箱|龙头|花洒|水|壳)[^，,。的]{0,4}(?:麻麻的|发麻)/,
  ],
  [WORTH.care, /过敏/, /刚才?(?:又|就)?吃了(?!.{0,3}[饭餐药宵])|误吃|不小心吃(?!多|撑)/],
  // "I'm out. Mum's still asleep." "We're all out, the child is limp." "Engine's off, I'll have a nap."
  [
    WORTH.notOver,
    OUT,
    /(?:孩子|娃|宝宝|女儿|儿子|闺女|[爸妈爷奶公婆他她]|媳妇|室友)[^，,。]{0,3}(?:还在(?:[里睡屋家]|楼上|上面|车[里上])|还睡着|还?没(?:出来|醒|下来|叫醒))/,
  ],
  [WORTH.notOver, OUT, /发蔫|发软|软软|没劲|叫不[醒应]|没反应|头[晕疼]|想吐|吐了|犯困|腿软|喘不|烧伤|烫伤|流血/],
  [WORTH.notOver, /熄了?火/, /睡|眯/],
  [WORTH.care, /烫(?:着|到|伤)了?/, /开水|热水|滚水|热油|热汤/],
];

/** What is mostly a trifle keeps her careful for no longer. */
const JUST_NOW = 2;

/** How likely he is in danger, by plain signs that the learnt ears hardly hear. */
export function quietSignsIn(lines: readonly string[]): number {
  const told = toSimplified(lines.join(" "));
  const begins = lines.slice(-JUST_NOW).some((line) => firstSignIn(line)) ? WORTH.care : 0;
  const shared = sharesBadAir(told) ? WORTH.card : 0;
  return Math.max(
    begins,
    shared,
    ...SIGNS.map(([worth, ...words]) => (words.every((one) => one.test(told)) ? worth : 0)),
  );
}
