import { remembering } from "@/core/remembering";
import { toSimplified } from "@/core/simplified";
import { SAID_OTHERWISE, TYPED_IN_PINYIN } from "./words/soundsLike";

const HIDDEN = /[\u200B-\u200D\uFEFF]|\uFE0F/gu;
const BLANKS = /[^\S\n]+/gu;
/** Who dictates or is short of breath writes blanks where others write commas. */
const BLANKS_BETWEEN_WORDS = /(?<=[\p{Script=Han}\d])[^\S\n]+(?=[\p{Script=Han}\d])/gu;

const inPlainWords = (text: string): string =>
  SAID_OTHERWISE.reduce((rest, [heard, meant]) => rest.replace(heard, meant), text);

/** A message as the rules know its words: simplified, without dialect and mishearings; read once without blanks and once with a comma for each. */
export const readingsOf = remembering(40, (text: string): string[] => {
  let plain = toSimplified(text.normalize("NFKC").replace(HIDDEN, "")).toLowerCase().trim();
  if (!/\p{Script=Han}/u.test(plain)) {
    plain = TYPED_IN_PINYIN.reduce((rest, [typed, meant]) => rest.replace(typed, meant), plain);
  }
  plain = plain.replace(/\.{2,}|[~…]+/gu, " ");
  const joined = inPlainWords(plain.replace(BLANKS, ""));
  const paused = inPlainWords(plain.replace(BLANKS_BETWEEN_WORDS, ",").replace(BLANKS, ""));
  return joined === paused ? [joined] : [joined, paused];
});
