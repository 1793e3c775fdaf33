import { FINENESS, openTable } from "@/core/learnt";
import { clausesOf } from "@/core/plainText";
import { HAPPENINGS, type Happening } from "./happenings";
import { HAPPENINGS_TOLD } from "./learnt/happeningWeights";
import { piecesOfSaid } from "./saidPieces";

const weigh = openTable(HAPPENINGS_TOLD, HAPPENINGS);

interface Heard {
  happening: Happening;
  /** From 0 to 1. */
  sureness: number;
}

function hear(words: string): Heard {
  const parts = weigh(piecesOfSaid(words, [])).map((sum) => Math.exp(sum / FINENESS));
  const greatest = Math.max(...parts);
  const all = parts.reduce((sum, part) => sum + part, 1);
  return { happening: HAPPENINGS[parts.indexOf(greatest)] ?? "resign", sureness: greatest / all };
}

const SHORTEST_CLAUSE = 3;
/** What only a part of a message tells may not be the point of it. */
const OF_A_PART = 0.7;

/** What a message tells that a friend would speak to at once, and how sure that is. */
export function hearHappening(message: string): Heard {
  const parts = clausesOf(message).filter(({ length }) => length >= SHORTEST_CLAUSE);
  const heard = parts.map(hear).map(({ happening, sureness }) => ({ happening, sureness: sureness * OF_A_PART }));
  return heard.reduce((best, one) => (one.sureness > best.sureness ? one : best), hear(message));
}
