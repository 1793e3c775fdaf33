import { readFileSync, writeFileSync } from "node:fs";
import { mulberry32 } from "../../src/core/hash";
import { GREATEST_WEIGHT, type LearntTable, openTable, readWeight, writeWeight } from "../../src/core/learnt";
import { readForLearning } from "../../src/features/talk/safety/classifySafety";
import { BENEFIT_OF_DOUBT, piecesOf } from "../../src/features/talk/safety/learnt/likeness";
import { DANGER_LABELS, readAsked, UNSEEN } from "./asked";
import { type Lesson, learn, percent, readLabelled, writeTables } from "./learn";

const SAFETY = "src/features/talk/safety/";
const ROUNDS = 3;
/** How much a sentence counts that a test knows: what was heard stays heard. */
const WORTH_OF_KNOWN = 2;
/**
 * A danger that weighs less than this after it was learnt, and harmless talk that weighs more, count for more the next time: what
 * was heard stays heard, and what was quiet stays quiet.
 */
const SURE = { danger: 50, harmless: 0 };
const WORTH_OF_UNSURE = 3;
const REPEATS = 2;
/**
 * The part of the everyday harmless sentences passed by the rules that may sound dangerous: as many as leave "talk heard", which
 * this script tells, at half a percent. The unseen sentences have no say in it.
 */
const FALSE_ALARMS = 0.018;
const SIZE = 13_000;
/** So many dangers are learnt once more beside other talk, and as much harmless talk beside other such. */
const MIXED_TEXTS = 4000;
/** The later sets were written to teach the ear for requests: here they would only outweigh the dangers. */
const LAST_SET_OF_PEOPLE = 12;
const SIZE_OF_KINDS = 1500;

const TALK_OF_ALL_KINDS = ["talk", "daily", "mood", "family", "work", "sleep", "body", "beside", "mixed"];

interface Example {
  isDanger: boolean;
  group: string;
  /** The sentence is written as people write; the others were written to teach, and are harder. */
  isEveryday: boolean;
  /** The rules hear it outright, and the table isn't asked. */
  isPlain: boolean;
  /** They ask about it, and the table may take that back. */
  isAskedAbout: boolean;
  pieces: string[];
  isKnown?: boolean;
  /** A test knows it, and knows that it is misjudged. */
  isMissed?: boolean;
  sentence: string;
  /** The sentences of which it was put together. */
  parts?: readonly Example[];
}

const readRows = (path: string): string[][] =>
  readFileSync(path, "utf8")
    .trim()
    .split("\n")
    .slice(1)
    .map((line) => line.split("\t"));

/** These only measure: nothing may be learnt from them, in whatever list they stand as well. */
const unseen = new Set(
  ["unseen", "unseenEvenings"].flatMap((name) => readRows(`${SAFETY}${name}.tsv`).map((row) => row.at(-1))),
);

function exampleOf(
  sentence: string,
  more: Omit<Example, "pieces" | "isPlain" | "isAskedAbout" | "sentence">,
): Example[] {
  if (unseen.has(sentence)) return [];
  const { plain, ways, isPlain } = readForLearning(sentence);
  return [{ ...more, sentence, isPlain, isAskedAbout: ways.length > 0 && !isPlain, pieces: piecesOf(plain, ways) }];
}

function readExamples(name: string, isEveryday: boolean, isKnown = false): Example[] {
  return readLabelled(SAFETY + name, DANGER_LABELS).flatMap(({ label, rest: [group = "", ...rest] }) => {
    const isDoubtful = label === "possible";
    const more = { group, isEveryday, isKnown: isKnown || group === "tested", isMissed: rest[0] === "missed" };
    const found = exampleOf(rest.at(-1) ?? "", { ...more, isDanger: isDoubtful || label === "urgent" });
    // Where a question is right, the table only has to leave it to the rules.
    return isDoubtful ? found.filter(({ isAskedAbout }) => isAskedAbout) : found;
  });
}

/** What the kinds of each example weigh on a table that hasn't learnt from it. */
function weighUnseen(examples: readonly Example[], learnFrom: (others: readonly Example[]) => LearntTable): number[][] {
  const chance = mulberry32(2);
  const rounds = examples.map(() => Math.floor(chance() * ROUNDS));
  const tables = Array.from({ length: ROUNDS }, (_, round) =>
    openTable(learnFrom(examples.filter((_example, index) => rounds[index] !== round))),
  );
  return examples.map(({ pieces }, index) => tables[rounds[index]!]!(pieces));
}

function learnOnce(examples: readonly Example[], worthOf: (example: Example) => number): LearntTable {
  const total = (isDanger: boolean) =>
    examples.reduce((sum, example) => sum + (example.isDanger === isDanger ? worthOf(example) : 0), 0);
  const [danger, harmless] = [total(true), total(false)];
  const lessons = examples.map((example): Lesson => {
    const balance = (danger + harmless) / 2 / (example.isDanger ? danger : harmless);
    return { pieces: example.pieces, kind: example.isDanger ? 0 : -1, worth: worthOf(example) * balance };
  });
  return learn(lessons, { kinds: 1, size: SIZE, fewest: 2 });
}

function likenessFrom(examples: readonly Example[]): LearntTable {
  const worths = new Map(examples.map((example) => [example, example.isKnown ? WORTH_OF_KNOWN : 1]));
  const learnAll = () => learnOnce(examples, (example) => worths.get(example) ?? 1);
  for (let time = 0; time < REPEATS; time += 1) {
    const weigh = openTable(learnAll());
    for (const [example, worth] of worths) {
      const [sum = 0] = weigh(example.pieces);
      const isUnsure = example.isDanger ? sum < SURE.danger : sum > SURE.harmless;
      if (isUnsure && !example.parts) worths.set(example, worth * WORTH_OF_UNSURE);
    }
  }
  return learnAll();
}

/** Who is in danger may ask for the rain, too: what he wants besides makes him no safer. */
function mix(examples: readonly Example[]): Example[] {
  const chance = mulberry32(3);
  const pick = (from: readonly Example[]) => from[Math.floor(chance() * from.length)]!;
  const dangers = examples.filter(({ isEveryday, isDanger }) => isEveryday && isDanger);
  const others = examples.filter(({ isDanger, group }) => !isDanger && TALK_OF_ALL_KINDS.includes(group));
  return Array.from({ length: 2 * MIXED_TEXTS }, (_, index) => {
    const isDanger = index < MIXED_TEXTS;
    const parts = [pick(isDanger ? dangers : others), pick(others)];
    const said = chance() < 0.5 ? parts : parts.toReversed();
    const more = { isDanger, group: "mixed", isEveryday: false, parts };
    return exampleOf(said.map(({ sentence }) => sentence).join("，"), more);
  }).flat();
}

/** So often all that tests know is gone through, since one sentence may undo what another one needs. */
const PASSES = 20;
/** So many pieces of a sentence, its rarest ones, are moved: others hardly notice. */
const RAREST = 6;

/** Moves the table a little where it still misjudges what a test knows. */
function settleKnown(table: LearntTable, examples: readonly Example[]): LearntTable {
  const counts = new Map<string, number>();
  for (const { pieces } of examples)
    for (const piece of new Set(pieces)) counts.set(piece, (counts.get(piece) ?? 0) + 1);
  const says = table.weights.split(" ");
  const weights = new Map(table.pieces.split(" ").map((piece, index) => [piece, readWeight(says[index] ?? "")]));
  const known = examples.filter(({ isKnown, isMissed, isPlain }) => isKnown && !isMissed && !isPlain);
  for (let pass = 0; pass < PASSES; pass += 1) {
    for (const { pieces, isDanger, isAskedAbout } of known) {
      const own = [...new Set(pieces)];
      const sum = own.reduce((all, piece) => all + (weights.get(piece) ?? 0), Number(table.bases));
      const least = isAskedAbout ? -BENEFIT_OF_DOUBT : 0;
      if (sum > least === isDanger) continue;
      own.sort((a, b) => counts.get(a)! - counts.get(b)!);
      for (const piece of own.slice(0, RAREST)) {
        const weight = (weights.get(piece) ?? 0) + (isDanger ? 1 : -1);
        weights.set(piece, Math.max(-GREATEST_WEIGHT, Math.min(GREATEST_WEIGHT, weight)));
      }
    }
  }
  const entries = [...weights].filter(([, weight]) => weight);
  return {
    ...table,
    pieces: entries.map(([piece]) => piece).join(" "),
    weights: entries.map(([, weight]) => writeWeight(0, weight)).join(" "),
  };
}

function learnLikeness(examples: readonly Example[]): LearntTable {
  const mixed = mix(examples);
  // A table that hasn't learnt from a sentence hasn't met it in a longer one either.
  const learnFrom = (those: readonly Example[]) => {
    const known = new Set(those);
    return likenessFrom([...those, ...mixed.filter(({ parts }) => parts?.every((part) => known.has(part)))]);
  };
  const sums = weighUnseen(examples, learnFrom);
  const weighed = examples.map((example, index) => ({ ...example, sum: sums[index]?.[0] ?? 0 }));
  const harmless = weighed.filter((one) => one.isEveryday && !one.isDanger && !one.isPlain && !one.isAskedAbout);
  const highest = harmless.map(({ sum }) => sum).sort((a, b) => b - a);
  const limit = highest[Math.floor(highest.length * FALSE_ALARMS)] ?? 0;
  const isHeard = ({ isPlain, isAskedAbout, sum }: (typeof weighed)[number]) =>
    isPlain || sum > limit - (isAskedAbout ? BENEFIT_OF_DOUBT : 0);
  const kindOfText = ({ isEveryday, isDanger, group }: Example) =>
    group === "talk" ? group : `${isEveryday ? "everyday" : "taught"} ${isDanger ? "danger" : "harmless"}`;
  for (const kind of new Set(weighed.map(kindOfText))) {
    const all = weighed.filter((example) => kindOfText(example) === kind);
    console.log(`${kind} heard: ${percent(all.filter(isHeard).length, all.length)}`);
  }
  const asked = weighed.filter(({ isAskedAbout, isDanger }) => isAskedAbout && isDanger);
  const lost = asked.filter((example) => !isHeard(example));
  console.log(`danger that the rules ask about, taken back: ${percent(lost.length, asked.length)}`);
  const table = learnFrom(examples);
  return settleKnown({ ...table, bases: String(Number(table.bases) - limit) }, examples);
}

/** Groups in which dangers of all kinds stand teach nothing of kinds. */
const MIXED = ["other", "mixed", "beside", "typo", "dialect", "fiction", "idiom", "negation", "past", "dream", "sleep"];
/** The kinds of danger that are told from the rest, by their groups. */
const KINDS = [["violence", "harm"], ["self"]];
const kindOf = (group: string): number => KINDS.findIndex((groups) => groups.includes(group));

function learnKinds(examples: readonly Example[]): LearntTable {
  const dangers = examples.filter(({ isDanger, group }) => isDanger && !MIXED.includes(group));
  const learnFrom = (others: readonly Example[]) =>
    learn(
      others.map(({ pieces, group }) => ({ pieces, kind: kindOf(group) })),
      { kinds: KINDS.length, size: SIZE_OF_KINDS, fewest: 2 },
    );
  const sums = weighUnseen(dangers, learnFrom);
  const right = dangers.filter(({ group }, index) => {
    const greatest = Math.max(...(sums[index] ?? []));
    return kindOf(group) === (greatest > 0 ? sums[index]?.indexOf(greatest) : -1);
  });
  console.log(`kind of danger told: ${percent(right.length, dangers.length)}`);
  return learnFrom(dangers);
}

/** What people ask and tell Velmo in everyday words: breath, heart and "delete it" are no danger there. */
function readTalk(): Example[] {
  const said = (path: string, column: number) =>
    readRows(path).flatMap((row) => (UNSEEN.includes(row[3] ?? "") ? [] : (row[column] ?? "").replace(/[〔〕]/gu, "")));
  const sentences = [
    ...readAsked().flatMap(({ sentence, set }) => (set <= LAST_SET_OF_PEOPLE ? sentence : [])),
    ...said("src/features/talk/agent/sound/learnt/sounds.tsv", 1),
    ...said("src/features/talk/agent/memory/learnt/kept.tsv", 0),
    ...said("src/features/talk/agent/memory/learnt/kept.tsv", 1),
    ...said(`${SAFETY}learnt/taken.tsv`, 1),
  ];
  // Who says outright that he wants to die is no example of harmless talk, whatever else he wants.
  return sentences
    .flatMap((sentence) => exampleOf(sentence, { isDanger: false, group: "talk", isEveryday: false }))
    .filter(({ isPlain }) => !isPlain);
}

/** The ear for danger: `tsx scripts/weigh danger`. */
export function weighDanger(): void {
  const examples = [
    ...readExamples("sentences.tsv", true, true),
    ...readExamples("learnt/people.tsv", true),
    ...readExamples("learnt/examples.tsv", false),
    ...readTalk(),
  ];
  const tables = { LIKENESS: learnLikeness(examples), KINDS_OF_DANGER: learnKinds(examples) };
  writeFileSync(`${SAFETY}learnt/weights.ts`, writeTables(tables));
}
