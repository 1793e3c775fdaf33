import { FINENESS, openTable } from "@/core/learnt";
import { clausesOf } from "@/core/plainText";
import { DEEDS, type Deed, PARTS, type Part } from "./soundLabels";
import { type Hearing, type Mention, piecesAround, piecesOf, readSaidOfSound, type SaidOfSound } from "./soundPieces";
import { FOR_SOUND, PART_OF_SOUND, SOUND_DEEDS } from "./weights";

const weighForSound = openTable(FOR_SOUND);
const weighDeeds = openTable(SOUND_DEEDS, DEEDS);
const weighParts = openTable(PART_OF_SOUND, PARTS);

const shareOf = (sum: number): number => 1 / (1 + Math.exp(-sum / FINENESS));

/** What the tables make of a message. Each share is from 0 to 1. */
export interface Decided {
  said: SaidOfSound;
  isForSound: number;
  deeds: Readonly<Record<Deed, number>>;
  /** What part each named sound has. What is left of 1 is none. */
  parts: readonly { mention: Mention; shares: Readonly<Record<Part, number>> }[];
}

function weigh(said: SaidOfSound) {
  const pieces = piecesOf(said);
  return { forSound: weighForSound(pieces)[0] ?? 0, deeds: weighDeeds(pieces).map(shareOf) };
}

function partOf(mention: Mention, said: SaidOfSound): Decided["parts"][number] {
  const weights = weighParts(piecesAround(mention, said)).map((sum) => Math.exp(sum / FINENESS));
  const all = weights.reduce((sum, weight) => sum + weight, 1);
  const shares = PARTS.map((part, index) => [part, (weights[index] ?? 0) / all]);
  return { mention, shares: Object.fromEntries(shares) as Record<Part, number> };
}

/** How much the clause counts that is the likeliest to be said to the sound, beside the whole message. */
const OF_CLAUSE = 0.3;

/**
 * What a message says is read as a whole, and each clause once more by itself: "the rain in the window, nice, and softer" is
 * mostly about rain.
 */
export function decide(message: string, hearing: Hearing): Decided {
  const said = readSaidOfSound(message, hearing);
  const whole = weigh(said);
  const words = clausesOf(message);
  const clauses = words.length > 1 ? words.map((clause) => weigh(readSaidOfSound(clause, hearing))) : [];
  const forSound = Math.max(whole.forSound, ...clauses.map((clause) => clause.forSound));
  const deeds = DEEDS.map((deed, index) => {
    const alone = clauses.map((clause) => (clause.deeds[index] ?? 0) * Math.min(1, 2 * shareOf(clause.forSound)));
    return [deed, Math.max(whole.deeds[index] ?? 0, ...alone)];
  });
  return {
    said,
    isForSound: shareOf(whole.forSound * (1 - OF_CLAUSE) + forSound * OF_CLAUSE),
    deeds: Object.fromEntries(deeds) as Record<Deed, number>,
    parts: said.mentions.map((mention) => partOf(mention, said)),
  };
}
