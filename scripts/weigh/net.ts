import { mulberry32 } from "../../src/core/hash";
import { GREATEST_WEIGHT, writeWeight } from "../../src/core/learnt";
import type { NetTable, WrittenRows } from "../../src/core/net";
import { compareAll, compareAlone } from "./netErrors";

/** A sentence's pieces by number, and for each head what it is of its things, the best first. */
export interface NetLesson {
  pieces: Int32Array;
  /** None of them is []; where nobody has said, null teaches that head nothing. */
  meant: readonly (readonly number[] | null)[];
  /** For a head that weighs each thing by itself: how right some of them would be, from 0 to 1. */
  judged?: ReadonlyMap<number, number>;
  /** How much a mistake about the sentence matters. */
  worth: number;
}

interface Plan {
  /** How many pieces it knows. */
  pieces: number;
  /**
   * How many things each head tells apart, and how much it counts. One that weighs each thing `alone` learns from what was judged:
   * several may be right, or none.
   */
  heads: readonly { things: number; weight: number; alone?: boolean }[];
}

const PLACE = 48;
const MIDDLE = 128;
const EPOCHS = 5;
const STEP = 0.1;
/** The steps become shorter, down to a tenth. */
const SHORTENED = 0.9;
/** A text has many pieces: unscaled, the first of them would settle it. */
const SCALE = 0.3;
/** So many pieces, and numbers of the middle, are left out each time: none may decide alone. */
const LEFT_OUT = 0.15;
const LEFT_ASIDE = 0.2;
const SPREAD = 0.6;
const MOVED = 0.01;

/** Of hundreds of things nearly all are only a trifle too likely: so many of these mistakes are passed over, and the others count for them. */
const TRIFLE = 0.004;
/** A head that weighs each thing alone is a little wrong about every one. */
const TRIFLE_ALONE = 0.03;

/** Numbers that learn: each moves the less the more it has moved. */
class Numbers {
  readonly is: Float32Array;
  private readonly moved: Float32Array;
  constructor(count: number, chance?: () => number, spread = SPREAD) {
    this.is = Float32Array.from({ length: count }, () => (chance ? (chance() - 0.5) * spread : 0));
    this.moved = new Float32Array(count).fill(MOVED);
  }
  move(at: number, slope: number, step: number) {
    this.moved[at]! += slope * slope;
    this.is[at]! -= (step * slope) / Math.sqrt(this.moved[at]!);
  }
}

/** All that a net has learnt, as it goes from one process to another. */
export type NetNumbers = Readonly<Record<"places" | "middle" | "middleBases" | "things" | "bases", Float32Array>>;

/**
 * Learns with one sentence after another. Of several that learnt the same with other chances each errs elsewhere: together they are
 * right more often, and a pupil who listens to them is nearly as good as they are.
 */
export class LearningNet {
  private readonly chance: () => number;
  private readonly places: Numbers;
  private readonly middle: Numbers;
  private readonly middleBases = new Numbers(MIDDLE);
  private readonly things: Numbers;
  private readonly bases: Numbers;
  private readonly count: number;
  private readonly point = new Float64Array(PLACE);
  private readonly bent = new Float64Array(MIDDLE);
  private readonly kept = new Float64Array(MIDDLE);
  private readonly shares: Float64Array;
  private readonly trifles: readonly number[];

  constructor(
    private readonly plan: Plan,
    seed = 1,
  ) {
    this.chance = mulberry32(seed);
    this.middle = new Numbers(MIDDLE * PLACE, this.chance, 2 * Math.sqrt(3 / PLACE));
    this.trifles = plan.heads.flatMap(({ things, alone }) => Array(things).fill(alone ? TRIFLE_ALONE : TRIFLE));
    this.count = this.trifles.length;
    this.places = new Numbers(plan.pieces * PLACE, this.chance);
    this.things = new Numbers(this.count * MIDDLE, this.chance);
    this.bases = new Numbers(this.count);
    this.shares = new Float64Array(this.count);
  }

  private feel(pieces: Int32Array, scale: number) {
    const { point, bent, places, middle, middleBases } = this;
    point.fill(0);
    for (const piece of pieces)
      for (let d = 0, at = piece * PLACE; d < PLACE; d += 1, at += 1) point[d]! += places.is[at]! * scale;
    for (let row = 0, at = 0; row < MIDDLE; row += 1) {
      let sum = middleBases.is[row]!;
      for (let d = 0; d < PLACE; d += 1, at += 1) sum += middle.is[at]! * point[d]!;
      bent[row] = Math.tanh(sum);
    }
  }

  private weigh() {
    const { bent, kept, things, bases, shares } = this;
    let thing = 0;
    for (const { things: count, alone } of this.plan.heads) {
      const [start, end] = [thing, thing + count];
      let whole = 1;
      for (; thing < end; thing += 1) {
        let sum = bases.is[thing]!;
        for (let row = 0, at = thing * MIDDLE; row < MIDDLE; row += 1, at += 1)
          sum += things.is[at]! * bent[row]! * kept[row]!;
        whole += shares[thing] = Math.exp(sum);
      }
      for (let other = start; other < end; other += 1) shares[other]! /= alone ? 1 + shares[other]! : whole;
    }
  }

  /** How likely a sentence is each of the things, head after head. */
  hear(pieces: Int32Array): Float64Array {
    this.kept.fill(1);
    this.feel(pieces, SCALE);
    this.weigh();
    return this.shares;
  }

  get numbers(): NetNumbers {
    const { places, middle, middleBases, things, bases } = this;
    return { places: places.is, middle: middle.is, middleBases: middleBases.is, things: things.is, bases: bases.is };
  }
  set numbers(learnt: NetNumbers) {
    for (const name of ["places", "middle", "middleBases", "things", "bases"] as const) this[name].is.set(learnt[name]);
  }

  /** Turns the shares into how wrong each of them was. */
  private compare(lesson: NetLesson, taught: Float64Array | null) {
    let start = 0;
    for (const [head, { things, weight, alone }] of this.plan.heads.entries()) {
      const right = lesson.meant[head];
      const errors = this.shares.subarray(start, start + things);
      const told = taught?.subarray(start, start + things) ?? null;
      if (!right) errors.fill(0);
      else if (alone) compareAlone(errors, lesson.judged, told);
      else compareAll(errors, right, told);
      const counts = alone ? weight : weight * lesson.worth;
      for (let thing = 0; thing < things; thing += 1) errors[thing]! *= counts;
      start += things;
    }
  }

  private study(lesson: NetLesson, step: number, taught: Float64Array | null) {
    const { chance, point, bent, kept, shares: errors, things, bases, middle, middleBases, places } = this;
    const said = lesson.pieces.filter(() => chance() >= LEFT_OUT);
    const scale = SCALE / (1 - LEFT_OUT);
    for (let row = 0; row < MIDDLE; row += 1) kept[row] = chance() < LEFT_ASIDE ? 0 : 1 / (1 - LEFT_ASIDE);
    this.feel(said, scale);
    this.weigh();
    this.compare(lesson, taught);
    const pull = new Float64Array(MIDDLE);
    for (let thing = 0, at = 0; thing < this.count; thing += 1) {
      const size = Math.abs(errors[thing]!);
      const trifle = this.trifles[thing]!;
      if (size < trifle && chance() * trifle >= size) {
        at += MIDDLE;
        continue;
      }
      const error = Math.sign(errors[thing]!) * Math.max(size, trifle);
      bases.move(thing, error, step);
      for (let row = 0; row < MIDDLE; row += 1, at += 1) {
        pull[row]! += things.is[at]! * error;
        things.move(at, error * bent[row]! * kept[row]!, step);
      }
    }
    const toPoint = new Float64Array(PLACE);
    for (let row = 0, at = 0; row < MIDDLE; row += 1) {
      const slope = pull[row]! * kept[row]! * (1 - bent[row]! ** 2);
      middleBases.move(row, slope, step);
      for (let d = 0; d < PLACE; d += 1, at += 1) {
        toPoint[d]! += middle.is[at]! * slope;
        middle.move(at, slope * point[d]!, step);
      }
    }
    for (const piece of said)
      for (let d = 0, at = piece * PLACE; d < PLACE; d += 1, at += 1) places.move(at, toPoint[d]! * scale, step);
  }

  /**
   * One round after another; `prepare` may give the sentences other pieces before each. What the teachers say together, `agree` may
   * still change.
   */
  learn(
    lessons: readonly NetLesson[],
    prepare?: (round: number) => void,
    teachers: readonly LearningNet[] = [],
    agree?: (taught: Float64Array) => void,
  ) {
    const taught = teachers.length ? new Float64Array(this.count) : null;
    const ask = ({ pieces }: NetLesson) => {
      taught?.fill(0);
      for (const teacher of teachers)
        for (const [thing, share] of teacher.hear(pieces).entries()) taught![thing]! += share / teachers.length;
      if (taught) agree?.(taught);
      return taught;
    };
    const order = lessons.map((_, index) => index);
    for (let epoch = 0; epoch < EPOCHS; epoch += 1) {
      prepare?.(epoch);
      for (let last = order.length - 1; last > 0; last -= 1) {
        const other = Math.floor(this.chance() * (last + 1));
        [order[last], order[other]] = [order[other]!, order[last]!];
      }
      const step = STEP * (1 - (SHORTENED * epoch) / EPOCHS);
      for (const index of order) {
        const lesson = lessons[index]!;
        if (lesson.meant.some(Boolean)) this.study(lesson, step, ask(lesson));
      }
    }
  }

  write(pieces: readonly string[]): { net: NetTable; heads: (WrittenRows & { bases: string })[] } {
    const toText = (bases: Float32Array) => Array.from(bases, (base) => base.toFixed(2)).join(" ");
    let from = 0;
    const heads = this.plan.heads.map(({ things }) => {
      const start = from;
      from += things;
      return {
        bases: toText(this.bases.is.subarray(start, from)),
        ...writeRows(this.things.is.subarray(start * MIDDLE, from * MIDDLE), MIDDLE),
      };
    });
    const places = writeRows(
      this.places.is.map((place) => place * SCALE),
      PLACE,
    );
    const middle = { bases: toText(this.middleBases.is), ...writeRows(this.middle.is, PLACE) };
    return { net: { pieces: pieces.join(" "), places, middle }, heads };
  }
}

/** So many of a column's numbers are written as they are; the few that are greater still, as the greatest that there is. */
const WITHIN = 0.998;

function writeRows(numbers: Float32Array, width: number): WrittenRows {
  const count = numbers.length / width;
  const units = Array.from({ length: width }, (_, column) => {
    const sizes = Float64Array.from({ length: count }, (_, row) => Math.abs(numbers[row * width + column]!)).sort();
    return Number((sizes[Math.floor(count * WITHIN)]! / GREATEST_WEIGHT).toPrecision(4));
  });
  const write = (number: number, at: number) => {
    const size = Math.round(number / units[at % width]!);
    return writeWeight(0, Math.max(-GREATEST_WEIGHT, Math.min(GREATEST_WEIGHT, size))).slice(1);
  };
  return { units: units.join(" "), numbers: Array.from(numbers, write).join("") };
}
