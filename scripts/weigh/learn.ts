import { readFileSync } from "node:fs";
import { mulberry32 } from "../../src/core/hash";
import { FINENESS, GREATEST_WEIGHT, type LearntTable, writeWeight } from "../../src/core/learnt";

/** A sentence, taken apart, and which kind it is of: none is -1. */
export interface Lesson {
  pieces: readonly string[];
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
const EPOCHS = 12;
/** The weights still tremble at the end: those of so many last rounds are averaged. */
const LAST_ROUNDS = 6;
const STEP = 0.5;
const DECAY = 1e-5;
/** A text has many pieces: unscaled, the first of them would settle it. */
const SCALE = 0.3;
/** So many of a sentence's pieces are left out each time: none may hang on a single word. */
const LEFT_OUT = 0.3;

/** The rows of a table of labelled sentences: the label first, the sentence last. A label that nobody knows teaches nonsense. */
export function readLabelled(path: string, labels: readonly string[]): { label: string; rest: string[] }[] {
  const lines = readFileSync(path, "utf8").trim().split("\n");
  return lines.slice(1).map((line, index) => {
    const [label = "", ...rest] = line.split("\t");
    if (!labels.includes(label)) throw new Error(`${path}:${index + 2}: nobody knows the label "${label}"`);
    return { label, rest };
  });
}

function shuffle(order: number[], chance: () => number): void {
  for (let last = order.length - 1; last > 0; last -= 1) {
    const other = Math.floor(chance() * (last + 1));
    [order[last], order[other]] = [order[other] ?? 0, order[last] ?? 0];
  }
}

interface School {
  lessons: readonly Lesson[];
  /** The pieces of each lesson, by number. */
  texts: readonly Int32Array[];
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
function regress({ texts, lessons, count, kinds }: School, seed: number, sums: Learnt, kept?: Uint8Array): void {
  const chance = mulberry32(seed);
  const weights = new Float32Array(count * kinds);
  const moved = new Float32Array(count * kinds).fill(0.01);
  const bases = new Float64Array(kinds);
  const basesMoved = new Float64Array(kinds).fill(0.01);
  const errors = new Float64Array(kinds);
  const scale = SCALE / (1 - LEFT_OUT);
  const order = lessons.map((_, index) => index);
  for (let epoch = 0; epoch < EPOCHS; epoch += 1) {
    shuffle(order, chance);
    for (const index of order) {
      const { kind: meant, worth = 1 } = lessons[index]!;
      const said = texts[index]!.filter(() => chance() >= LEFT_OUT);
      errors.set(bases);
      for (const piece of said) {
        for (let kind = 0, at = piece * kinds; kind < kinds; kind += 1, at += 1) errors[kind]! += weights[at]! * scale;
      }
      const isOne = typeof meant === "number";
      toShares(errors, !isOne);
      for (let kind = 0; kind < kinds; kind += 1) {
        const error = (errors[kind]! - Number(isOne ? kind === meant : meant.includes(kind))) * worth;
        errors[kind] = error;
        basesMoved[kind]! += error * error;
        bases[kind]! -= (STEP * error) / Math.sqrt(basesMoved[kind]!);
      }
      for (const piece of said) {
        for (let kind = 0, at = piece * kinds; kind < kinds; kind += 1, at += 1) {
          if (kept && !kept[at]) continue;
          const slope = errors[kind]! * scale + DECAY * weights[at]!;
          moved[at]! += slope * slope;
          weights[at]! -= (STEP * slope) / Math.sqrt(moved[at]!);
        }
      }
    }
    if (epoch < EPOCHS - LAST_ROUNDS) continue;
    for (let kind = 0; kind < kinds; kind += 1) sums.bases[kind]! += bases[kind]!;
    for (let at = 0; at < weights.length; at += 1) sums.weights[at]! += weights[at]!;
  }
}

/** The mean of several, each with its own chance: steadier than any. The same sentences make the same table. */
function regressTogether(school: School, kept?: Uint8Array): Learnt {
  const { count, kinds } = school;
  const sums = { bases: new Float64Array(kinds), weights: new Float64Array(count * kinds) };
  for (let seed = 1; seed <= LEARNERS; seed += 1) regress(school, seed, sums, kept);
  const mean = (sum: number) => sum / (LEARNERS * LAST_ROUNDS);
  return { bases: sums.bases.map(mean), weights: sums.weights.map(mean) };
}

/** Learns first to see which weights matter, then with those alone. */
export function learn(lessons: readonly Lesson[], { kinds, size, fewest, labels }: Plan): LearntTable {
  const counts = new Map<string, number>();
  for (const { pieces } of lessons)
    for (const piece of new Set(pieces)) counts.set(piece, (counts.get(piece) ?? 0) + 1);
  const known = [...counts].filter(([, count]) => count >= fewest);
  const places = new Map(known.map(([piece], index) => [piece, index]));
  const texts = lessons.map(({ pieces }) =>
    Int32Array.from([...new Set(pieces)].flatMap((piece) => places.get(piece) ?? [])),
  );
  const school = { lessons, texts, count: known.length, kinds };
  const matter = regressTogether(school).weights.map(
    (weight, at) => Math.abs(weight) * Math.sqrt(known[Math.floor(at / kinds)]![1]),
  );
  const least = matter.slice().sort().at(-size) ?? 0;
  const { bases, weights } = regressTogether(
    school,
    Uint8Array.from(matter, (value) => Number(value > 0 && value >= least)),
  );
  const everyKind = Array.from({ length: kinds }, (_, kind) => kind);
  const entries = known.flatMap(([piece], index) => {
    const said = everyKind.map((kind) => {
      const weight = Math.round(weights[index * kinds + kind]! * SCALE * FINENESS);
      return weight ? writeWeight(kind, Math.max(-GREATEST_WEIGHT, Math.min(GREATEST_WEIGHT, weight))) : "";
    });
    return said.some(Boolean) ? { piece, says: said.join("") } : [];
  });
  return {
    bases: everyKind.map((kind) => Math.round(bases[kind]! * FINENESS)).join(" "),
    pieces: entries.map(({ piece }) => piece).join(" "),
    weights: entries.map(({ says }) => says).join(" "),
    ...(labels && { labels: labels.join(" ") }),
  };
}

export const percent = (part: number, whole: number): string => `${((100 * part) / whole).toFixed(1)} % of ${whole}`;

/** The formatter puts a longer text on a line of its own. */
const LINE = 120;

/** The text of a file that holds tables. */
export function writeTables(tables: Readonly<Record<string, LearntTable>>): string {
  const written = Object.entries(tables).map(([name, { bases, pieces, weights, labels }]) => {
    const texts = Object.entries({ bases, ...(labels && { labels }), pieces, weights }).map(([key, text]) => {
      const start = `  ${key}:`;
      const value = `"${text}",\n`;
      return start.length + value.length > LINE ? `${start}\n    ${value}` : `${start} ${value}`;
    });
    return `\nexport const ${name} = {\n${texts.join("")}};\n`;
  });
  return `// Written by scripts/weigh: change the sentences it learns from, not this.\n${written.join("")}`;
}
