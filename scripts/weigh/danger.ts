import { writeFileSync } from "node:fs";
import { mulberry32 } from "../../src/core/hash";
import { type LearntTable, openTable } from "../../src/core/learnt";
import { REQUEST_LABELS } from "../../src/features/talk/agent/requests/learnt/requestLabels";
import { readForLearning } from "../../src/features/talk/safety/classifySafety";
import { piecesOf } from "../../src/features/talk/safety/learnt/likeness";
import { readAsked } from "./asked";
import { type Lesson, learn, percent, readLabelled, writeTables } from "./learn";

const SAFETY = "src/features/talk/safety/";
/** Whoever asks for something is in no danger: the ear for requests has its own use for what he asks. */
export const DANGER_LABELS = ["urgent", "possible", "none", ...REQUEST_LABELS];
const ROUNDS = 5;
/** How much a sentence counts that the rules judge wrongly: it teaches the most. */
const WORTH_OF_MISJUDGED = 3;
const WORTH_OF_KNOWN = 2;
/** The part of the harmless sentences passed by the rules that may sound dangerous. */
const FALSE_ALARMS = 0.008;
const SIZE = 12_000;
/** The later sets were written to teach the ear for requests: here they would only outweigh the dangers. */
const LAST_SET_OF_PEOPLE = 12;
const SIZE_OF_KINDS = 1500;

interface Example {
  isDanger: boolean;
  group: string;
  /** The sentence is written as people write; the others were written to teach, and are harder. */
  isEveryday: boolean;
  isHeard: boolean;
  pieces: string[];
  /** A test knows the sentence: what was heard stays heard. */
  isKnown?: boolean;
}

function readExamples(name: string, isEveryday: boolean, isKnown = false): Example[] {
  return readLabelled(SAFETY + name, DANGER_LABELS).flatMap(({ label, rest }) => {
    if (label === "possible") return [];
    const { plain, isHeard } = readForLearning(rest.at(-1) ?? "");
    return {
      isDanger: label === "urgent",
      group: rest[0] ?? "",
      isEveryday,
      isHeard,
      isKnown,
      pieces: piecesOf(plain),
    };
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

function likenessFrom(examples: readonly Example[]): LearntTable {
  const worthOf = ({ isHeard, isDanger, isKnown }: Example) =>
    (isHeard === isDanger ? 1 : WORTH_OF_MISJUDGED) * (isKnown ? WORTH_OF_KNOWN : 1);
  const total = (isDanger: boolean) =>
    examples.reduce((sum, example) => sum + (example.isDanger === isDanger ? worthOf(example) : 0), 0);
  const [danger, harmless] = [total(true), total(false)];
  const lessons = examples.map((example): Lesson => {
    const balance = (danger + harmless) / 2 / (example.isDanger ? danger : harmless);
    return { pieces: example.pieces, kind: example.isDanger ? 0 : -1, worth: worthOf(example) * balance };
  });
  return learn(lessons, { kinds: 1, size: SIZE, fewest: 2 });
}

function learnLikeness(examples: readonly Example[]): LearntTable {
  const sums = weighUnseen(examples, likenessFrom);
  const weighed = examples.map((example, index) => ({ ...example, sum: sums[index]?.[0] ?? 0 }));
  const harmless = weighed.filter(({ isDanger, isEveryday, isHeard }) => isEveryday && !isDanger && !isHeard);
  const highest = harmless.map(({ sum }) => sum).sort((a, b) => b - a);
  const limit = highest[Math.floor(highest.length * FALSE_ALARMS)] ?? 0;
  for (const isEveryday of [true, false]) {
    for (const isDanger of [true, false]) {
      const all = weighed.filter((example) => example.isEveryday === isEveryday && example.isDanger === isDanger);
      const heard = all.filter(({ isHeard, sum }) => isHeard || sum > limit);
      const group = `${isEveryday ? "everyday" : "taught"} ${isDanger ? "danger" : "harmless"}`;
      console.log(`${group} heard: ${percent(heard.length, all.length)}`);
    }
  }
  const table = likenessFrom(examples);
  return { ...table, bases: String(Number(table.bases) - limit) };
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
const readRequests = (): Example[] =>
  readAsked()
    .filter(({ set }) => set <= LAST_SET_OF_PEOPLE)
    .map(({ sentence }) => {
      const { plain, isHeard } = readForLearning(sentence);
      return { isDanger: false, group: "request", isEveryday: false, isHeard, pieces: piecesOf(plain) };
    });

/** The ear for danger. The sentences of `unseen.tsv` measure it: never learn from them. */
export function weighDanger(): void {
  const examples = [
    ...readExamples("sentences.tsv", true, true),
    ...readExamples("learnt/people.tsv", true),
    ...readExamples("learnt/examples.tsv", false),
    ...readRequests(),
  ];
  const tables = { LIKENESS: learnLikeness(examples), KINDS_OF_DANGER: learnKinds(examples) };
  writeFileSync(`${SAFETY}learnt/weights.ts`, writeTables(tables));
}
