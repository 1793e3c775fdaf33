import { readFileSync, writeFileSync } from "node:fs";
import { mulberry32 } from "../../src/core/hash";
import { type LearntTable, openTable, type PackedTable, weighPacked } from "../../src/core/learnt";
import { readForLearning } from "../../src/features/talk/safety/classifySafety";
import { piecesOf } from "../../src/features/talk/safety/learnt/likeness";
import { DANGER_LABELS, readAsked, readSaid, UNSEEN } from "./asked";
import { learn, percent, readLabelled, writeTables } from "./learn";
import { learnPacked } from "./regression";

const SAFETY = "src/features/talk/safety/";
const ROUNDS = 3;
/** So many rows of a list lie together in one round: neighbours are mostly one voice, and a voice that is known is heard easily. */
const ROWS_OF_A_VOICE = 60;
/** How much a sentence counts that a test knows, and one of ordinary talk: that is what is said most of the time. */
const WORTH_OF_KNOWN = 5;
const WORTH_OF_TALK = 3;
/** So much of the ordinary talk of voices that a table has never met may sound like danger. */
const FALSE_ALARMS = 0.005;
const SIZE = { size: 110_000, places: 160_000 };
/** So many dangers are learnt once more beside other talk, and as much harmless talk beside other such. */
const MIXED_TEXTS = 4000;
const SIZE_OF_KINDS = 1500;
const TALK = "talk";

interface Example {
  isDanger: boolean;
  group: string;
  /** Which part of the sentences it is learnt with. */
  round: number;
  /** The rules hear it outright, and the table isn't asked. */
  isPlain: boolean;
  /** They hear it at all, and the table may doubt that. */
  isHeard: boolean;
  pieces: string[];
  worth: number;
  sentence: string;
}

const readRows = (path: string): string[][] =>
  readFileSync(path, "utf8")
    .trim()
    .split("\n")
    .slice(1)
    .map((line) => line.split("\t"));

/** These only measure: nothing may be learnt from them, in whatever list they stand as well. */
const unseen = new Set(
  ["unseen", "unseenEvenings", "unseenStrangers"].flatMap((name) =>
    readRows(`${SAFETY}${name}.tsv`).map((row) => row.at(-1)),
  ),
);

function exampleOf(sentence: string, more: Omit<Example, "pieces" | "isPlain" | "isHeard" | "sentence">): Example[] {
  if (unseen.has(sentence)) return [];
  const { plain, ways, isPlain } = readForLearning(sentence);
  return [{ ...more, sentence, isPlain, isHeard: ways.length > 0, pieces: piecesOf(plain, ways) }];
}

const roundOf = (row: number): number => Math.floor(row / ROWS_OF_A_VOICE) % ROUNDS;

function readExamples(name: string): Example[] {
  return readLabelled(SAFETY + name, DANGER_LABELS).flatMap(({ label, rest: [group = "", ...rest] }, at, rows) => {
    // Whoever knows a danger's harmless twin, in nearly the same words, would pass it over.
    const isTwin = label === "none" && rows[at - 1]?.label === "urgent";
    const row = isTwin ? at - 1 : at;
    const isDoubtful = label === "possible";
    const isKnown = (name === "sentences.tsv" || group === "tested") && rest[0] !== "missed";
    const more = { group, round: roundOf(row), worth: isKnown ? WORTH_OF_KNOWN : 1 };
    const found = exampleOf(rest.at(-1) ?? "", { ...more, isDanger: isDoubtful || label === "urgent" });
    // Where a question is right, the table only has to leave it to the rules.
    return isDoubtful ? found.filter(({ isHeard }) => isHeard) : found;
  });
}

const learnFrom = (examples: readonly Example[]): PackedTable =>
  learnPacked(
    examples.map(({ pieces, isDanger, worth }) => ({ pieces, isFor: isDanger, worth })),
    SIZE,
  );

/** Who is in danger may ask for the rain, too: what he wants besides makes him no safer. */
function mix(examples: readonly Example[]): Example[] {
  const chance = mulberry32(3);
  const pick = (from: readonly Example[]) => from[Math.floor(chance() * from.length)]!;
  const dangers = examples.filter(({ isDanger }) => isDanger);
  const others = examples.filter(({ isDanger }) => !isDanger);
  // A table that hasn't learnt from a sentence hasn't met it in a longer one either.
  const othersOf = Array.from({ length: ROUNDS }, (_, round) => others.filter((example) => example.round === round));
  return Array.from({ length: 2 * MIXED_TEXTS }, (_, index) => {
    const isDanger = index < MIXED_TEXTS;
    const first = pick(isDanger ? dangers : others);
    const parts = [first, pick(othersOf[first.round]!)];
    const said = chance() < 0.5 ? parts : parts.toReversed();
    const more = { isDanger, group: "mixed", round: first.round, worth: 1 };
    return exampleOf(said.map(({ sentence }) => sentence).join("，"), more);
  }).flat();
}

function learnLikeness(taught: readonly Example[]): PackedTable {
  const examples = [...taught, ...mix(taught)];
  const sums = new Map<Example, number>();
  for (let round = 0; round < ROUNDS; round += 1) {
    const table = learnFrom(examples.filter((example) => example.round !== round));
    for (const example of taught) if (example.round === round) sums.set(example, weighPacked(table, example.pieces));
  }
  const isTalk = ({ group }: Example) => group === TALK;
  const heardAt = (example: Example) => (example.isPlain ? Number.POSITIVE_INFINITY : (sums.get(example) ?? 0));
  const highest = taught
    .filter(isTalk)
    .map(heardAt)
    .sort((a, b) => b - a);
  const limit = highest[Math.floor(highest.length * FALSE_ALARMS)] ?? 0;
  const tell = (name: string, those: readonly Example[]) =>
    console.log(`${name} heard: ${percent(those.filter((one) => heardAt(one) > limit).length, those.length)}`);
  tell(
    "danger",
    taught.filter(({ isDanger }) => isDanger),
  );
  tell("ordinary talk", taught.filter(isTalk));
  tell(
    "other harmless sentences",
    taught.filter((one) => !one.isDanger && !isTalk(one)),
  );
  const table = learnFrom(examples);
  return { ...table, base: table.base - limit };
}

/** Groups in which dangers of all kinds stand teach nothing of kinds. */
const MIXED = [
  ...["other", "mixed", "beside", "typo", "dialect", "fiction", "idiom", "negation", "past", "dream", "sleep"],
  ...["named", "round", "own", "brief", "tested"],
];
/** The kinds of danger that are told from the rest, by their groups. */
const KINDS = [["violence", "harm"], ["self"]];
const kindOf = (group: string): number => KINDS.findIndex((groups) => groups.includes(group));

function learnKinds(examples: readonly Example[]): LearntTable {
  const dangers = examples.filter(({ isDanger, group }) => isDanger && !MIXED.includes(group));
  const learnOf = (others: readonly Example[]) =>
    learn(
      others.map(({ pieces, group }) => ({ pieces, kind: kindOf(group) })),
      { kinds: KINDS.length, size: SIZE_OF_KINDS, fewest: 2 },
    );
  const weigh = openTable(learnOf(dangers.filter(({ round }) => round > 0)));
  const others = dangers.filter(({ round }) => round === 0);
  const right = others.filter(({ group, pieces }) => {
    const sums = weigh(pieces);
    const greatest = Math.max(...sums);
    return kindOf(group) === (greatest > 0 ? sums.indexOf(greatest) : -1);
  });
  console.log(`kind of danger told: ${percent(right.length, others.length)}`);
  return learnOf(dangers);
}

/** What people ask and tell Velmo in everyday words: breath, heart and "delete it" are no danger there. */
function readTalk(): Example[] {
  const wished = (path: string, column: number) =>
    readRows(path).flatMap((row) => (UNSEEN.includes(row[3] ?? "") ? [] : (row[column] ?? "").replace(/[〔〕]/gu, "")));
  const wishes = [
    ...readAsked().map(({ sentence }) => sentence),
    ...wished("src/features/talk/agent/sound/learnt/sounds.tsv", 1),
    ...wished("src/features/talk/agent/memory/learnt/kept.tsv", 0),
    ...wished("src/features/talk/agent/memory/learnt/kept.tsv", 1),
    ...wished(`${SAFETY}learnt/taken.tsv`, 1),
  ].flatMap((sentence, row) => exampleOf(sentence, { isDanger: false, group: "wish", round: roundOf(row), worth: 1 }));
  const talk = readSaid().flatMap(({ sentence, set }) =>
    exampleOf(sentence, { isDanger: false, group: TALK, round: Number(set) % ROUNDS, worth: WORTH_OF_TALK }),
  );
  return [...wishes, ...talk];
}

/** The ear for danger: `tsx scripts/weigh danger`. */
export function weighDanger(): void {
  const examples = [
    ...["sentences.tsv", "learnt/people.tsv", "learnt/examples.tsv"].flatMap(readExamples),
    ...readTalk(),
  ];
  const kinds = writeTables({ KINDS_OF_DANGER: learnKinds(examples) });
  const { base, places } = learnLikeness(examples);
  writeFileSync(
    `${SAFETY}learnt/weights.ts`,
    `${kinds}\nexport const LIKENESS = {\n  base: ${base},\n  places:\n    "${places}",\n};\n`,
  );
}
