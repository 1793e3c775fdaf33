import { cutText } from "./cutText";

/** What a short field shows, and what was typed into it beyond its end: a field may be short, who listens for danger may not. */
export interface ShortText {
  shown: string;
  beyond: string;
}

/** Pinyin that may still become characters. An iPhone parts its syllables by a narrow space of its own. */
const PINYIN = /[a-zü'’ \u2006]+$/i;
const settled = (text: string) => text.replace(PINYIN, "");

/** What stays in the field: pinyin takes more room than its characters will, and is cut only once it has become them. */
export function fittingText(typed: string, length: number): string {
  const done = settled(typed);
  return done.length <= length ? typed : cutText(done, length) + typed.slice(done.length);
}

/** The field after the user has typed on. `typed` is what stands in it now, `before` what stood there. */
export function typeShort(before: ShortText, typed: string, length: number): ShortText {
  const shown = fittingText(typed, length);
  const cut = settled(typed).slice(settled(shown).length);
  const goesOn = before.beyond !== "" && shown !== "" && typed.startsWith(settled(before.shown));
  return { shown, beyond: (goesOn ? before.beyond : "") + cut };
}
