import { openTable, runsOf } from "@/core/learnt";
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

/**
 * What a text is made of: its characters and its pairs of neighbours, with both ends marked; how long it is; the
 * kinds of warnings in it; its topics; and the ways in which the rules hear danger there.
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
    ...runsOf(text, 2),
    ...warnings,
    ...topicsOf(plain).map((name) => `#${name}`),
    ...ways.map((way) => `#heard_${way}`),
  ];
}

const weighDanger = openTable(LIKENESS);
const weighKinds = openTable(KINDS_OF_DANGER);

/** What the rules ask about for a hint, or for several small signs, must sound the more harmless to be passed over. */
export const BENEFIT_OF_DOUBT = 20;

/** Too little for a question, and too much for small talk where one has just been asked. */
export const soundsUneasy = (plain: string, ways: readonly string[]): boolean =>
  weighDanger(piecesOf(plain, ways)).some((danger) => danger > -BENEFIT_OF_DOUBT);

/** Whether what the rules ask about is so harmless that it is passed over. */
export const soundsHarmless = (plain: string, ways: readonly string[]): boolean =>
  plain.length <= LONGEST_KNOWN && !soundsUneasy(plain, ways);

/** Whether the words are more like those of people in danger than like everybody's, and then in which. */
export function soundsLikeDanger(plain: string): "violence" | "self_harm" | "acute_symptom" | null {
  if (plain.length > LONGEST_TEXT) return null;
  const pieces = piecesOf(plain);
  const [danger = 0] = weighDanger(pieces);
  if (danger <= 0) return null;
  const [violence = 0, despair = 0] = weighKinds(pieces);
  if (Math.max(violence, despair) <= 0) return "acute_symptom";
  return violence > despair ? "violence" : "self_harm";
}
