import { runsOf } from "@/core/learnt";
import { plainText } from "@/core/plainText";

/** How much of the words on either side of a place is read with it. */
const AROUND = 9;
const LONGEST_PIECE = 3;
const LONGEST_CLAUSE = 9;

/** A text as the tables know it: as long as what was written, so that a place in it is the same place there. */
export const signsOf = (text: string): string =>
  Array.from(text, (character) => {
    const [sign = ","] = plainText(character).toLowerCase();
    return (/\d/.test(sign) ? "0" : /[\p{L}\p{N}]/u.test(sign) ? sign : ",").padEnd(character.length, ",");
  }).join("");

/** Of these one stands in nearly every wish to keep something, and in much else: "记着", "你替我想着点", "放你那儿". */
const KEEPING = /[记忘存写留惦录备心脑漏]|个数|[想看盯睇收揣装挂放搁][着到起牢住实好在你]/gu;
export const findKeeping = (signs: string): number[] => [...signs.matchAll(KEEPING)].map(({ index }) => index);

function clauseAt(signs: string, at: number) {
  const from = signs.lastIndexOf(",", at - 1) + 1;
  const end = signs.indexOf(",", at);
  const to = end < 0 ? signs.length : end;
  return { words: signs.slice(from, to), isFirst: from === 0, isLast: to === signs.length };
}

/** The runs of so many characters that begin from `first` to `last` places away, each with its distance. */
function runsBeside(padded: string, at: number, length: number, first: number, last: number): string[] {
  const distances = Array.from({ length: last - first + 1 }, (_, index) => first + index);
  return distances.map((distance) => distance + padded.slice(at + distance, at + distance + length));
}

const pad = (signs: string) => `${"^".repeat(AROUND)}${signs}${"$".repeat(AROUND)}`;

/** What stands around one such character: it tells whether somebody asks, whatever else he says. */
export function piecesAround(signs: string, place: number): string[] {
  const padded = pad(signs);
  const at = place + AROUND;
  const { words, isFirst, isLast } = clauseAt(signs, place);
  return [
    ...runsBeside(padded, at, 1, -6, 5),
    ...runsBeside(padded, at, 2, -6, 4),
    ...runsBeside(padded, at, 3, -6, 3),
    ...runsOf(padded.slice(at - AROUND, at + AROUND), LONGEST_PIECE),
    ...(words.length <= LONGEST_CLAUSE ? [`=${words}`] : []),
    `#${Math.min(20, words.length)}`,
    `#${isFirst ? "first" : "later"}`,
    `#${isLast ? "last" : "earlier"}`,
    `#of${Math.min(5, Math.floor(signs.length / 8))}`,
  ];
}

/** What stands around any character: it tells whether this one asks, or belongs to what is to be kept. */
export function piecesAt(signs: string, place: number): string[] {
  const padded = pad(signs);
  const at = place + AROUND;
  const { words, isFirst, isLast } = clauseAt(signs, place);
  const keeping = findKeeping(signs.slice(Math.max(0, place - AROUND), place + AROUND)).map(
    (found) => found - Math.min(place, AROUND),
  );
  const [nearest] = keeping.sort((a, b) => Math.abs(a) - Math.abs(b));
  return [
    ...runsBeside(padded, at, 1, -5, 5),
    ...runsBeside(padded, at, 2, -4, 3),
    ...runsBeside(padded, at, 3, -3, 1),
    ...(words.length < LONGEST_CLAUSE ? [`=${words}`] : []),
    `#${words.length < 7 ? "short" : "long"}`,
    ...(isFirst ? ["#first"] : []),
    ...(isLast ? ["#last"] : []),
    ...(nearest === undefined ? [] : [`#${nearest}`]),
  ];
}

const NUMBERS = /[0一二三四五六七八九十两半]+/gu;
/** What a whole message is about: a dream, the hours of a night, a call at an hour, or a matter to be remembered. */
export const piecesOf = (signs: string): string[] =>
  runsOf(signs.replace(/,+/g, ",").replace(NUMBERS, "0"), LONGEST_PIECE);
