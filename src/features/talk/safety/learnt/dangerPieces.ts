import { runsOf } from "@/core/learnt";
import { warningsIn } from "../signs/warnings";
import { CHILD, RELATIVE } from "../words/vocabulary";
import { topicsOf } from "./topics";

/** It matters little whose mother it is, and how many pills exactly. */
const RELATIVES = new RegExp(`(?:${RELATIVE}|${CHILD})+`, "gu");
const FIGURES = /[\d一二两三四五六七八九十百几]+/gu;

/** In a longer text one sentence says too little against all the others. */
export const LONGEST_TEXT = 300;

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
  before.slice(-LOOKS_BACK).flatMap((plain) => wordsOf(plain.slice(-SHORT)).map((piece) => `<${piece}`));
