import { cutText } from "./cutText";

/** An iPhone's, between the syllables of what may still become characters; it stays when the field is left too early. */
const NARROW_SPACES = /\u2006/g;
/** May still become characters, which take less room: letters, and the round figures of a keyboard with nine keys. */
const PINYIN = /[a-zü'’\u278b-\u2792]+$/i;

export interface FittedText {
  /** What stands in the field. */
  shown: string;
  /** What counts of it. */
  counted: string;
}

/** Where `typed` differs from what stood there. */
function findNew(before: string, typed: string): [start: number, end: number] {
  let end = typed.length;
  let old = before.length;
  while (end > 0 && old > 0 && typed[end - 1] === before[old - 1]) {
    end -= 1;
    old -= 1;
  }
  // Two emojis may end alike.
  if (/^[\uDC00-\uDFFF]/.test(typed.slice(end))) end += 1;
  let start = 0;
  while (start < Math.min(end, old) && typed[start] === before[start]) start += 1;
  return [start, end];
}

/**
 * Keeps a field to its length, and cuts pinyin only once it has become characters. What finds no room is taken from what
 * was just written, wherever that is: nothing that stood there before is lost.
 */
export function fitTyped(before: string, typed: string, length: number): FittedText {
  const text = typed.replace(NARROW_SPACES, "");
  const excess = text.length - length;
  if (excess <= 0) return { shown: typed, counted: text };
  const [start, end] = findNew(before, text);
  const written = text.slice(0, end);
  const counted = cutText(written, Math.max(start, end - excess)) + text.slice(end);
  const pinyin = PINYIN.exec(written)?.[0] ?? "";
  return { shown: pinyin.length > excess ? typed : counted, counted };
}
