import { mulberry32 } from "../../src/core/hash";
import { Numbers } from "./net";

/** What was judged of one thing said to a message: which, what tells how likely it is, and its fate; -1 says little. */
export interface Judged {
  /** The row of the answer, and that of its words, which tells only what sets them apart. */
  rows: readonly number[];
  likeness: readonly number[];
  fate: number;
}

export interface FateLesson {
  /** What is known of the message. */
  moment: readonly number[];
  judged: readonly Judged[];
}

interface Plan {
  words: number;
  fates: number;
  middle: number;
  epochs: number;
}

const STEP = 0.02;
/** The steps become shorter, down to a tenth. */
const SHORTENED = 0.9;
/** So many numbers of the middle are left out each time: none may decide alone. */
const LEFT_OUT = 0.3;
/** In the last part of the lessons the numbers still tremble: the mean of so many moments is kept. */
const LAST = 0.4;
/** Few have judged each answer in the same words: what sets these apart is learnt in shorter steps. */
const APART = 0.2;
const STRETCH = 1000;

/** Learns from what people thought of her words how anything would be taken that she might say. */
export class FateNet {
  private readonly chance: () => number;
  readonly feels: Numbers;
  readonly feelsBases: Numbers;
  readonly words: Numbers;
  readonly wordsBases: Numbers;
  readonly likeness: Numbers;
  readonly likenessBases: Numbers;
  private readonly width: number;

  constructor(
    private readonly plan: Plan,
    private readonly lessons: readonly FateLesson[],
    seed = 1,
  ) {
    this.chance = mulberry32(seed);
    this.width = lessons[0]!.moment.length;
    const rows = plan.words * plan.fates;
    this.feels = new Numbers(plan.middle * this.width, this.chance, 2 / Math.sqrt(this.width));
    this.feelsBases = new Numbers(plan.middle);
    this.words = new Numbers(rows * plan.middle);
    this.wordsBases = new Numbers(rows);
    this.likeness = new Numbers(plan.fates * lessons[0]!.judged[0]!.likeness.length);
    this.likenessBases = new Numbers(plan.fates);
  }

  private study({ moment, judged }: FateLesson, step: number) {
    const { middle, fates } = this.plan;
    const { chance, width, feels, feelsBases, words, wordsBases, likeness, likenessBases } = this;
    const bent = new Float64Array(middle);
    const kept = Float64Array.from({ length: middle }, () => (chance() < LEFT_OUT ? 0 : 1 / (1 - LEFT_OUT)));
    for (let row = 0, at = 0; row < middle; row += 1) {
      let sum = feelsBases.is[row]!;
      for (let column = 0; column < width; column += 1, at += 1) sum += feels.is[at]! * moment[column]!;
      bent[row] = Math.tanh(sum);
    }
    const pull = new Float64Array(middle);
    for (const { rows, likeness: like, fate: meant } of judged) {
      const shares = Array.from({ length: fates }, (_, fate) => {
        let sum = likenessBases.is[fate]!;
        for (const [at, one] of like.entries()) sum += likeness.is[fate * like.length + at]! * one;
        for (const row of rows) {
          const place = row * fates + fate;
          sum += wordsBases.is[place]!;
          for (let d = 0, at = place * middle; d < middle; d += 1, at += 1) sum += words.is[at]! * bent[d]! * kept[d]!;
        }
        return Math.exp(sum);
      });
      const all = shares.reduce((sum, share) => sum + share, 1);
      for (let fate = 0; fate < fates; fate += 1) {
        const error = shares[fate]! / all - Number(fate === meant);
        likenessBases.move(fate, error, step);
        for (const [at, one] of like.entries()) likeness.move(fate * like.length + at, error * one, step);
        for (const [which, row] of rows.entries()) {
          const place = row * fates + fate;
          const own = which ? step * APART : step;
          wordsBases.move(place, error, own);
          for (let d = 0, at = place * middle; d < middle; d += 1, at += 1) {
            pull[d]! += words.is[at]! * error * kept[d]!;
            words.move(at, error * bent[d]! * kept[d]!, own);
          }
        }
      }
    }
    for (let row = 0, at = 0; row < middle; row += 1) {
      const slope = pull[row]! * (1 - bent[row]! ** 2);
      feelsBases.move(row, slope, step);
      for (let column = 0; column < width; column += 1, at += 1) feels.move(at, slope * moment[column]!, step);
    }
  }

  learn() {
    const { lessons, plan, chance } = this;
    const order = lessons.map((_, index) => index);
    const all = [this.feels, this.feelsBases, this.words, this.wordsBases, this.likeness, this.likenessBases];
    const whole = plan.epochs * lessons.length;
    for (let done = 0; done < whole; done += 1) {
      const at = done % lessons.length;
      const other = at + Math.floor(chance() * (lessons.length - at));
      [order[at], order[other]] = [order[other]!, order[at]!];
      this.study(lessons[order[at]!]!, STEP * (1 - (SHORTENED * done) / whole));
      if (done > whole * (1 - LAST) && done % STRETCH === 0) for (const numbers of all) numbers.note();
    }
    for (const numbers of all) numbers.settle();
  }
}
