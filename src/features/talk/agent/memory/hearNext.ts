import { FINENESS, openTable } from "@/core/learnt";
import type { NextToNote } from "./learnt/matters";
import { piecesNextTo } from "./learnt/nextPieces";
import { NEXT } from "./learnt/nextWeights";

const weigh = openTable(NEXT);

/**
 * How likely half a sentence does each of these to a note; what is left is talk. It is read beside the note: "饭后" changes when a
 * pill is taken, and nothing else.
 */
export function hearNext(note: string, message: string): Record<NextToNote, number> {
  const shares = weigh(piecesNextTo(note, message)).map((sum) => Math.exp(sum / FINENESS));
  const all = shares.reduce((sum, share) => sum + share, 1);
  const [change = 0, add = 0, forget = 0] = shares.map((share) => share / all);
  return { change, add, forget };
}
