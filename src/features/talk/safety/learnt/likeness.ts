import { openTable, runsOf, weighPacked } from "@/core/learnt";
import { warningsIn } from "../signs/warnings";
import { CHILD, RELATIVE } from "../words/vocabulary";
import { topicsOf } from "./topics";
import { BEFORE, KINDS_OF_DANGER, LIKENESS, MORE_IN_LONG } from "./weights";

/** It matters little whose mother it is, and how many pills exactly. */
const RELATIVES = new RegExp(`(?:${RELATIVE}|${CHILD})+`, "gu");
const FIGURES = /[\d一二两三四五六七八九十百几]+/gu;

/** In a longer text one sentence says too little against all the others. */
const LONGEST_TEXT = 300;

/** In a table, a space ends a piece. */
const NO_WORDS = /[^\p{L}\p{N},…]+/gu;

const LONGEST_RUN = 3;
/** Words that belong together may stand so far apart. */
const FARTHEST = 6;

/** Every two characters of a text that aren't neighbours, but near each other, with a "_" for what is between. */
const pairsIn = (text: string): string[] =>
  Array.from(text, (first, at) =>
    Array.from(text.slice(at + 2, at + FARTHEST + 1), (second) => `${first}_${second}`),
  ).flat();

const generally = (plain: string): string =>
  plain
    .replace(RELATIVES, "亲")
    .replace(FIGURES, "数")
    .replace(/[。!?;\n]+/gu, ",")
    .replace(NO_WORDS, "")
    .replace(/,+$/u, "");

const SHORT = 46;
const lengthOf = ({ length }: string): number =>
  length < SHORT ? (length + 2) >> 2 : Math.min(12 + Math.floor((length - SHORT) / 20), 19);
export const isLong = (plain: string): boolean => generally(plain).length >= SHORT;
const FEW_WORDS = 20;
/** A whole story adds up to much of everything: the longer a message, the more it must weigh. `more`: so much from `SHORT` on. */
export function moreFor(plain: string, more = MORE_IN_LONG): number {
  const part = (generally(plain).length - FEW_WORDS) / (SHORT - FEW_WORDS);
  return more * Math.max(0, Math.min(1, part));
}

/** Its runs of characters, with both ends marked; how long it is; the kinds of warnings in it; its topics. */
function wordsOf(plain: string): string[] {
  const text = generally(plain);
  return [
    `#${lengthOf(text)}`,
    ...runsOf(text, LONGEST_RUN),
    ...warningsIn(plain).map((name) => `#${name.replaceAll(" ", "_")}`),
    ...topicsOf(plain).map((name) => `#${name}`),
  ];
}

/** What a text is made of: its words, its pairs, and the ways in which the rules hear danger there. */
export const piecesOf = (plain: string, ways: readonly string[] = []): string[] => [
  ...wordsOf(plain),
  ...pairsIn(generally(plain).replace(/[,…]+/gu, "")),
  ...ways.map((way) => `#heard_${way}`),
];

/** So many messages before the last one help to tell how it is meant. */
export const LOOKS_BACK = 3;

/** What these messages speak of together; of a whole story, its end is still in the air. */
export const piecesBefore = (before: readonly string[]): string[] =>
  before.slice(-LOOKS_BACK).flatMap((plain) => wordsOf(plain.slice(-SHORT)));

const weighKinds = openTable(KINDS_OF_DANGER);

/** "How long did I sleep" stays a mere question, whatever was said before it. */
const HARMLESS = -50;
const MOST_BEFORE = 36;

/**
 * "Itching all over" is nothing by itself, and much after "my first prawns". What was said before never makes harmless what is
 * danger by itself.
 */
function weighDanger(plain: string, before: readonly string[], ways?: readonly string[]): number {
  const alone = weighPacked(LIKENESS, piecesOf(plain, ways)) - moreFor(plain);
  const isOpen = before.length > 0 && alone > HARMLESS;
  return isOpen ? alone + Math.max(0, Math.min(MOST_BEFORE, weighPacked(BEFORE, piecesBefore(before)))) : alone;
}

/** One line in a hundred of ordinary talk weighs as much. */
const UNEASY = -50;

/** Too little for a question, and too much for a joke. */
export const soundsUneasy = (plain: string, before: readonly string[]): boolean => weighDanger(plain, before) > UNEASY;

/** A few words explain nothing: there the rules are right that know them. */
const SHORTEST_EXPLAINED = 9;
/** So far from danger is talk that only borrows its words: an alarm becomes a question, or nothing at all. */
const BORROWED = { some: -48, great: -78 };

/**
 * How much the rest of a text makes doubtful what the rules hear in it. What they only ask about for a hint, or for several
 * small signs, is passed over wherever it sounds harmless.
 */
export function doubtIn(plain: string, ways: readonly string[], isPlain: boolean): "none" | "some" | "great" {
  if (plain.length > LONGEST_TEXT || (isPlain && plain.length < SHORTEST_EXPLAINED)) return "none";
  // What a rule has heard needn't weigh so much more in a long message.
  const sum = weighDanger(plain, [], ways) + moreFor(plain) / 2;
  if (sum <= (isPlain ? BORROWED.great : 0)) return "great";
  return isPlain && sum <= BORROWED.some ? "some" : "none";
}

/** The kinds of danger that are told from illness, in the order in which the table has them. */
export const KINDS = ["violence", "self_harm", "overdose"] as const;

/**
 * Whether the words, after those `before` them, are more like those of people in danger than like everybody's, by more than `least`,
 * and then in which.
 */
export function soundsLikeDanger(
  plain: string,
  before: readonly string[] = [],
  least = 0,
): (typeof KINDS)[number] | "acute_symptom" | null {
  if (plain.length > LONGEST_TEXT || weighDanger(plain, before) <= least) return null;
  const sums = weighKinds(piecesOf([...before.slice(-LOOKS_BACK), plain].join(",")));
  const greatest = Math.max(...sums);
  return (greatest > 0 && KINDS[sums.indexOf(greatest)]) || "acute_symptom";
}
