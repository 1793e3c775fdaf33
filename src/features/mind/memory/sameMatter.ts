import { plainText } from "@/core/plainText";

/** The characters that stand in most of what people say to Velmo, the commonest first: they tell little of a matter. */
const COMMON =
  "我了的个一不你睡梦那点天上是有没来记到下说得着晚好给里这昨子就在想要头还听老都看今事去么人讲儿手十多几过小做声能起叫吧放跟把前时开醒报打音心别告会吗夜啥帮哪大钟什三以见半话电早他眠觉后回啊掉环分故忘出" +
  "量关连又俺呀家问再明两买床日可少机二刚年也嘛换五住完六样才次四呼生用自枕只月太雨吃些数停妈写怎现啦班哈戒指周车眼e同请发女己让呢八从带对任真血她务快跳吸种测先成存最七找水气算乐行们o条进比响接意友公戴" +
  "耳学a咋解困边海喊走长替它被松全婆动rm中闹孩躺歌加阿直候提深考楼间为白道l氧面喝侬本九够午哦差录翻静新留清吵率唔每死像很高ns整外单i底身火字百当名奶怕结西t脑灯轻重烦遍收口知工脚之拿光思室黑钱入牙";
const telling = new Map(Array.from(COMMON, (character, place) => [character, place / COMMON.length]));

/** From 0, for what stands in every other message, to 1. */
const tells = (character: string): number => telling.get(character) ?? 1;

/** Chinese has no gaps between words: each character is a sign, and so is a word or figure in other letters. */
const SIGN = /[a-z]+|\d+|[\p{L}\p{N}]/gu;
/** How much two neighbours that stand side by side in both texts count beside the same two standing apart. */
const SIDE_BY_SIDE = 0.3;

/** What a text can be known by: its signs, and its pairs of neighbours, each with what it tells. */
function signsOf(text: string): Map<string, number> {
  const signs = new Map<string, number>();
  let before = { sign: "", to: -1 };
  for (const { 0: sign, index } of plainText(text).toLowerCase().matchAll(SIGN)) {
    signs.set(sign, tells(sign) ** 2);
    if (before.to === index) signs.set(before.sign + sign, SIDE_BY_SIDE * (tells(before.sign) + tells(sign)) ** 2);
    before = { sign, to: index + sign.length };
  }
  return signs;
}

/** Memories and dreams never change, so each is taken apart once. */
const takenApart = new WeakMap<object, Map<string, number>>();
function signsOfItem(item: { text: string }): Map<string, number> {
  const signs = takenApart.get(item) ?? signsOf(item.text);
  takenApart.set(item, signs);
  return signs;
}

/** The likeness of texts that share one character which tells something. */
export const A_SIGN = 0.3;
/** The likeness of texts that share a word. */
export const A_WORD = 1.5;
/** In a long text more is found by chance. */
const LENGTH_OF_SHORT = 20;

/** Those of the texts that have something in common with what somebody asks about, the likeliest first, with their likeness. */
export function findNearest<T extends { text: string }>(question: string, texts: readonly T[], least = A_SIGN) {
  const wanted = signsOf(question);
  return texts
    .map((item) => {
      let likeness = 0;
      const signs = signsOfItem(item);
      for (const [sign, weight] of wanted) if (signs.has(sign)) likeness += weight;
      return { item, likeness, place: likeness / Math.sqrt(LENGTH_OF_SHORT + item.text.length) };
    })
    .filter(({ likeness }) => likeness >= least)
    .sort((a, b) => b.place - a.place);
}

/** The same, without those that are much less likely than the first. */
export function aboutTheSame<T extends { text: string }>(question: string, texts: readonly T[], least = A_SIGN): T[] {
  const found = findNearest(question, texts, least);
  const [best] = found;
  return best ? found.filter(({ place }) => place >= best.place / 2).map(({ item }) => item) : [];
}
