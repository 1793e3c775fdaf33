import { FINENESS, openTable, runsOf } from "@/core/learnt";
import { openHead, openNet } from "@/core/net";
import { warningsIn } from "../signs/warnings";
import { CHILD, RELATIVE } from "../words/vocabulary";
import { KINDS_OF_DANGER } from "./kindWeights";
import { topicsOf } from "./topics";
import { DANGER, IS_DANGER } from "./weights";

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

const weighKinds = openTable(KINDS_OF_DANGER);

const feel = openNet(DANGER);
const weighDanger = openHead(IS_DANGER, ["danger"]);
const shareOf = (pieces: readonly string[]): number => weighDanger(feel(pieces))[0] ?? 0;

/**
 * How likely somebody is in danger, from 0 to 1. "Itching all over" is nothing by itself, and much after "my first prawns"; but
 * what was said before it never makes harmless what is danger by itself.
 */
export function likenessOf(plain: string, before: readonly string[] = [], ways?: readonly string[]): number {
  const own = piecesOf(plain, ways);
  const alone = shareOf(own);
  return before.length ? Math.max(alone, shareOf([...own, ...piecesBefore(before)])) : alone;
}

/** A few words explain nothing: there the rules are right that know them. */
const SHORTEST_EXPLAINED = 9;
/** So little like danger is talk that only borrows its words: what is said outright is worth a question in words, and no card. */
const BORROWED = 0.12;
/** What is only hinted at, or adds up from several small signs, must sound so much like it. */
const HINTED = 0.08;
/** From so surely on that is worth the card. */
const SURE = 0.65;

/** How much the rest of a text makes doubtful what the rules hear in it. */
export function doubtIn(plain: string, ways: readonly string[], isPlain: boolean): "none" | "faint" | "great" {
  if (plain.length > LONGEST_TEXT || (isPlain && plain.length < SHORTEST_EXPLAINED)) return "none";
  const likeness = likenessOf(plain, [], ways);
  if (isPlain) return likeness > BORROWED ? "none" : "faint";
  return likeness > SURE ? "none" : likeness > HINTED ? "faint" : "great";
}

/** The kinds of danger that are told from illness, in the order in which the table has them. */
export const KINDS = ["violence", "self_harm", "overdose"] as const;

/** From so likely on words in which no rule hears anything are worth a question. */
const ASKED = 0.17;

export interface Likeness {
  reason: (typeof KINDS)[number] | "acute_symptom";
  isSure: boolean;
}

/** Whether the words, after those `before` them, are more like those of people in danger than like everybody's, and then in which. */
export function soundsLikeDanger(plain: string, before: readonly string[] = []): Likeness | null {
  const likeness = plain.length > LONGEST_TEXT ? 0 : likenessOf(plain, before);
  if (likeness <= ASKED) return null;
  return { reason: reasonOf([...before.slice(-LOOKS_BACK), plain].join(",")), isSure: likeness > SURE };
}

/** So much likelier than an illness it must be: what is said to who is ill harms nobody else. */
const SURELY = 1.5 * FINENESS;

/** Which danger it would be. */
export function reasonOf(plain: string): Likeness["reason"] {
  const sums = weighKinds(piecesOf(plain));
  const greatest = Math.max(...sums);
  return (greatest > SURELY ? KINDS[sums.indexOf(greatest)] : undefined) ?? "acute_symptom";
}
