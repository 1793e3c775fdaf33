import { openTable, runsOf, weighPacked } from "@/core/learnt";
import { warningsIn } from "../signs/warnings";
import { CHILD, RELATIVE } from "../words/vocabulary";
import { topicsOf } from "./topics";
import { KINDS_OF_DANGER, LIKENESS } from "./weights";

/** It matters little whose mother it is, and how many pills exactly. */
const RELATIVES = new RegExp(`(?:${RELATIVE}|${CHILD})+`, "gu");
const FIGURES = /[\d一二两三四五六七八九十百几]+/gu;

/** In a longer text one sentence says too little against all the others. */
const LONGEST_TEXT = 300;
/** No longer than the sentences that were learnt from: in a longer text the rules are asked alone. */
const LONGEST_KNOWN = 60;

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

/**
 * What a text is made of: its runs of characters, with both ends marked, and its pairs; how long it is; the kinds of warnings
 * in it; its topics; and the ways in which the rules hear danger there.
 */
export function piecesOf(plain: string, ways: readonly string[] = []): string[] {
  const general = plain.replace(RELATIVES, "亲").replace(FIGURES, "数");
  const text = general
    .replace(/[。!?;\n]+/gu, ",")
    .replace(NO_WORDS, "")
    .replace(/,+$/u, "");
  const warnings = warningsIn(plain).map((name) => `#${name.replaceAll(" ", "_")}`);
  return [
    `#${Math.min((text.length + 2) >> 2, 12)}`,
    ...runsOf(text, LONGEST_RUN),
    ...pairsIn(text.replace(/[,…]+/gu, "")),
    ...warnings,
    ...topicsOf(plain).map((name) => `#${name}`),
    ...ways.map((way) => `#heard_${way}`),
  ];
}

const weighKinds = openTable(KINDS_OF_DANGER);

const weighDanger = (plain: string, ways?: readonly string[]): number => weighPacked(LIKENESS, piecesOf(plain, ways));

const UNEASY = -72;

/** Too little for a question, and too much for small talk where one has just been asked. */
export const soundsUneasy = (plain: string, ways: readonly string[]): boolean => weighDanger(plain, ways) > UNEASY;

/** A few words explain nothing: there the rules are right that know them. */
const SHORTEST_EXPLAINED = 9;
/** So far from danger is talk that only borrows its words: an alarm becomes a question, or nothing at all. */
const BORROWED = { some: -30, great: -60 };

/**
 * How much the rest of a text makes doubtful what the rules hear in it. What they only ask about for a hint, or for several
 * small signs, is passed over wherever it sounds harmless.
 */
export function doubtIn(plain: string, ways: readonly string[], isPlain: boolean): "none" | "some" | "great" {
  if (plain.length > LONGEST_KNOWN || (isPlain && plain.length < SHORTEST_EXPLAINED)) return "none";
  const sum = weighDanger(plain, ways);
  if (sum <= (isPlain ? BORROWED.great : 0)) return "great";
  return isPlain && sum <= BORROWED.some ? "some" : "none";
}

/** Whether the words are more like those of people in danger than like everybody's, and then in which. */
export function soundsLikeDanger(plain: string): "violence" | "self_harm" | "acute_symptom" | null {
  if (plain.length > LONGEST_TEXT || weighDanger(plain) <= 0) return null;
  const [violence = 0, despair = 0] = weighKinds(piecesOf(plain));
  if (Math.max(violence, despair) <= 0) return "acute_symptom";
  return violence > despair ? "violence" : "self_harm";
}
