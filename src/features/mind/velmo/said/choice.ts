import { clausesOf } from "@/core/plainText";

/** "白的还是蓝的好看": what he offers, the last of it. */
const CHOICE =
  /(?<![不都也就那又可])还是(?!得|要|会|没|不|挺|很|有|[^，,。]*了)([^，,。？?我你咱]{1,8}?)(?:更?(?:好看|好吃|好听|好玩|好些?|合适|划算|顺眼)|比较好)?(?:一?点|些)?[呢啊呀吧嘛哦咧嘞]*[？?]*$/u;
/** "脚还是冰的": it still is. */
export const STILL_IS = /(?<!的)还是[^，,。还]{1,5}的[啊呀呢哦]*$/;
const ASKS_WHICH = /还是|或者?|哪|选|挑|、/;

/** "后一个" answers only who offers a choice. */
export const isOffered = (message: string): boolean => ASKS_WHICH.test(message);

/** The one that she takes of "the white shirt or the blue one", in his words; null where he names none. */
export function nameChoice(message: string): string | null {
  const [, last] = clausesOf(message).flatMap((clause) => (STILL_IS.test(clause) ? [] : (CHOICE.exec(clause) ?? [])));
  return last ? `要我说，${last}。` : null;
}
