import { type Listened, listen } from "../../src/features/mind/velmo/said/listen";
import { A_SOUND, FATES, likenessOfAnswer, readMoment, WORDS } from "../../src/features/mind/velmo/said/worth";
import { readJudged, readSaid, UNASKED } from "./asked";
import { type FateLesson, FateNet, type Judged } from "./fateNet";
import { writeTables } from "./learn";
import { textOf, writeRows } from "./netTables";

const LEARNT = "src/features/mind/velmo/said/learnt/fateWeights.ts";
const SHAPE = { words: WORDS.length, fates: FATES.length, middle: 64, epochs: 8 };
const ROWS = new Map(WORDS.map((words, row) => [words, row]));
const FATE_OF: Readonly<Record<string, number>> = { "+": 0, "-": 1, "!": 2 };

const readFates = (judged: string, heard: Listened): Judged[] =>
  readJudged(judged).map(({ name, words, sign }) => ({
    rows: [...new Set([name, words])].flatMap((one) => ROWS.get(one) ?? []),
    likeness: likenessOfAnswer(heard, name),
    fate: FATE_OF[sign] ?? -1,
  }));

/** So few judgements of an answer tell no more of it than what is known of all. */
const FEW = 20;

/**
 * The rows as they are read: what was learnt of an answer, by how many judged it, and in some words what sets these apart as well. What
 * nobody has judged yet counts as a sound.
 */
function settleRows(numbers: Float32Array, lessons: readonly FateLesson[]) {
  const width = numbers.length / WORDS.length;
  const sound = ROWS.get(A_SOUND)! * width;
  const counts = new Map<number, number>();
  for (const { judged } of lessons)
    for (const { rows } of judged) counts.set(rows[0]!, (counts.get(rows[0]!) ?? 0) + 1);
  for (const [row, words] of WORDS.entries()) {
    const answer = ROWS.get(words.split(":")[0]!)!;
    const count = counts.get(row) ?? 0;
    for (let at = 0; at < width; at += 1)
      if (answer === row && !count) numbers[row * width + at] = numbers[sound + at]!;
      else if (answer === row) numbers[row * width + at]! *= count / (count + FEW);
      else numbers[row * width + at]! += numbers[answer * width + at]!;
  }
}

/**
 * How far what the net of talk hears may be trusted: `npm run weigh fates`, after the talk. It learns from the evenings that the net
 * doesn't. `HELD=0` leaves out every other talk, to measure.
 */
export function weighFates() {
  const told = new Map<string, string[]>();
  const held = Number(process.env.HELD ?? -1);
  const lessons = readSaid().flatMap(({ sentence, talk, hers, judged, back }): FateLesson[] => {
    if (back !== UNASKED) return [];
    const before = told.get(talk) ?? [];
    told.set(talk, [...before, sentence]);
    const heard = Number(talk) % 2 === held ? null : listen([...before, sentence], hers);
    return heard ? [{ moment: readMoment(heard), judged: readFates(judged, heard) }] : [];
  });
  const net = new FateNet(
    SHAPE,
    lessons.filter(({ judged }) => judged.length),
  );
  net.learn();
  for (const numbers of [net.wordsBases.is, net.words.is]) settleRows(numbers, lessons);
  const layer = (bases: Float32Array, numbers: Float32Array) => ({
    bases: textOf(bases),
    ...writeRows(numbers, numbers.length / bases.length),
  });
  const tables = {
    FEELS_FATES: layer(net.feelsBases.is, net.feels.is),
    FATES_OF_WORDS: { names: WORDS.join(" "), ...layer(net.wordsBases.is, net.words.is) },
    LIKENESS: layer(net.likenessBases.is, net.likeness.is),
  };
  return { [LEARNT]: writeTables(tables) };
}
