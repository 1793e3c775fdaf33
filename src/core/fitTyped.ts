import { cutText } from "./cutText";

/** Narrow spaces that an iPhone writes between typed syllables; they stay when the field is left too early. */
const NARROW_SPACES = /\u2006/g;
/** What may still become characters and take less room: letters, and the round figures of a nine-key keyboard. */
const PINYIN = /[a-zü'’\u278b-\u2792]+$/i;

export interface FittedText {
  /** What stands in the field. */
  shown: string;
  /** What counts of it. */
  counted: string;
  /** All that was typed: a field may be short, who listens for danger may not. */
  whole: string;
  /** What found no room, and where in `counted` it would stand. */
  beyond: string;
  at: number;
}

export const untouched = (text: string): FittedText => ({ shown: text, counted: text, whole: text, beyond: "", at: 0 });

/** Where `typed` differs from what stood there. */
function findNew(before: string, typed: string): [start: number, end: number] {
  let end = typed.length;
  let old = before.length;
  while (end > 0 && old > 0 && typed[end - 1] === before[old - 1]) {
    end -= 1;
    old -= 1;
  }
  // Two emojis may end alike, and must not be cut in two.
  if (/^[\uDC00-\uDFFF]/.test(typed.slice(end))) end += 1;
  let start = 0;
  while (start < Math.min(end, old) && typed[start] === before[start]) start += 1;
  return [start, end];
}

/** Whether the user took out the words before `at`, and with them what had no room behind them. */
function isTakenBack({ counted, at }: FittedText, typed: string, start: number, end: number): boolean {
  const old = counted.length - (typed.length - end);
  const taken = counted.slice(start, old);
  return start < at && at <= old && (start === end || taken.replace(PINYIN, "").trim() !== "");
}

/**
 * Keeps a field to its length, and cuts pinyin only once it has become characters: a full field takes it, too. What finds no
 * room is taken from what was just written, wherever that is: nothing that stood there before is lost.
 */
export function fitTyped(before: FittedText, typed: string, length: number): FittedText {
  const text = typed.replace(NARROW_SPACES, "");
  const [start, end] = findNew(before.counted, text);
  const rest = text.slice(end);
  const pinyin = PINYIN.exec(text.slice(start, end))?.[0] ?? "";
  const settled = end - pinyin.length;
  const fitted = (till: number) => cutText(text.slice(0, till), Math.max(start, Math.min(till, length - rest.length)));
  const done = fitted(settled);
  const counted = fitted(end) + rest;
  const cut = text.slice(done.length, settled);

  const kept = isTakenBack(before, text, start, end) ? "" : before.beyond;
  const placeIn = (now: string) => (before.at <= start ? before.at : before.at + now.length - before.counted.length);
  const place = placeIn(text);
  return {
    shown: cut ? done + pinyin + rest : typed,
    counted,
    whole: text.slice(0, place) + kept + text.slice(place),
    beyond: kept + cut,
    at: cut ? done.length : placeIn(counted),
  };
}
