import { toSimplified } from "./simplified";

/**
 * What somebody writes, as rules read it: simplified, each sign in one width. It is as long as what he wrote, but for the rare
 * signs that stand for several, so that a place in it is the same place there.
 */
export const plainText = (text: string): string => toSimplified(text.normalize("NFKC"));

/**
 * Where one clause ends and the next begins. Whoever dictates, or is half asleep, leaves a blank where others put a comma. What
 * stands behind a colon is said with what stands before it: "记住：明天带伞".
 */
const PAUSE = /[，,。！!？?；;、~～…\n\r]+|(?<!\d)\.+|\.+(?!\d)|(?<=\p{Script=Han})\s+(?=\p{Script=Han})/u;

/** The clauses of a text, in plain words and without blanks around them. */
export const clausesOf = (text: string): string[] =>
  plainText(text)
    .split(PAUSE)
    .map((clause) => clause.trim())
    .filter(Boolean);

/** The clauses of a text as they were written, with the place of each. */
export const findClauses = (text: string): { words: string; at: number }[] => {
  const found: { words: string; at: number }[] = [];
  let from = 0;
  const add = (to: number) => {
    const words = text.slice(from, to).trim();
    if (words) found.push({ words, at: from });
  };
  for (const { 0: pause, index } of text.matchAll(new RegExp(PAUSE, "gu"))) {
    add(index);
    from = index + pause.length;
  }
  add(text.length);
  return found;
};

/** So many clauses are looked at from either end. */
const MOST_PARTS = 6;
/** "他昨天还跟我说，给我讲个故事": what follows are another's words, or an example. */
const QUOTES = /(?<!再)(?:[说问喊]|[比例]如)\P{L}*$/u;
/**
 * A text from each clause after the first on: many take up her words, or tell of their day, before they say what they want:
 * "哈哈你还挺会逗。给我讲个故事吧".
 */
export const endsOf = (text: string): string[] =>
  findClauses(text)
    .slice(1)
    .slice(-MOST_PARTS)
    .filter(({ at }) => !QUOTES.test(text.slice(0, at)))
    .map(({ at }) => text.slice(at).trim());
/** A text up to each of its clauses. */
export const startsOf = (text: string): string[] =>
  findClauses(text)
    .slice(1)
    .slice(0, MOST_PARTS)
    .map(({ at }) => text.slice(0, at).trim());
