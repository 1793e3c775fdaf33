import { mulberry32 } from "../../src/core/hash";
import {
  FINENESS,
  GREATEST_WEIGHT,
  type PackedTable,
  PLACE_LENGTH,
  placesOf,
  writeWeight,
} from "../../src/core/learnt";

/** A sentence, taken apart, and whether it speaks for the one thing that is learnt. */
export interface Statement {
  pieces: readonly string[];
  isFor: boolean;
  /** How much a mistake about the sentence matters. */
  worth: number;
  /** What is known of it by other means speaks for it so much. */
  known?: number;
}

interface Plan {
  /** How many pieces the table keeps: those that matter the most. */
  size: number;
  /** How many places it has for them. */
  places: number;
}

const EPOCHS = 15;
/** Where a step changes no more than this, it was the last one. */
const ENOUGH = 1e-3;
const MOST_STEPS = 40;
const MOST_DOUBT = 30;
/** A piece that is in every text says little; the rarer it is, the more it is trusted. */
const RARE = 5;
/** Two characters that stand apart tell less than neighbours. */
const TRUST_IN_PAIRS = 0.5;

const toShare = (sum: number): number => 1 / (1 + Math.exp(-sum));

/** Where a sentence's doubt comes to rest: the more its pieces already say, the less it needs to add. */
function settle(before: number, pull: number, margin: number): number {
  const known = toShare(before);
  let [least, most] = [-MOST_DOUBT, MOST_DOUBT];
  let doubt = before;
  for (let step = 0; step < MOST_STEPS; step += 1) {
    const share = toShare(doubt);
    const excess = doubt + pull * (share - known) + margin;
    if (excess > 0) most = doubt;
    else least = doubt;
    const next = doubt - excess / (1 + pull * share * (1 - share));
    const isWithin = next > least && next < most;
    const moved = isWithin ? next : (least + most) / 2;
    if (Math.abs(moved - doubt) < ENOUGH) return moved;
    doubt = moved;
  }
  return doubt;
}

interface School {
  texts: readonly Int32Array[];
  statements: readonly Statement[];
  /** How far each piece is trusted. */
  trust: Float64Array;
}

/**
 * Logistic regression, solved from its other side: each sentence has a share in the weights of its pieces, which is made
 * right for it, again and again. There is one solution, whatever the order. The last weight is that of no words.
 */
function regress({ texts, statements, trust }: School): Float64Array {
  const weights = new Float64Array(trust.length + 1);
  const last = trust.length;
  const doubts = new Float64Array(texts.length).fill(-4);
  const lengths = texts.map((pieces) => pieces.reduce((sum, piece) => sum + trust[piece]! ** 2, 1));
  const move = (index: number, by: number) => {
    const step = statements[index]!.isFor ? by : -by;
    for (const piece of texts[index]!) weights[piece]! += step * trust[piece]!;
    weights[last]! += step;
  };
  for (const [index, { worth }] of statements.entries()) move(index, worth * toShare(doubts[index]!));
  const chance = mulberry32(1);
  const order = texts.map((_, index) => index);
  for (let epoch = 0; epoch < EPOCHS; epoch += 1) {
    for (let at = order.length - 1; at > 0; at -= 1) {
      const other = Math.floor(chance() * (at + 1));
      [order[at], order[other]] = [order[other]!, order[at]!];
    }
    for (const index of order) {
      const { isFor, worth, known = 0 } = statements[index]!;
      let sum = weights[last]! + known;
      for (const piece of texts[index]!) sum += weights[piece]! * trust[piece]!;
      const before = toShare(doubts[index]!);
      const doubt = settle(doubts[index]!, lengths[index]! * worth, isFor ? sum : -sum);
      doubts[index] = doubt;
      move(index, worth * (toShare(doubt) - before));
    }
  }
  return weights.map((weight, piece) => weight * (trust[piece] ?? 1));
}

/** Puts the weightiest pieces in first: where all places of a piece are taken, the table does without it. */
function pack(pieces: readonly (readonly [piece: string, weight: number])[], base: number, count: number): PackedTable {
  const free = " ".repeat(PLACE_LENGTH);
  const packed = new Array<string>(count).fill(free);
  for (const [piece, weight] of pieces) {
    const { mark, places } = placesOf(piece, count);
    const place = places.find((at) => packed[at] === free);
    if (place !== undefined) packed[place] = mark + writeWeight(0, weight).slice(1);
  }
  return { base, places: packed.join("") };
}

/** Learns first to see which pieces matter, then with those alone. */
export function learnPacked(statements: readonly Statement[], { size, places }: Plan): PackedTable {
  const numbers = new Map<string, number>();
  const counts: number[] = [];
  const texts = statements.map(({ pieces }) =>
    Int32Array.from(new Set(pieces), (piece) => {
      const number = numbers.get(piece) ?? numbers.size;
      numbers.set(piece, number);
      counts[number] = (counts[number] ?? 0) + 1;
      return number;
    }),
  );
  const names = [...numbers.keys()];
  const trust = Float64Array.from(names, (name, number) => {
    const rarity = (Math.log(texts.length / counts[number]!) / RARE) ** 2;
    return name.includes("_") && !name.startsWith("#") ? rarity * TRUST_IN_PAIRS : rarity;
  });
  const first = regress({ texts, statements, trust });
  const matters = counts.map((count, number) => Math.abs(first[number]!) * Math.sqrt(count));
  const least = matters.toSorted((a, b) => b - a)[size] ?? 0;
  const kept = texts.map((text) => text.filter((number) => matters[number]! > least));
  const weights = regress({ texts: kept, statements, trust });
  const written = names.flatMap((name, number) => {
    const weight = Math.round(weights[number]! * FINENESS);
    const bounded = Math.max(-GREATEST_WEIGHT, Math.min(GREATEST_WEIGHT, weight));
    return matters[number]! > least && bounded ? [[name, bounded, matters[number]!] as const] : [];
  });
  const sorted = written.toSorted((a, b) => b[2] - a[2]).map(([name, weight]) => [name, weight] as const);
  return pack(sorted, Math.round(weights.at(-1)! * FINENESS), places);
}
