import { writeFileSync } from "node:fs";
import { GREATEST_WEIGHT, type LearntTable, writeWeight } from "../../src/core/learnt";
import { piecesForAnswer } from "../../src/features/mind/velmo/said/answerPieces";
import { ANSWER_NAMES } from "../../src/features/mind/velmo/said/answers/menu";
import { SAID_KINDS, type SaidKind } from "../../src/features/mind/velmo/said/saidKinds";
import { LOOKS_BACK, piecesOfSaid } from "../../src/features/mind/velmo/said/saidPieces";
import { readSaid } from "./asked";
import { PLAINEST } from "./kinds";
import { writeTables } from "./learn";
import { type Lesson, learnPlaces, pointAt } from "./places";

const DIMENSIONS = 44;
/** How many pieces have a place: those that tell the most. */
const SIZE = 7000;
const FOLDS = 4;
/** Each line that everybody says sooner or later counts as so many. */
const WORTH_OF_PLAINEST = 6;
/** From this set on whole evenings were written by people who chose from all answers that there are, her own views among them. */
const FIRST_OF_NEWEST = 100;
const WORTH_OF_NEWEST = 3;
const worthOf = (set: string): number => {
  if (PLAINEST.includes(set)) return WORTH_OF_PLAINEST;
  return Number(set) >= FIRST_OF_NEWEST ? WORTH_OF_NEWEST : 1;
};

interface Line {
  sentence: string;
  before: readonly SaidKind[];
  kind: number;
  answers: readonly number[];
  fold: number;
}

function placeOf(names: readonly string[], name: string): number {
  const place = names.indexOf(name);
  if (place < 0) throw new Error(`said.tsv: nobody knows "${name}"`);
  return place;
}

/** The lines that somebody has read and found answers to. `LEFT_OUT=8,24` leaves out these sets. */
function readLines(): Line[] {
  const leftOut = process.env.LEFT_OUT?.split(",") ?? [];
  const talks = new Map<string, SaidKind[]>();
  const folds = new Map<string, number>();
  return readSaid().flatMap(({ kind, sentence, talk, set, answers }, index) => {
    const before = talks.get(talk) ?? [];
    if (talk) talks.set(talk, [...before, kind as SaidKind]);
    const of = talk || String(index);
    const fold = folds.get(of) ?? folds.size % FOLDS;
    folds.set(of, fold);
    if (!answers || leftOut.includes(set)) return [];
    const line = {
      sentence,
      before: before.slice(-LOOKS_BACK),
      kind: placeOf(SAID_KINDS, kind),
      answers: answers.split(" ").map((name) => placeOf(ANSWER_NAMES, name)),
      fold,
    };
    return Array.from({ length: worthOf(set) }, () => line);
  });
}

/** The pieces that tell the most of what is meant, and where each of them stands among these. */
function choosePieces(
  texts: readonly (readonly string[])[],
  meant: readonly (readonly number[])[],
): Map<string, number> {
  const all = new Map<number, number>();
  const counts = new Map<string, Map<number, number>>();
  for (const [index, text] of texts.entries()) {
    const part = 1 / meant[index]!.length;
    for (const thing of meant[index]!) all.set(thing, (all.get(thing) ?? 0) + part);
    for (const piece of new Set(text)) {
      const count = counts.get(piece) ?? new Map<number, number>();
      for (const thing of meant[index]!) count.set(thing, (count.get(thing) ?? 0) + part);
      counts.set(piece, count);
    }
  }
  const told = [...counts].map(([piece, count]): [string, number] => {
    const sum = [...count.values()].reduce((one, other) => one + other, 0);
    const tells = [...count].map(([thing, part]) => part * Math.log((part / sum / all.get(thing)!) * texts.length));
    return [piece, sum < 2 ? 0 : tells.reduce((one, other) => one + other, 0)];
  });
  const best = told.toSorted((one, other) => other[1] - one[1]).slice(0, SIZE);
  return new Map(best.map(([piece], place) => [piece, place]));
}

const toLesson = (text: readonly string[], known: ReadonlyMap<string, number>, meant: readonly number[]): Lesson => ({
  pieces: Int32Array.from([...new Set(text)].flatMap((piece) => known.get(piece) ?? [])),
  meant,
});

/**
 * How likely each line is of each kind to somebody who hasn't learnt from it: who has knows it better than he will ever know what
 * people say to him.
 */
function hearKinds(lines: readonly Line[]): number[][] {
  const texts = lines.map(({ sentence, before }) => piecesOfSaid(sentence, before));
  const known = choosePieces(
    texts,
    lines.map(({ kind }) => [kind]),
  );
  const lessons = lines.map(({ kind }, index) => toLesson(texts[index]!, known, [kind]));
  const plan = { pieces: known.size, things: SAID_KINDS.length, dimensions: SAID_KINDS.length };
  const learners = Array.from({ length: FOLDS }, (_, fold) =>
    learnPlaces(
      lessons.filter((_, index) => lines[index]!.fold !== fold),
      plan,
    ),
  );
  return lessons.map(({ pieces }, index) => pointAt(learners[lines[index]!.fold]!, pieces));
}

/** Writes a row of numbers for each name, one character a number, and what one of them is worth in each dimension. */
function writePlaces(rows: Float32Array): { weights: string; units: number[] } {
  const count = rows.length / DIMENSIONS;
  const units = Array.from({ length: DIMENSIONS }, (_, d) => {
    const sizes = Float64Array.from({ length: count }, (_, row) => Math.abs(rows[row * DIMENSIONS + d]!)).sort();
    return sizes[Math.floor(count * 0.998)]! / GREATEST_WEIGHT;
  });
  const write = (row: number) =>
    units
      .map((unit, d) => Math.round(rows[row * DIMENSIONS + d]! / unit))
      .map((size) => writeWeight(0, Math.max(-GREATEST_WEIGHT, Math.min(GREATEST_WEIGHT, size))).slice(1))
      .join("");
  return { weights: Array.from({ length: count }, (_, row) => write(row)).join(" "), units };
}

/** Which answers a friend would give to what is said: `tsx scripts/weigh answers`. */
export function weighAnswers(): void {
  const lines = readLines();
  const shares = hearKinds(lines);
  const texts = lines.map(({ sentence, before }, index) => piecesForAnswer(sentence, before, shares[index]!));
  const known = choosePieces(
    texts,
    lines.map(({ answers }) => answers),
  );
  const lessons = lines.map(({ answers }, index) => toLesson(texts[index]!, known, answers));
  const plan = { pieces: known.size, things: ANSWER_NAMES.length, dimensions: DIMENSIONS };
  const { pieces, things, bases, scale } = learnPlaces(lessons, plan);
  const [said, answered] = [writePlaces(pieces), writePlaces(things)];
  const units = said.units.map((unit, d) => (unit * answered.units[d]! * scale).toPrecision(4));
  const tables: Record<string, LearntTable> = {
    PIECES_OF_TALK: { bases: units.join(" "), pieces: [...known.keys()].join(" "), weights: said.weights },
    ANSWERS_TO_TALK: {
      bases: Array.from(bases, (base) => base.toFixed(2)).join(" "),
      pieces: ANSWER_NAMES.join(" "),
      weights: answered.weights,
    },
  };
  writeFileSync("src/features/mind/velmo/said/learnt/answerWeights.ts", writeTables(tables));
}
