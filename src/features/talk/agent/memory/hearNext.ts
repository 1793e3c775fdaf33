import { FINENESS, openTable } from "@/core/learnt";
import type { NextToNote } from "./learnt/matters";
import { piecesNextTo } from "./learnt/nextPieces";
import { NEXT } from "./learnt/nextWeights";

const weigh = openTable(NEXT);

/** What half a sentence may do to a note, how likely that is, and how likely it is that it isn't mere talk. */
interface Heard {
  does: NextToNote;
  sureness: number;
}

/** What is said next to a note is read beside it: "饭后" changes when a pill is taken, and nothing else. */
export function hearNext(note: string, message: string): Heard {
  const shares = weigh(piecesNextTo(note, message)).map((sum) => Math.exp(sum / FINENESS));
  const all = shares.reduce((sum, share) => sum + share, 1);
  const [change = 0, add = 0, forget = 0] = shares.map((share) => share / all);
  // Both keep what he says: that it is the one or the other needn't be as sure as that it is no talk.
  if (forget > change + add) return { does: "forget", sureness: forget };
  return { does: change > add ? "change" : "add", sureness: change + add };
}
