import { runsOf } from "@/core/learnt";
import { plainText } from "@/core/plainText";
import { findNamedNights } from "../namedNights";

/** Any day from which each date is found: which night it is doesn't matter here. */
export const ANY_DAY = "2026-12-31";
/** "几" alone asks: "woke how often", beside "woke three times". */
const FIGURES = /[\d一两二三四五六七八九十百]+几?|几[十百]/gu;
/** In the table, a space ends a piece. Of all marks only that of a question says something. */
const NO_WORDS = /[^\p{L}\p{N}?]+/gu;
const LONGEST_PIECE = 3;

/** What a question about nights is made of. Rules read which nights it names, and its numbers: here one is as good as another. */
export function piecesOf(question: string): string[] {
  const text = plainText(question).toLowerCase();
  const named = findNamedNights(text, ANY_DAY);
  const unnamed = named.reduceRight(
    (rest, { from, to, periodName }) => rest.slice(0, from) + (periodName ? "旬" : "夕") + rest.slice(to),
    text,
  );
  const plain = unnamed.replace(NO_WORDS, ",").replace(/^,|,$/gu, "").replace(FIGURES, "数");
  return [...runsOf(plain, LONGEST_PIECE), `#${Math.min(2, named.length)}`];
}

/** The same beside the figure that is asked for: the fastest pulse is the highest, and the fastest sleeper waits the least. */
export const piecesBeside = (pieces: readonly string[], figure: string): string[] => [
  ...pieces,
  ...pieces.filter(({ length }) => length === 1).map((piece) => `${figure}:${piece}`),
];
