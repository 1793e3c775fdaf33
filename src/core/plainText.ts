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
