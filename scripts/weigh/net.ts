import { mulberry32 } from "../../src/core/hash";
import type { NetNumbers } from "./netTables";

/**
 * What a sentence is of a head's things: the best first, or none, []. For a head that weighs each thing alone: how right some of them
 * are, from 0 to 1. Where nobody has said, null teaches that head nothing.
 */
export type Meant = readonly number[] | ReadonlyMap<number, number> | null;

/** A sentence's pieces by number, and what it means to each head. */
export interface NetLesson {
  pieces: Int32Array;
  meant: readonly Meant[];
  /** How much a mistake about the sentence matters. */
  worth: number;
}

interface Plan {
  /** How many pieces it knows. */
  pieces: number;
  /** How many numbers each of them has, and how many stand between these and what is told apart. */
  place: number;
  middle: number;
  epochs: number;
  /** So many pieces are left out each time: none may decide alone. */
  leftOut: number;
  /** How many things each head tells apart, and how much it counts. */
  heads: readonly { things: number; weight: number }[];
}

const STEP = 0.1;
/** The steps become shorter, down to a third. */
const SHORTENED = 0.7;
/** A text has many pieces: unscaled, the first of them would settle it. */
const SCALE = 0.3;
/** So many numbers of the middle are left out each time, too. */
const LEFT_ASIDE = 0.2;
/** The others count for them. */
const KEPT = 1 / (1 - LEFT_ASIDE);
const SPREAD = 0.6;
const MOVED = 0.01;

/** Of hundreds of things nearly all are only a trifle too likely: so many of these mistakes are passed over, and the others count for them. */
const TRIFLE = 0.004;

/** Numbers that learn: each moves the less the more it has moved. */
export class Numbers {
  readonly is: Float32Array;
  private readonly moved: Float32Array;
  private readonly sum: Float32Array;
  private moments = 0;
  constructor(count: number, chance?: () => number, spread = SPREAD) {
    this.is = Float32Array.from({ length: count }, () => (chance ? (chance() - 0.5) * spread : 0));
    this.moved = new Float32Array(count).fill(MOVED);
    this.sum = new Float32Array(count);
  }
  move(at: number, slope: number, step: number) {
    this.moved[at]! += slope * slope;
    this.is[at]! -= (step * slope) / Math.sqrt(this.moved[at]!);
  }
  note() {
    this.moments += 1;
    for (let at = 0; at < this.is.length; at += 1) this.sum[at]! += this.is[at]!;
  }
  settle() {
    if (this.moments) for (let at = 0; at < this.is.length; at += 1) this.is[at] = this.sum[at]! / this.moments;
  }
}

/** How much each of several good answers counts, the best first. */
const WORTHS = [1, 0.7, 0.5, 0.35];

/** Each last step goes too far one way or another: the mean of so many moments in each round of the second half is what it keeps. */
const MOMENTS = 8;

/** What one lesson works with: which numbers of the middle are left, and how they are pulled. */
interface Work {
  kept: Int32Array;
  pull: Float64Array;
  step: number;
}

/**
 * Adds to each sum what its row makes of these columns of `from`. Four rows at a time: a sum has to wait for itself, and for no other,
 * and each is still added up in the same order.
 */
function addRows(sums: Float64Array, rows: Float32Array, from: Float64Array, columns: Int32Array, scale = 1) {
  const width = from.length;
  const count = sums.length;
  let row = 0;
  for (; row + 4 <= count; row += 4) {
    const [first, second, third, fourth] = [row * width, (row + 1) * width, (row + 2) * width, (row + 3) * width];
    let [one, two, three, four] = [sums[row]!, sums[row + 1]!, sums[row + 2]!, sums[row + 3]!];
    for (let at = 0; at < columns.length; at += 1) {
      const column = columns[at]!;
      const number = from[column]!;
      one += rows[first + column]! * number * scale;
      two += rows[second + column]! * number * scale;
      three += rows[third + column]! * number * scale;
      four += rows[fourth + column]! * number * scale;
    }
    sums[row] = one;
    sums[row + 1] = two;
    sums[row + 2] = three;
    sums[row + 3] = four;
  }
  for (; row < count; row += 1) {
    let sum = sums[row]!;
    for (let at = 0; at < columns.length; at += 1)
      sum += rows[row * width + columns[at]!]! * from[columns[at]!]! * scale;
    sums[row] = sum;
  }
}

const upTo = (count: number): Int32Array => Int32Array.from({ length: count }, (_, at) => at);

/** Learns with one sentence after another. */
export class LearningNet {
  private readonly chance: () => number;
  private readonly places: Numbers;
  private readonly middle: Numbers;
  private readonly middleBases: Numbers;
  private readonly things: Numbers;
  private readonly bases: Numbers;
  private readonly point: Float64Array;
  private readonly wholePoint: Int32Array;
  private readonly bent: Float64Array;
  private readonly wholeMiddle: Int32Array;
  private readonly shares: Float64Array;

  constructor(
    private readonly plan: Plan,
    seed = 1,
  ) {
    this.chance = mulberry32(seed);
    const { place, middle } = plan;
    this.middle = new Numbers(middle * place, this.chance, 2 * Math.sqrt(3 / place));
    this.middleBases = new Numbers(middle);
    this.point = new Float64Array(place);
    this.wholePoint = upTo(place);
    this.bent = new Float64Array(middle);
    this.wholeMiddle = upTo(middle);
    const count = plan.heads.reduce((sum, { things }) => sum + things, 0);
    this.places = new Numbers(plan.pieces * place, this.chance);
    this.things = new Numbers(count * middle, this.chance);
    this.bases = new Numbers(count);
    this.shares = new Float64Array(count);
  }

  private feel(pieces: Int32Array, scale: number) {
    const { point, bent, middle, middleBases } = this;
    const places = this.places.is;
    const width = point.length;
    point.fill(0);
    for (const piece of pieces)
      for (let d = 0, at = piece * width; d < width; d += 1, at += 1) point[d]! += places[at]! * scale;
    bent.set(middleBases.is);
    addRows(bent, middle.is, point, this.wholePoint);
    for (let row = 0; row < bent.length; row += 1) bent[row] = Math.tanh(bent[row]!);
  }

  /** How likely so many things from this one on are, beside each other, by some numbers of the middle. */
  private weigh(from: number, count: number, kept = this.wholeMiddle, scale?: number): Float64Array {
    const { middle } = this.plan;
    const shares = this.shares.subarray(from, from + count);
    shares.set(this.bases.is.subarray(from, from + count));
    addRows(shares, this.things.is.subarray(from * middle, (from + count) * middle), this.bent, kept, scale);
    let whole = 1;
    for (let thing = 0; thing < count; thing += 1) whole += shares[thing] = Math.exp(shares[thing]!);
    for (let thing = 0; thing < count; thing += 1) shares[thing]! /= whole;
    return shares;
  }

  /** How likely a sentence is each of the first head's things. */
  hear(pieces: Int32Array): Float64Array {
    this.feel(pieces, SCALE);
    return this.weigh(0, this.plan.heads[0]!.things);
  }

  /** Moves a thing by how wrong its share was, and adds to the pull on the middle. */
  private correct(thing: number, error: number, { kept, pull, step }: Work) {
    const { bases, things, bent } = this;
    bases.move(thing, error, step);
    for (const row of kept) {
      const at = thing * bent.length + row;
      pull[row]! += things.is[at]! * error;
      things.move(at, error * bent[row]! * KEPT, step);
    }
  }

  /** One of the things is right, or some of them are, the best first. */
  private compareAll(from: number, count: number, right: readonly number[], weight: number, work: Work) {
    const errors = this.weigh(from, count, work.kept, KEPT);
    const whole = right.reduce((sum, _, place) => sum + WORTHS[place]!, 0);
    for (const [place, thing] of right.entries()) errors[thing]! -= WORTHS[place]! / whole;
    for (let thing = 0; thing < count; thing += 1) {
      const error = errors[thing]! * weight;
      const size = Math.abs(error);
      if (size < TRIFLE && this.chance() * TRIFLE >= size) continue;
      this.correct(from + thing, Math.sign(error) * Math.max(size, TRIFLE), work);
    }
  }

  /** Each thing by itself. What nobody has judged teaches nothing, and isn't worked out. */
  private compareAlone(from: number, judged: ReadonlyMap<number, number>, weight: number, work: Work) {
    for (const [thing, right] of judged) {
      const [share = 0] = this.weigh(from + thing, 1, work.kept, KEPT);
      this.correct(from + thing, (share - right) * weight, work);
    }
  }

  private study(lesson: NetLesson, step: number) {
    const { chance, point, bent, middle, middleBases, places } = this;
    const { place: width, middle: rows, leftOut, heads } = this.plan;
    const said = lesson.pieces.filter(() => chance() >= leftOut);
    const scale = SCALE / (1 - leftOut);
    const kept = this.wholeMiddle.filter(() => chance() >= LEFT_ASIDE);
    this.feel(said, scale);
    const pull = new Float64Array(rows);
    let from = 0;
    for (const [head, { things, weight }] of heads.entries()) {
      const right = lesson.meant[head];
      const work = { kept, pull, step };
      if (right instanceof Map) this.compareAlone(from, right, weight, work);
      else if (right) this.compareAll(from, things, right as readonly number[], weight * lesson.worth, work);
      from += things;
    }
    const toPoint = new Float64Array(width);
    for (const row of kept) {
      const slope = pull[row]! * KEPT * (1 - bent[row]! ** 2);
      middleBases.move(row, slope, step);
      for (let d = 0, at = row * width; d < width; d += 1, at += 1) {
        toPoint[d]! += middle.is[at]! * slope;
        middle.move(at, slope * point[d]!, step);
      }
    }
    for (const piece of said)
      for (let d = 0, at = piece * width; d < width; d += 1, at += 1) places.move(at, toPoint[d]! * scale, step);
  }

  /** One round after another; `prepare` may give the sentences other pieces before each. */
  learn(lessons: readonly NetLesson[], prepare?: (round: number) => void) {
    const order = lessons.map((_, index) => index);
    const { epochs } = this.plan;
    const all = [this.places, this.middle, this.middleBases, this.things, this.bases];
    for (let epoch = 0; epoch < epochs; epoch += 1) {
      prepare?.(epoch);
      for (let last = order.length - 1; last > 0; last -= 1) {
        const other = Math.floor(this.chance() * (last + 1));
        [order[last], order[other]] = [order[other]!, order[last]!];
      }
      const step = STEP * (1 - (SHORTENED * epoch) / epochs);
      const stretch = epoch >= epochs / 2 ? Math.ceil(order.length / MOMENTS) : Number.POSITIVE_INFINITY;
      for (const [at, index] of order.entries()) {
        const lesson = lessons[index]!;
        if (lesson.meant.some(Boolean)) this.study(lesson, step);
        if ((at + 1) % stretch === 0) for (const numbers of all) numbers.note();
      }
    }
    for (const numbers of all) numbers.settle();
  }

  get numbers(): NetNumbers {
    const { places, middle, middleBases, things, bases, plan } = this;
    return {
      place: plan.place,
      middle: plan.middle,
      heads: plan.heads.map((head) => head.things),
      ofPieces: places.is.map((number) => number * SCALE),
      ofMiddle: middle.is,
      middleBases: middleBases.is,
      ofThings: things.is,
      bases: bases.is,
    };
  }
}
