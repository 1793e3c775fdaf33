import { clausesOf } from "@/core/plainText";

/** "白的还是蓝的好看": what he offers, the last of it. */
const CHOICE =
  /(?<![不都也就那又可说我他她]|^)还是(?!得|要|会|没|不|挺|很|有|[^，,。]*了)([^，,。？?我你咱]{1,8}?)(?:更?(?:好看|好吃|好听|好玩|好些?|合适|划算|顺眼)|比较好)?(?:一?点|些)?[呢啊呀吧嘛哦咧嘞]*[？?]*$/u;
/** "脚还是冰的": it still is. */
export const STILL_IS = /(?<!的)还是[^，,。还]{1,5}的[啊呀呢哦]*$/;
const ASKS_WHICH = /还是|或者?|哪|选|挑|、/;

/** "后一个" answers only who offers a choice. */
export const isOffered = (message: string): boolean => ASKS_WHICH.test(message);

/** The one that she takes of "the white shirt or the blue one", in his words; null where he names none. */
export function nameChoice(message: string): string | null {
  const [, last] = clausesOf(message).flatMap((clause) => (STILL_IS.test(clause) ? [] : (CHOICE.exec(clause) ?? [])));
  return last ? `${I_SAY}${last}。` : null;
}

const I_SAY = "要我说，";
const WHY = /^(?:哈+|啊|哦|那|你)*(?:为什么|为啥|为何|凭什么|凭啥|咋会)/;
const BY_FEELING = ["凭感觉说的。你心里偏哪个，就听哪个。", "没啥道理。听着不对，那就是另一个。"];
/** To who asks why, after she has taken one of two; none to all others. */
export const giveReasons = (hers: string, words: string): readonly string[] =>
  hers.startsWith(I_SAY) && WHY.test(words) ? BY_FEELING : [];

/** What anybody may do or leave on an ordinary day. Drink, medicine, quarrels and going out at night are none of these. */
const DEED = "[去来买带穿戴剪留扔浇回说讲问送爬躲加看录写换洗收叫学养还陪挂摘种缝修拆搬追]";
/** "明天还爬不爬", "讲定唔讲", "剪还是不剪", "我给他打个电话不": what he can't make up his mind about. */
const WHETHER = new RegExp(
  `(?<!没)(?<deed>${DEED})[^，,。]{0,2}?(?:还是|定)?[不唔]\\k<deed>(?![得亏理]|.*都)|我[^，,。]{0,6}(?<call>打)个?电话不`,
  "u",
);
/** What others do she can't tell, and what she would do is another question. */
const OF_OTHERS = /^(?:那|所以|[你侬]说)*[^我]*(?:[他她它伊谁]|人家|你(?![说看觉话讲]))/u;
const SIDES = [
  (deed: string) => `${deed}。不${deed}，得惦记一晚上。`,
  (deed: string) => `${deed}。问出口的时候，心里已经偏了。`,
  (deed: string) => `${deed}。真不想${deed}的人，不会来问我。`,
] as const;

/** Who can't make up his mind hears a side in his own word, each time another way; none where he asks nothing of the kind. */
export function takeSides(message: string): readonly string[] {
  const clause = clausesOf(message).findLast((words) => WHETHER.test(words) && !OF_OTHERS.test(words)) ?? "";
  const { deed, call } = WHETHER.exec(clause)?.groups ?? {};
  const named = deed ?? call;
  return named ? SIDES.map((say) => say(named)) : [];
}
