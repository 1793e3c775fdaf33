import { FINENESS, openTable, runsOf } from "@/core/learnt";
import { LOOKS_BACK } from "./likeness";
import { IS_TOLD } from "./talesWeights";

const LONGEST_PIECE = 3;
/** In a table, a space ends a piece. */
const NO_WORDS = /[^\p{L}\p{N},…]+/gu;

const wordsIn = (plain: string): string[] => runsOf(plain.replace(NO_WORDS, ""), LONGEST_PIECE);

/** What a message in which danger was heard says, and what was said before it. */
export const piecesOfTelling = (plain: string, before: readonly string[]): string[] => [
  ...wordsIn(plain),
  ...before.slice(-LOOKS_BACK).flatMap((earlier) => wordsIn(earlier).map((piece) => `<${piece}`)),
];

const weigh = openTable(IS_TOLD);

/**
 * How much likelier it is that somebody in whose words danger was heard only tells of it, than that he is in it: "he strangled me", after
 * "last night I dreamt". Zero where the one is as likely as the other.
 */
export const weighTelling = (plain: string, before: readonly string[]): number =>
  (weigh(piecesOfTelling(plain, before))[0] ?? 0) / FINENESS;
