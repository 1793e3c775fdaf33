import { runsOf } from "@/core/learnt";
import { openHead, openNet } from "@/core/net";
import { readingsOf } from "../plainChinese";
import { CHILD, RELATIVE } from "../words/vocabulary";
import { ANSWERS_TO_ALARM, DENIALS } from "./denialWeights";

/**
 * What somebody says to an alarm: that it was heard wrongly (a joke, a film, a slip), that it has passed or is seen to, that
 * somebody else is meant, a mere "no", that the danger is still there, or that he has called for help.
 */
export const ANSWERS = ["back", "passed", "other", "no", "danger", "called"] as const;
export type Answer = (typeof ANSWERS)[number];

const LONGEST_PIECE = 3;
/** It matters little who made the joke, and how many policemen came. */
const RELATIVES = new RegExp(`(?:${RELATIVE}|${CHILD})+`, "gu");
const FIGURES = /[\d一二两三四五六七八九十百几]+/gu;

export function piecesOfAnswer(text: string): string[] {
  const plain = (readingsOf(text).at(-1) ?? "")
    .replace(RELATIVES, "亲")
    .replace(FIGURES, "数")
    .replace(/[^\p{L}\p{N}]+/gu, ",")
    .replace(/^,|,$/g, "");
  return [...runsOf(plain, LONGEST_PIECE), `#${Math.min(8, (plain.length + 1) >> 1)}`];
}

const feel = openNet(DENIALS);
const weigh = openHead(ANSWERS_TO_ALARM, ANSWERS);

/** How likely each of them is, from 0 to 1; the rest is talk of something else. */
export function hearAnswer(text: string): Record<Answer, number> {
  const [back = 0, passed = 0, other = 0, no = 0, danger = 0, called = 0] = weigh(feel(piecesOfAnswer(text)));
  return { back, passed, other, no, danger, called };
}
