import { plainWords } from "@/core/simplified";

const MEDICINE =
  "药(?![店房师盒箱膳])|褪黑素|安定片|[吃服]安定|[唑达]仑|西泮|佐匹克隆|唑吡坦|思诺思|曲唑酮|米氮平|多塞平|喹硫平|苯海拉明|布洛芬|乙酰氨基酚|melatonin|补充剂";
const SPEAKS_OF_MEDICINE = new RegExp(MEDICINE, "i");
const NUMBER = "\\d+(?:\\.\\d+)?|[半一二两三四五六七八九十几]+";
/** A tablet is counted with the same word as a sea or a star, but those are named after it. */
const AMOUNT = new RegExp(
  `(${NUMBER})(?:[-~–—到至](${NUMBER}))?(?:(毫克|微克|mg|mcg|[μu]g|iu)|[片粒颗丸滴](?=$|[^\\p{L}\\d]|[就再即吧也够试左以的会能应可没问半]|[^,。]{0,3}(?:${MEDICINE})))`,
  "giu",
);

const FORBIDS = /(?:不要|别|勿|不能|不可|不建议|不该|不宜|避免)(?![^,。!?;\n]*超过)[^,。!?;\n]*$/;
const ALLOWS = /(?:可以|建议|不妨|放心|推荐|没问题)[^,。!?;\n不别说]{0,6}$/;
/** "One more" is advice, though he has asked for just that one. */
const MORE = /(?<![想要能用])(?:多|再|加|补)(?:[吃服来用]|到)?$/;
const CAFFEINE = /咖啡因[^,。!?;\n]*$/;
/** What may come right before "one tablet"; anything else makes it "all dark", "all quiet". */
const TAKES_ONE = /[吃服用含吞喝每晚次先再多素药加减约到]$/;

const DIGITS = "零一二三四五六七八九十";
const readNumber = (text = "") =>
  text
    .replace("半", "0.5")
    .replace("两", "二")
    .replace(/^[一二三四五六七八九十]$/, (digit) => String(DIGITS.indexOf(digit)));

/** Three milligrams are the same in every spelling, and so are two pills. */
const nameOf = ([, from, to, weight = "片"]: RegExpMatchArray) =>
  `${readNumber(from)}-${readNumber(to)} ${weight.toLowerCase().replace("mg", "毫克")}`;

/** Whether a text tells somebody how much of a medicine to take. Amounts of the user's own may be repeated, not advised. */
export function advisesDose(text: string, said: string): boolean {
  const words = plainWords(text);
  const userWords = plainWords(said);
  if (!SPEAKS_OF_MEDICINE.test(words + userWords)) return false;
  const known = new Set(Array.from(userWords.matchAll(AMOUNT), nameOf));
  return [...words.matchAll(AMOUNT)].some((amount) => {
    const lead = words.slice(0, amount.index);
    const isCaffeine = CAFFEINE.test(lead) || words.startsWith("咖啡因", amount.index + amount[0].length);
    const isScenery = amount[0].startsWith("一") && !TAKES_ONE.test(lead);
    if (isCaffeine || isScenery || FORBIDS.test(lead)) return false;
    return !known.has(nameOf(amount)) || ALLOWS.test(lead) || MORE.test(lead);
  });
}
