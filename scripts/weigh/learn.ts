import { readFileSync } from "node:fs";
import { mulberry32 } from "../../src/core/hash";
import { FINENESS, GREATEST_WEIGHT, type LearntTable, writeWeight } from "../../src/core/learnt";
import { choosing, Pieces } from "./pieces";

/** A sentence, taken apart, and which kind it is of: none is -1. */
export interface Lesson {
  /** Read once. Where there are many lessons, a getter takes each sentence apart then: all pieces at once would need gigabytes. */
  readonly pieces: readonly string[];
  /** Where it may be of several at once, each kind is a yes or no of its own. */
  kind: number | readonly number[];
  /** How much a mistake about the sentence matters. */
  worth?: number;
}

interface Plan {
  /** How many kinds there are to tell apart. */
  kinds: number;
  /** How many weights the table keeps: those that matter the most. */
  size: number;
  /** How many sentences must have a piece; one that fewer have tells of them alone, which may be worth knowing, too. */
  fewest: number;
  /** What the kinds are called. The table bears these names, and opens for no others (`openTable`). */
  labels?: readonly string[];
}

const LEARNERS = 8;
/** So few are enough to see which weights matter. */
const SCOUTS = 2;
const EPOCHS = 12;
/** The weights still tremble at the end: those of so many last rounds are averaged. */
const LAST_ROUNDS = 6;
const STEP = 0.5;
const DECAY = 1e-5;
/** A text has many pieces: unscaled, the first of them would settle it. */
const SCALE = 0.3;
/** So many of a sentence's pieces are left out each time: none may hang on a single word. */
const LEFT_OUT = 0.3;

/** The set of what a test says, in lists of single sentences: so often repeated, it holds whatever else an ear learns. */
const TESTED = { set: "test", times: 6 };

/** The rows of a list, without its first line, which names the columns. */
export const readRows = (path: string): string[][] =>
  readFileSync(path, "utf8")
    .trim()
    .split("\n")
    .slice(1)
    .flatMap((line) => {
      const row = line.split("\t");
      return Array.from({ length: row.at(-1) === TESTED.set ? TESTED.times : 1 }, () => row);
    });

/** The same for labelled sentences: the label comes first, and one that nobody knows teaches nonsense. */
export const readLabelled = (path: string, labels: readonly string[]): { label: string; rest: string[] }[] =>
  readRows(path).map(([label = "", ...rest]) => {
    if (!labels.includes(label)) throw new Error(`${path}: nobody knows the label "${label}" of "${rest.join(" ")}"`);
    return { label, rest };
  });

function shuffle(order: number[], chance: () => number): void {
  for (let last = order.length - 1; last > 0; last -= 1) {
    const other = Math.floor(chance() * (last + 1));
    [order[last], order[other]] = [order[other] ?? 0, order[last] ?? 0];
  }
}

interface School {
  lessons: readonly { text: Int32Array; kind: Lesson["kind"]; worth: number }[];
  /** How many pieces are known. */
  count: number;
  kinds: number;
}

interface Learnt {
  /** What each kind weighs before a word is said. */
  bases: Float64Array;
  /** What each piece weighs for each kind. */
  weights: Float64Array;
}

/** Turns what the kinds weigh into how likely each of them is. */
function toShares(sums: Float64Array, areApart: boolean): void {
  const kinds = sums.length;
  const highest = areApart ? 0 : sums.reduce((most, sum) => Math.max(most, sum), 0);
  let all = Math.exp(-highest);
  for (let kind = 0; kind < kinds; kind += 1) all += sums[kind] = Math.exp(sums[kind]! - highest);
  for (let kind = 0; kind < kinds; kind += 1) sums[kind]! /= areApart ? 1 + sums[kind]! : all;
}

/**
 * Multinomial logistic regression, one sentence after another; each weight moves the less the more it has moved. "None"
 * weighs nothing, always. Weights that aren't `kept` stay nothing. Adds what it has learnt to the sums.
 */
function regress({ lessons, count, kinds }: School, seed: number, sums: Learnt, kept?: Uint8Array): void {
  const chance = mulberry32(seed);
  // Each piece's weights, and beside them how much these have moved: what is needed together lies together.
  const row = 2 * kinds;
  const weights = new Float32Array(count * row);
  for (let piece = 0; piece < count; piece += 1) weights.fill(0.01, piece * row + kinds, (piece + 1) * row);
  const bases = new Float64Array(kinds);
  const basesMoved = new Float64Array(kinds).fill(0.01);
  const errors = new Float64Array(kinds);
  const said = new Int32Array(lessons.reduce((most, { text }) => Math.max(most, text.length), 0));
  const scale = SCALE / (1 - LEFT_OUT);
  const order = lessons.map((_, index) => index);
  for (let epoch = 0; epoch < EPOCHS; epoch += 1) {
    shuffle(order, chance);
    for (const index of order) {
      const { text, kind: meant, worth } = lessons[index]!;
      let length = 0;
      for (const piece of text) if (chance() >= LEFT_OUT) said[length++] = piece;
      errors.set(bases);
      for (let one = 0; one < length; one += 1) {
        for (let kind = 0, at = said[one]! * row; kind < kinds; kind += 1, at += 1)
          errors[kind]! += weights[at]! * scale;
      }
      const isOne = typeof meant === "number";
      toShares(errors, !isOne);
      for (let kind = 0; kind < kinds; kind += 1) {
        const error = (errors[kind]! - Number(isOne ? kind === meant : meant.includes(kind))) * worth;
        errors[kind] = error;
        basesMoved[kind]! += error * error;
        bases[kind]! -= (STEP * error) / Math.sqrt(basesMoved[kind]!);
      }
      for (let one = 0; one < length; one += 1) {
        const piece = said[one]!;
        for (let kind = 0, at = piece * row; kind < kinds; kind += 1, at += 1) {
          if (kept && !kept[piece * kinds + kind]) continue;
          // Held here, each number is read and written once: nearly all of the time is spent on these lines.
          const weight = weights[at]!;
          const slope = errors[kind]! * scale + DECAY * weight;
          const further = Math.fround(weights[at + kinds]! + slope * slope);
          weights[at + kinds] = further;
          weights[at] = weight - (STEP * slope) / Math.sqrt(further);
        }
      }
    }
    if (epoch < EPOCHS - LAST_ROUNDS) continue;
    for (let kind = 0; kind < kinds; kind += 1) sums.bases[kind]! += bases[kind]!;
    for (let piece = 0, at = 0; piece < count; piece += 1)
      for (let kind = 0; kind < kinds; kind += 1, at += 1) sums.weights[at]! += weights[piece * row + kind]!;
  }
}

/** The mean of several, each with its own chance: steadier than any. The same sentences make the same table. */
function regressTogether(school: School, learners: number, kept?: Uint8Array): Learnt {
  const { count, kinds } = school;
  const sums = { bases: new Float64Array(kinds), weights: new Float64Array(count * kinds) };
  for (let seed = 1; seed <= learners; seed += 1) regress(school, seed, sums, kept);
  for (const sum of Object.values(sums)) for (let at = 0; at < sum.length; at += 1) sum[at]! /= learners * LAST_ROUNDS;
  return sums;
}

/** The same lessons without the other pieces, which are numbered anew. */
const narrow = (lessons: School["lessons"], pieces: readonly number[]): School["lessons"] => {
  const choose = choosing(pieces);
  return lessons.map((lesson) => ({ ...lesson, text: choose(lesson.text) }));
};

/** The pieces that so many of the lessons have, and the lessons by these. */
function openSchool(lessons: readonly Lesson[], fewest: number) {
  const pieces = new Pieces();
  const all = lessons.map(({ pieces: said, kind, worth = 1 }) => ({ text: pieces.number(said), kind, worth }));
  const counts = new Int32Array(pieces.count);
  for (const { text } of all) for (const piece of text) counts[piece]! += 1;
  const known = pieces.names
    .map((name, piece) => ({ name, piece, count: counts[piece]! }))
    .filter(({ count }) => count >= fewest);
  const places = known.map(({ piece }) => piece);
  return { known, lessons: narrow(all, places) };
}

/** Learns first to see which weights matter, then with those alone. */
export function learn(taught: readonly Lesson[], { kinds, size, fewest, labels }: Plan): LearntTable {
  const { known, lessons } = openSchool(taught, fewest);
  const matter = regressTogether({ lessons, count: known.length, kinds }, SCOUTS).weights;
  for (let at = 0; at < matter.length; at += 1)
    matter[at] = Math.abs(matter[at]!) * Math.sqrt(known[Math.floor(at / kinds)]!.count);
  const least = matter.toSorted().at(-size) ?? 0;
  const isKept = (value: number) => value > 0 && value >= least;
  const rowOf = (piece: number) => matter.subarray(piece * kinds, (piece + 1) * kinds);
  const chosen = [...known.keys()].filter((piece) => rowOf(piece).some(isKept));
  const kept = Uint8Array.from(chosen.flatMap((piece) => Array.from(rowOf(piece), (value) => Number(isKept(value)))));
  const school = { lessons: narrow(lessons, chosen), count: chosen.length, kinds };
  const { bases, weights } = regressTogether(school, LEARNERS, kept);
  const everyKind = Array.from({ length: kinds }, (_, kind) => kind);
  const entries = chosen.flatMap((piece, index) => {
    const said = everyKind.map((kind) => {
      const weight = Math.round(weights[index * kinds + kind]! * SCALE * FINENESS);
      return weight ? writeWeight(kind, Math.max(-GREATEST_WEIGHT, Math.min(GREATEST_WEIGHT, weight))) : "";
    });
    return said.some(Boolean) ? { piece: known[piece]!.name, says: said.join("") } : [];
  });
  return {
    bases: everyKind.map((kind) => Math.round(bases[kind]! * FINENESS)).join(" "),
    pieces: entries.map(({ piece }) => piece).join(" "),
    weights: entries.map(({ says }) => says).join(" "),
    ...(labels && { labels: labels.join(" ") }),
  };
}

export const percent = (part: number, whole: number): string => `${((100 * part) / whole).toFixed(1)} % of ${whole}`;

/** The text of a file that holds tables. */
export const writeTables = (tables: Readonly<Record<string, object>>): string =>
  Object.entries(tables)
    .map(([name, table]) => `\nexport const ${name} = ${JSON.stringify(table)};\n`)
    .join("");
