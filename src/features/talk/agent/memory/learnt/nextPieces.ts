import { toSimplified } from "@/core/simplified";
import { PLACES } from "@/features/mind/memory/places";
import { findNearest } from "@/features/mind/memory/sameMatter";
import { piecesOf, signsOf } from "./keepingPieces";

const NUMBERS = "[\\d一二三四五六七八九十两半]+";
const LIES = "[在放搁塞藏]";
/** "My sister comes on Saturday" is no news of his own appointment. */
const SOMEBODY =
  "[他她爸妈爹娘爷奶公婆姥姨姑舅叔伯哥姐弟妹娃孩孙]|儿子|闺女|女儿|[男女朋室]友|同[事学]|老[板师]|大夫|医生";
/** What may take the place of its like in a note, any number, what says where something lies, and who is spoken of. */
const LIKES = [...PLACES, ...[NUMBERS, LIES, SOMEBODY].map((said) => ({ said, kept: said }))].map(({ said, kept }) => ({
  said: new RegExp(said, "g"),
  kept: new RegExp(kept, "g"),
}));
const PAUSE = /[^\p{L}\p{N}.:]+/u;

/** How many of the steps a value has reached: tables know words, and no amounts. */
const stepOf = (value: number, steps: readonly number[]): number => steps.filter((step) => value >= step).length;
const SHARES = [0.2, 0.4, 0.6, 0.8, 1];
const shareOf = (words: string, text: string): number =>
  Array.from(words).filter((character) => text.includes(character)).length / words.length;

const LONGEST_SWAPPED = 8;
const SWAPPED = [0.3, 0.45, 0.6, 0.75];
/** How much of a clause stands in the note at its own places, though not all: "the east gate", where the west one was noted. */
function likenessOf(clause: string, note: string): number {
  if (clause.length < 2 || clause.length > LONGEST_SWAPPED) return 0;
  const starts = Array.from({ length: Math.max(0, note.length - clause.length + 1) }, (_, start) => start);
  const shares = starts.map(
    (start) => Array.from(clause).filter((character, at) => note[start + at] === character).length / clause.length,
  );
  return Math.max(0, ...shares.filter((share) => share < 1));
}

const find = (text: string, pattern: RegExp): readonly string[] => text.match(pattern) ?? [];

/** How the words fit a note: a number where a number stands, another day than the day there, what both have in common. */
function fitOf(note: string, next: string): string[] {
  const likes = LIKES.map(({ said, kept }) => ({ said: find(next, said), kept: find(note, kept) }));
  const fits = likes.map(({ said, kept }) => {
    if (!said.length) return "";
    return kept.length ? (said.every((words) => kept.includes(words)) ? "same" : "other") : "new";
  });
  const others = fits.slice(0, PLACES.length).filter((fit) => fit === "other").length;
  const characters = [...new Set(next.replace(new RegExp(NUMBERS, "g"), "0").replace(/[^\p{L}0]/gu, ""))];
  const clauses = next.split(PAUSE).filter(Boolean);
  const [first = ""] = clauses;
  const long = stepOf(next.length, [3, 5, 7, 9, 12, 15, 20]);
  // "The doctor has changed my pills" says nothing of a cake to be bought.
  const isApart = others === 0 && !characters.some((character) => note.includes(character));
  const shares = clauses.map((clause) => shareOf(clause, note));
  return [
    ...fits.flatMap((fit, place) => (fit ? [`#${place}${fit}`] : [])),
    `#others${Math.min(2, others)}`,
    `#long${long}`,
    ...(isApart ? [`#apart${long}`] : []),
    `#near${stepOf(findNearest(next, [{ text: note }], 0)[0]?.likeness ?? 0, [0.05, 0.3, 1, 2, 4])}`,
    `#first${stepOf(first.length, [2, 3, 4, 6, 8])}`,
    `#shared${stepOf(Math.max(0, ...shares), SHARES)}`,
    `#firstShared${stepOf(shares[0] ?? 0, SHARES)}`,
    `#swapped${stepOf(Math.max(0, ...clauses.map((clause) => likenessOf(clause, note))), SWAPPED)}`,
    `=${first}`,
    ...(first && note.includes(first.slice(0, 1)) ? ["#begins"] : []),
    ...(first.length > 1 && note.includes(first.slice(0, 2)) ? ["#beginsWell"] : []),
    ...(first && note.includes(first.slice(-1)) ? ["#ends"] : []),
    // "Chew it" is said of pills, "press the hash key" of a number.
    ...likes.flatMap(({ kept }, place) => (kept.length ? characters.map((character) => `${place}:${character}`) : [])),
  ];
}

/** What is said next to a note, by itself and beside what was noted. */
export const piecesNextTo = (note: string, next: string): string[] => [
  ...piecesOf(signsOf(next)),
  ...fitOf(toSimplified(note), toSimplified(next)),
];
