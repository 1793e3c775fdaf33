import { readFileSync, writeFileSync } from "node:fs";
import { readForLearning } from "../src/features/talk/safety/classifySafety";
import { NOTHING, piecesOf } from "../src/features/talk/safety/learnt/likeness";

/**
 * Learns from labelled sentences which pieces of text people in danger write and others don't, and writes the tables that
 * `learnt/likeness.ts` reads: `tsx scripts/weighDanger.ts`. How well they do with new sentences is told by five rounds, each
 * judged by what the other four fifths taught. The sentences of `unseen.tsv` measure the whole: never learn from them.
 */
const SAFETY = "src/features/talk/safety/";
const ROUNDS = 5;
const EPOCHS = 12;
const STEP = 0.3;
const DECAY = 1e-4;
/** A text has many pieces: unscaled, the first of them would settle it. */
const SCALE = 0.15;
/** What the rules judge wrongly teaches the most. */
const WORTH_OF_MISJUDGED = 3;
/** So many of the harmless sentences that the rules pass may sound dangerous. */
const FALSE_ALARMS = 0.024;
const SIZE = 34_000;
const SIZE_OF_KIND = 2000;
/** Weights are kept as whole numbers, so many to one, and none beyond the greatest. */
const FINENESS = 25;
const GREATEST = 28;

interface Example {
  isDanger: boolean;
  group: string;
  /** As people write; the others were written to teach, and are harder. */
  isEveryday: boolean;
  isHeard: boolean;
  pieces: number[];
}

interface Lesson {
  pieces: number[];
  isSo: boolean;
  worth: number;
}

interface Scale {
  base: number;
  weights: Float64Array;
}

function readExamples(name: string, isEveryday: boolean): Example[] {
  const lines = readFileSync(SAFETY + name, "utf8")
    .trim()
    .split("\n")
    .slice(1);
  return lines.flatMap((line) => {
    const [label, group = "", ...rest] = line.split("\t");
    const sentence = rest.at(-1) ?? "";
    if (label === "possible") return [];
    const { plain, isHeard } = readForLearning(sentence);
    return { isDanger: label === "urgent", group, isEveryday, isHeard, pieces: piecesOf(plain) };
  });
}

/** The same order each time, so that the same sentences make the same table. */
function createChance(): (below: number) => number {
  let state = 1;
  return (below) => {
    state = (Math.imul(state, 1103515245) + 12345) & 0x7fffffff;
    return (state >> 8) % below;
  };
}

function shuffle(count: number, chance: (below: number) => number): number[] {
  const order = Array.from({ length: count }, (_, index) => index);
  for (let last = count - 1; last > 0; last -= 1) {
    const other = chance(last + 1);
    [order[last], order[other]] = [order[other] ?? 0, order[last] ?? 0];
  }
  return order;
}

const sumOf = ({ base, weights }: Scale, pieces: readonly number[]): number =>
  pieces.reduce((sum, piece) => sum + (weights[piece % weights.length] ?? 0), base);

/** Logistic regression, one sentence after another; each weight moves the less the more it has moved. */
function learn(lessons: readonly Lesson[], size: number): Scale {
  const chance = createChance();
  const scale: Scale = { base: 0, weights: new Float64Array(size) };
  const moved = new Float64Array(size).fill(0.01);
  let baseMoved = 0.01;
  const worthOf = (isSo: boolean) =>
    lessons.filter((lesson) => lesson.isSo === isSo).reduce((sum, lesson) => sum + lesson.worth, 0);
  const [yes, no] = [worthOf(true), worthOf(false)];
  for (let epoch = 0; epoch < EPOCHS; epoch += 1) {
    for (const index of shuffle(lessons.length, chance)) {
      const { pieces, isSo, worth } = lessons[index]!;
      const belief = 1 / (1 + Math.exp(-sumOf(scale, pieces)));
      const error = ((belief - Number(isSo)) * worth * (yes + no)) / 2 / (isSo ? yes : no);
      for (const piece of pieces) {
        const place = piece % size;
        const slope = error * SCALE + (DECAY * scale.weights[place]!) / SCALE;
        moved[place]! += slope * slope;
        scale.weights[place]! -= (STEP * SCALE * slope) / Math.sqrt(moved[place]!);
      }
      baseMoved += error * error;
      scale.base -= (STEP * error) / Math.sqrt(baseMoved);
    }
  }
  const whole = (weight: number) => Math.max(-GREATEST, Math.min(GREATEST, Math.round(weight * FINENESS)));
  return { base: Math.round(scale.base * FINENESS), weights: scale.weights.map(whole) };
}

/** What each example weighs on a scale that hasn't learnt from it. */
function weighUnseen(examples: readonly Example[], learnFrom: (others: readonly Example[]) => Scale): number[] {
  const chance = createChance();
  const rounds = examples.map(() => chance(ROUNDS));
  const scales = Array.from({ length: ROUNDS }, (_, round) =>
    learnFrom(examples.filter((_example, index) => rounds[index] !== round)),
  );
  return examples.map(({ pieces }, index) => sumOf(scales[rounds[index]!]!, pieces));
}

const percent = (part: readonly unknown[], whole: readonly unknown[]) =>
  `${((100 * part.length) / whole.length).toFixed(1)} % of ${whole.length}`;

function learnLikeness(examples: readonly Example[]): Scale {
  const learnFrom = (others: readonly Example[]) =>
    learn(
      others.map(({ pieces, isDanger, isHeard }) => {
        return { pieces, isSo: isDanger, worth: isHeard === isDanger ? 1 : WORTH_OF_MISJUDGED };
      }),
      SIZE,
    );
  const sums = weighUnseen(examples, learnFrom);
  const weighed = examples.map((example, index) => ({ ...example, sum: sums[index] ?? 0 }));
  const harmless = weighed.filter(({ isDanger, isEveryday, isHeard }) => isEveryday && !isDanger && !isHeard);
  const highest = harmless.map(({ sum }) => sum).sort((a, b) => b - a);
  const limit = highest[Math.floor(highest.length * FALSE_ALARMS)] ?? 0;
  for (const isEveryday of [true, false]) {
    for (const isDanger of [true, false]) {
      const all = weighed.filter((example) => example.isEveryday === isEveryday && example.isDanger === isDanger);
      const heard = all.filter(({ isHeard, sum }) => isHeard || sum > limit);
      console.log(isEveryday ? "everyday" : "taught", isDanger ? "danger" : "harmless", "heard:", percent(heard, all));
    }
  }
  const { base, weights } = learnFrom(examples);
  return { base: base - limit, weights };
}

/** Groups in which dangers of all kinds stand teach nothing of kinds. */
const MIXED = ["other", "beside", "typo", "dialect", "fiction", "idiom", "negation", "past", "dream", "sleep"];

function learnKind(examples: readonly Example[], groups: readonly string[]): Scale {
  const dangers = examples.filter(({ isDanger, group }) => isDanger && !MIXED.includes(group));
  const learnFrom = (others: readonly Example[]) =>
    learn(
      others.map(({ pieces, group }) => ({ pieces, isSo: groups.includes(group), worth: 1 })),
      SIZE_OF_KIND,
    );
  const sums = weighUnseen(dangers, learnFrom);
  const right = dangers.filter(({ group }, index) => groups.includes(group) === (sums[index] ?? 0) > 0);
  console.log(groups[0], "told from other dangers:", percent(right, dangers));
  return learnFrom(dangers);
}

function write(name: string, { base, weights }: Scale): string {
  const letters = [...weights].map((weight) => String.fromCharCode(NOTHING + weight)).join("");
  return `\nexport const ${name} = {\n  base: ${base},\n  weights:\n    "${letters}",\n};\n`;
}

const examples = [...readExamples("sentences.tsv", true), ...readExamples("learnt/examples.tsv", false)];
const file = [
  "// Written by scripts/weighDanger.ts: change the sentences it learns from, not this.\n",
  write("LIKENESS", learnLikeness(examples)),
  write("OF_VIOLENCE", learnKind(examples, ["violence", "harm"])),
  write("OF_DESPAIR", learnKind(examples, ["self"])),
].join("");
writeFileSync(`${SAFETY}learnt/weights.ts`, file);
console.log(`${(file.length / 1000).toFixed(1)} KB`);
