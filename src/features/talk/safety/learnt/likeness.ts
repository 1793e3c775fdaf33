import { warningsIn } from "../signs/warnings";
import { CHILD, RELATIVE } from "../words/vocabulary";
import { LIKENESS, OF_DESPAIR, OF_VIOLENCE } from "./weights";

/** It matters little whose mother it is, and how many pills exactly. */
const RELATIVES = new RegExp(`(?:${RELATIVE}|${CHILD})+`, "gu");
const FIGURES = /[\d一二两三四五六七八九十百几]+/gu;

/** In a longer text one sentence says too little against all the others. */
const LONGEST_TEXT = 300;

/** "?" weighs nothing, "@" one, ">" takes one away: between "#" and "[" no character needs a backslash. */
export const NOTHING = "?".charCodeAt(0);

/** A character, or two that follow each other, as a number that lands anywhere in a table. */
function numberOf(first: number, second: number): number {
  let mixed = Math.imul(Math.imul(first ^ 0x811c9dc5, 0x01000193) ^ second, 0x01000193);
  mixed = Math.imul(mixed ^ (mixed >>> 15), 0x2c1b3c6d);
  return (mixed ^ (mixed >>> 13)) >>> 0;
}

/**
 * What a text is made of, each piece once: its characters and its pairs of neighbours, with both ends marked; how long it
 * is; and the kinds of warnings that are too few for the rules.
 */
export function piecesOf(plain: string): number[] {
  const general = plain.replace(RELATIVES, "亲").replace(FIGURES, "数");
  const text = `^${general.replace(/[。!?;\n]+/gu, ",").replace(/,+$/u, "")}$`;
  const pieces = new Set([numberOf(1, Math.min(text.length >> 2, 12))]);
  for (let index = 1; index < text.length; index += 1) {
    const code = text.charCodeAt(index);
    pieces.add(numberOf(code, 0)).add(numberOf(text.charCodeAt(index - 1), code));
  }
  for (const name of warningsIn(plain)) {
    pieces.add([...name].reduce((mixed, letter) => numberOf(mixed, letter.charCodeAt(0)), 2));
  }
  return [...pieces];
}

/**
 * What the pieces say together. A table has one character for each weight and names no pieces: some share a weight, which
 * costs less than leaving the rare ones out.
 */
const weigh = (pieces: readonly number[], { base, weights }: { base: number; weights: string }): number =>
  pieces.reduce((sum, piece) => sum + weights.charCodeAt(piece % weights.length) - NOTHING, base);

/** Whether the words are more like those of people in danger than like everybody's, and then in which. */
export function soundsLikeDanger(plain: string): "violence" | "self_harm" | "acute_symptom" | null {
  if (plain.length > LONGEST_TEXT) return null;
  const pieces = piecesOf(plain);
  if (weigh(pieces, LIKENESS) <= 0) return null;
  if (weigh(pieces, OF_VIOLENCE) > 0) return "violence";
  return weigh(pieces, OF_DESPAIR) > 0 ? "self_harm" : "acute_symptom";
}
