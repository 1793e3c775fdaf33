import { mulberry32 } from "../../src/core/hash";

/** A sentence's pieces by number, and what it is to be known as, the best first. */
export interface Lesson {
  pieces: Int32Array;
  meant: readonly number[];
}

/**
 * Where so many things are to be told apart that a weight of each piece for each of them would fill the phone, every piece and
 * every thing has a place in a room of few dimensions instead, one row of numbers each.
 */
export interface Places {
  pieces: Float32Array;
  things: Float32Array;
  /** What each thing weighs before a word is said. */
  bases: Float32Array;
  /** How much a single piece counts. */
  scale: number;
}

interface Plan {
  pieces: number;
  things: number;
  dimensions: number;
}

const EPOCHS = 40;
const STEP = 0.05;
/** The steps become shorter, down to a tenth. */
const SHORTENED = 0.9;
/** A text has many pieces: unscaled, the first of them would settle it. */
const SCALE = 0.3;
/** So many pieces and dimensions are left out each time: none may decide alone. */
const LEFT_OUT = 0.3;
const LEFT_ASIDE = 0.3;
const SPREAD = 0.6;
const MOVED = 0.01;
/** How much each of several good answers counts, the best first. */
const WORTHS = [1, 0.7, 0.5, 0.35];

/** Softmax regression on where a sentence's pieces point together; each number moves the less the more it has moved. */
export function learnPlaces(lessons: readonly Lesson[], plan: Plan): Places {
  const { dimensions } = plan;
  const chance = mulberry32(1);
  const strew = (count: number) => Float32Array.from({ length: count * dimensions }, () => (chance() - 0.5) * SPREAD);
  const pieces = strew(plan.pieces);
  const things = strew(plan.things);
  const bases = new Float32Array(plan.things);
  const piecesMoved = new Float32Array(pieces.length).fill(MOVED);
  const thingsMoved = new Float32Array(things.length).fill(MOVED);
  const basesMoved = new Float32Array(plan.things).fill(MOVED);
  const point = new Float64Array(dimensions);
  const pull = new Float64Array(dimensions);
  const kept = new Float64Array(dimensions);
  const errors = new Float64Array(plan.things);
  const scale = SCALE / (1 - LEFT_OUT);
  const order = lessons.map((_, index) => index);

  for (let epoch = 0; epoch < EPOCHS; epoch += 1) {
    const step = STEP * (1 - (SHORTENED * epoch) / EPOCHS);
    for (let last = order.length - 1; last > 0; last -= 1) {
      const other = Math.floor(chance() * (last + 1));
      [order[last], order[other]] = [order[other]!, order[last]!];
    }
    for (const index of order) {
      const { meant, pieces: all } = lessons[index]!;
      const said = all.filter(() => chance() >= LEFT_OUT);
      point.fill(0);
      for (const piece of said)
        for (let d = 0, at = piece * dimensions; d < dimensions; d += 1, at += 1) point[d]! += pieces[at]! * scale;
      for (let d = 0; d < dimensions; d += 1) {
        kept[d] = chance() < LEFT_ASIDE ? 0 : 1 / (1 - LEFT_ASIDE);
        point[d]! *= kept[d]!;
      }

      let whole = 1;
      for (let thing = 0, at = 0; thing < plan.things; thing += 1) {
        let sum = bases[thing]!;
        for (let d = 0; d < dimensions; d += 1, at += 1) sum += things[at]! * point[d]!;
        whole += errors[thing] = Math.exp(sum);
      }
      const worth = meant.reduce((sum, _, place) => sum + WORTHS[place]!, 0);
      for (let thing = 0; thing < plan.things; thing += 1) errors[thing]! /= whole;
      for (const [place, thing] of meant.entries()) errors[thing]! -= WORTHS[place]! / worth;

      pull.fill(0);
      for (let thing = 0, at = 0; thing < plan.things; thing += 1) {
        const error = errors[thing]!;
        basesMoved[thing]! += error * error;
        bases[thing]! -= (step * error) / Math.sqrt(basesMoved[thing]!);
        for (let d = 0; d < dimensions; d += 1, at += 1) {
          pull[d]! += things[at]! * error;
          const slope = error * point[d]!;
          thingsMoved[at]! += slope * slope;
          things[at]! -= (step * slope) / Math.sqrt(thingsMoved[at]!);
        }
      }
      for (let d = 0; d < dimensions; d += 1) pull[d]! *= kept[d]! * scale;
      for (const piece of said)
        for (let d = 0, at = piece * dimensions; d < dimensions; d += 1, at += 1) {
          const slope = pull[d]!;
          piecesMoved[at]! += slope * slope;
          pieces[at]! -= (step * slope) / Math.sqrt(piecesMoved[at]!);
        }
    }
  }
  return { pieces, things, bases, scale: SCALE };
}

/** How likely a sentence is each of the things. */
export function pointAt({ pieces, things, bases, scale }: Places, said: Int32Array): number[] {
  const dimensions = things.length / bases.length;
  const point = new Float64Array(dimensions);
  for (const piece of said)
    for (let d = 0; d < dimensions; d += 1) point[d]! += pieces[piece * dimensions + d]! * scale;
  const parts = Array.from(bases, (base, thing) =>
    Math.exp(point.reduce((sum, by, d) => sum + by * things[thing * dimensions + d]!, base)),
  );
  const all = parts.reduce((sum, part) => sum + part, 1);
  return parts.map((part) => part / all);
}
