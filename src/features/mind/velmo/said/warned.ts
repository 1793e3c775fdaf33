import { clausesOf } from "@/core/plainText";

/** "别倒。84碰上羊毛，会把它咬烂。", "扔了，黏了就是坏了。" */
const WARNS = /^(?:先?别(?![人的急猜答说问夸])|不能|不行|扔[。，掉吧了]|倒掉|停。)/;
/** "那我倒进去了啊": he does it all the same. */
const GOES_AHEAD =
  /^(?:那|行吧|反正|就是|不管)?(?:我|俺)?(?:就|还是|先|都|去)*(?![^，,。]*[不没别扔听算换])\S{1,8}(?:了|呗|去)[啊哈哦喽咯]?$/;

const TELLS_NOTHING = /[那行吧反正就是不管我俺还先都去了呗啊哈哦喽咯能进一睡好]/g;

/** She doesn't nod to what she has just warned of. */
export const STANDS_BY_IT = ["还是别。", "我还是那句，别。", "别。这回听我的。"] as const;
/** `before`: what he had asked about. */
export function defiesWarning(words: string, hers: string, before: string): boolean {
  const last = clausesOf(words).at(-1) ?? "";
  const isOfThat = [...last.replace(TELLS_NOTHING, "")].some((letter) => `${hers}${before}`.includes(letter));
  return isOfThat && WARNS.test(hers) && GOES_AHEAD.test(last);
}
