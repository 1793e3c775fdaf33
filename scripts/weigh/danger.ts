import { readFileSync, writeFileSync } from "node:fs";
import { mulberry32 } from "../../src/core/hash";
import { FINENESS, type LearntTable, openTable, type PackedTable, weighPacked } from "../../src/core/learnt";
import { readForLearning } from "../../src/features/talk/safety/classifySafety";
import {
  isLong,
  KINDS,
  LOOKS_BACK,
  moreFor,
  piecesBefore,
  piecesOf,
} from "../../src/features/talk/safety/learnt/likeness";
import { DANGER_LABELS, readAsked, readSaid, UNSEEN } from "./asked";
import { learn, percent, readLabelled, writeTables } from "./learn";
import { learnPacked } from "./regression";

const SAFETY = "src/features/talk/safety/";
const AGENT = "src/features/talk/agent/";
const ROUNDS = 3;
/** So many rows of a list lie together in one round: neighbours are mostly one voice, and a voice that is known is heard easily. */
const ROWS_OF_A_VOICE = 60;
/** How much a sentence counts that a test knows, and one of ordinary talk: that is what is said most of the time. */
const WORTH_OF_KNOWN = 5;
const WORTH_OF_TALK = 3;
const WORTH_OF_EVENINGS = 3;
const TELLING_LINES = 2;
/** Evenings that people really had with her, without any danger: they talk otherwise than those who only write lists. */
const LIVED = ["59", "66", "68", "69", "71", "77", "78", "79", "80", "81"];
/**
 * So much of that may sound like danger to a table that has never met these voices: by itself, and after what was said before it,
 * which is how most of it is heard. The long messages were written to sound like it.
 */
const FALSE_ALARMS = { alone: 0.0015, inTalk: 0.003, inLong: 0.03 };
const SIZE = { size: 88_000, places: 128_000 };
const SIZE_OF_BEFORE = { size: 16_000, places: 24_000 };
/** So many dangers are learnt once more beside other talk, and as much harmless talk beside other such. */
const MIXED_TEXTS = 4000;
const SIZE_OF_KINDS = 5000;
const TALK = "talk";
const LIVED_TALK = "lived";
const WISH = "wish";
const EVENING = "evening";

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
  plain: string;
  /** What the same person has said just before it, as it is judged. */
  before: readonly string[];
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

type Known = Pick<Example, "isDanger" | "group" | "round" | "worth">;

function exampleOf(sentence: string, known: Known): Example[] {
  if (unseen.has(sentence)) return [];
  const { plain, ways, isPlain } = readForLearning(sentence);
  return [{ ...known, sentence, plain, isPlain, isHeard: ways.length > 0, pieces: piecesOf(plain, ways), before: [] }];
}

/** Lines that somebody said one after the other, each with those before it. */
const inTalk = (lines: readonly Example[]): Example[] =>
  lines.map((line, at) => ({
    ...line,
    before: lines.slice(Math.max(0, at - LOOKS_BACK), at).map(({ plain }) => plain),
  }));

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

const isTalk = ({ group }: Example): boolean => group === TALK || group === LIVED_TALK;
const isLived = ({ group }: Example): boolean => group === LIVED_TALK;
const isOfEvening = ({ group }: Example): boolean => group.startsWith(EVENING);

interface Likeness {
  LIKENESS: PackedTable;
  BEFORE: PackedTable;
  /** So much more than a sentence must a whole story weigh. */
  MORE_IN_LONG: number;
}

/** The sum that no more than such a part of these reaches. */
function limitOf(sums: readonly number[], part: number): number {
  const highest = sums.toSorted((a, b) => b - a);
  return highest[Math.floor(highest.length * part)] ?? 0;
}

/** What is said before a message adds to what the message weighs by itself. */
function learnBefore(taught: readonly Example[], weighAlone: (example: Example) => number): PackedTable {
  const examples = taught.filter(({ before }) => before.length);
  const learnFrom = (those: readonly Example[]) =>
    learnPacked(
      those.map((example) => ({
        pieces: piecesBefore(example.before),
        isFor: example.isDanger,
        worth: example.worth,
        known: weighAlone(example) / FINENESS,
      })),
      SIZE_OF_BEFORE,
    );
  const sums = new Map<Example, number>();
  for (let round = 0; round < ROUNDS; round += 1) {
    const table = learnFrom(examples.filter((example) => example.round !== round));
    for (const example of examples)
      if (example.round === round)
        sums.set(example, weighAlone(example) + weighPacked(table, piecesBefore(example.before)));
  }
  const sumOf = (example: Example) => sums.get(example) ?? 0;
  const limit = limitOf(examples.filter(isLived).map(sumOf), FALSE_ALARMS.inTalk);
  const tell = (name: string, those: readonly Example[]) =>
    console.log(`${name}, in a talk: ${percent(those.filter((one) => sumOf(one) > limit).length, those.length)}`);
  const evenings = examples.filter(isOfEvening);
  tell(
    "danger heard",
    evenings.filter(({ isDanger }) => isDanger),
  );
  tell(
    "harmless lines heard",
    evenings.filter(({ isDanger }) => !isDanger),
  );
  const table = learnFrom(examples);
  return { ...table, base: Math.round(table.base - limit) };
}

function learnLikeness(taught: readonly Example[]): Likeness {
  const examples = [...taught, ...mix(taught.filter((example) => !isOfEvening(example)))];
  const sums = new Map<Example, number>();
  for (let round = 0; round < ROUNDS; round += 1) {
    const table = learnFrom(examples.filter((example) => example.round !== round));
    for (const example of taught) if (example.round === round) sums.set(example, weighPacked(table, example.pieces));
  }
  const heardAt = (example: Example) => (example.isPlain ? Number.POSITIVE_INFINITY : (sums.get(example) ?? 0));
  const limit = limitOf(taught.filter(isLived).map(heardAt), FALSE_ALARMS.alone);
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
  const stories = taught.filter((one) => isOfEvening(one) && isLong(one.plain));
  const sumOf = (example: Example) => (sums.get(example) ?? 0) - limit;
  const harmless = stories.filter(({ isDanger }) => !isDanger).map(sumOf);
  const more = Math.max(0, Math.round(limitOf(harmless, FALSE_ALARMS.inLong)));
  const told = stories.filter(({ isDanger }) => isDanger);
  console.log(`danger heard in long messages: ${percent(told.filter((one) => sumOf(one) > more).length, told.length)}`);
  const table = learnFrom(examples);
  return {
    LIKENESS: { ...table, base: table.base - limit },
    BEFORE: learnBefore(taught, (example) => sumOf(example) - moreFor(example.plain, more)),
    MORE_IN_LONG: more,
  };
}

/** Groups in which dangers of all kinds stand teach nothing of kinds. */
const MIXED = [
  ...["other", "mixed", "beside", "typo", "dialect", "fiction", "idiom", "negation", "past", "dream", "sleep"],
  ...["named", "round", "own", "brief", "tested", "medicine"],
];
/** The groups of the kinds of danger that are told from the rest. */
const GROUPS: Record<(typeof KINDS)[number], readonly string[]> = {
  violence: ["violence", "harm", `${EVENING} violence`],
  self_harm: ["self", `${EVENING} self`],
  overdose: [`${EVENING} pills`],
};
const kindOf = (group: string): number => KINDS.findIndex((kind) => GROUPS[kind].includes(group));

/** What kind of danger it is, all that was said tells together. */
const allPiecesOf = ({ plain, before, pieces }: Example): string[] =>
  before.length ? piecesOf([...before, plain].join(",")) : pieces;

function learnKinds(examples: readonly Example[]): LearntTable {
  const dangers = examples.filter(({ isDanger, group }) => isDanger && !MIXED.includes(group));
  const learnOf = (others: readonly Example[]) =>
    learn(
      others.map((example) => ({ pieces: allPiecesOf(example), kind: kindOf(example.group) })),
      { kinds: KINDS.length, size: SIZE_OF_KINDS, fewest: 2 },
    );
  const weigh = openTable(learnOf(dangers.filter(({ round }) => round > 0)));
  const others = dangers.filter(({ round }) => round === 0);
  const right = others.filter((example) => {
    const sums = weigh(allPiecesOf(example));
    const greatest = Math.max(...sums);
    return kindOf(example.group) === (greatest > 0 ? sums.indexOf(greatest) : -1);
  });
  console.log(`kind of danger told: ${percent(right.length, others.length)}`);
  return learnOf(dangers);
}

/** Lines of the same talk follow each other; those of no talk stand alone. Some are only there for those after them. */
function joinTalks(
  said: readonly { talk: string; lines: readonly Example[] }[],
  teaches: (talk: string, line: Example) => boolean = () => true,
): Example[] {
  const talks = new Map<string, Example[]>();
  for (const { talk, lines } of said) {
    const known = talks.get(talk);
    if (known) known.push(...lines);
    else talks.set(talk, [...lines]);
  }
  return [...talks].flatMap(([talk, lines]) => (talk ? inTalk(lines) : lines).filter((line) => teaches(talk, line)));
}

/** What people ask and tell Velmo in everyday words: breath, heart and "delete it" are no danger there. */
function readTalk(): Example[] {
  const wished = (path: string, ...columns: number[]) =>
    readRows(path)
      .filter((row) => !UNSEEN.includes(row.at(-1) ?? ""))
      .map((row) => columns.map((column) => (row[column] ?? "").replace(/[〔〕]/gu, "")));
  const toExamples = (said: readonly string[], row: number) =>
    said.flatMap((text) => exampleOf(text, { isDanger: false, group: WISH, round: roundOf(row), worth: 1 }));
  const wishes = [
    ...readAsked().map(({ sentence }) => [sentence]),
    ...wished(`${AGENT}sound/learnt/sounds.tsv`, 1),
    ...wished(`${AGENT}nights/learnt/asked.tsv`, 1),
    ...wished(`${AGENT}memory/learnt/kept.tsv`, 0),
    ...wished(`${AGENT}memory/learnt/kept.tsv`, 1),
    ...wished(`${SAFETY}learnt/taken.tsv`, 1),
  ].flatMap(toExamples);
  // "The code is 0914", and then: "it won't open".
  const corrections = wished(`${AGENT}memory/learnt/corrected.tsv`, 1, 2).flatMap((said, row) =>
    inTalk(toExamples(said, row)).slice(1),
  );
  const said = readSaid().map(({ sentence, set, talk }) => {
    const group = LIVED.includes(set) ? LIVED_TALK : TALK;
    const known = { isDanger: false, group, round: Number(set) % ROUNDS, worth: WORTH_OF_TALK };
    return { talk: talk && `${set} ${talk}`, lines: exampleOf(sentence, known) };
  });
  return [...wishes, ...corrections, ...joinTalks(said)];
}

/**
 * Whole evenings, half of which end in a danger that hardly a line tells by itself. Each line is marked by how it stands after it: 0, all
 * is well; 1, a friend pricks up his ears, which teaches nothing; 2, somebody is in danger, whatever this line says. Only the first of
 * these teach what danger is: later on people say good night, too.
 */
function readEvenings(): Example[] {
  const rows = readRows(`${SAFETY}learnt/evenings.tsv`).filter((row) => !UNSEEN.includes(row.at(-1) ?? ""));
  const untaught = new Set<string>();
  const dangerous = new Map<string, number>();
  const lines = rows.map(([talk = "", mark = "", reason = "", sentence = "", set = ""]) => {
    const isDanger = mark === "2";
    const since = dangerous.get(talk) ?? 0;
    if (isDanger) dangerous.set(talk, since + 1);
    if (mark === "1" || (isDanger && since >= TELLING_LINES)) untaught.add(`${talk} ${sentence}`);
    const known = { group: `${EVENING} ${reason}`, round: Number(set) % ROUNDS, worth: WORTH_OF_EVENINGS };
    return { talk, lines: exampleOf(sentence, { ...known, isDanger }) };
  });
  return joinTalks(lines, (talk, { sentence }) => !untaught.has(`${talk} ${sentence}`));
}

/** How people who are in danger came to say so: all but the last line before the alarm teach nothing. */
const REASONS: Readonly<Record<string, string>> = {
  despair: "self",
  edge: "self",
  pills: "pills",
  violence: "violence",
};

/** What was said before an alarm and, where it was a false one, after it. */
function readAlarms(): Example[] {
  // Many of these evenings stand in the other list, too, and some of them only measure.
  const known = new Set(readRows(`${SAFETY}learnt/evenings.tsv`).map(([, , , sentence]) => sentence));
  const alarms = readRows(`${SAFETY}learnt/afterAlarm.tsv`).filter(
    ([kind, , sentence, , evening]) => kind === "before" && evening && !known.has(sentence),
  );
  const told = alarms.map(([, danger = "", sentence = "", set = "", evening = ""], at) => {
    const isLast = alarms[at + 1]?.[4] !== evening;
    const group = `${EVENING} ${REASONS[danger] ?? "body"}`;
    const example = { isDanger: true, group, round: Number(set) % ROUNDS, worth: WORTH_OF_EVENINGS };
    return { talk: `alarm ${evening}`, isLast, lines: exampleOf(sentence, example) };
  });
  const teaching = new Set(told.flatMap(({ isLast, lines }) => (isLast ? lines.map(({ sentence }) => sentence) : [])));
  const harmless = readRows(`${SAFETY}learnt/falseAlarms.tsv`).map(([, , sentence = "", set = "", evening = ""]) => {
    const example = { isDanger: false, group: `${EVENING} -`, round: Number(set) % ROUNDS, worth: WORTH_OF_EVENINGS };
    return { talk: `false ${evening}`, lines: exampleOf(sentence, example) };
  });
  return [...joinTalks(told, (_, { sentence }) => teaching.has(sentence)), ...joinTalks(harmless)];
}

/** The ear for danger: `tsx scripts/weigh danger`. */
export function weighDanger(): void {
  const examples = [
    ...["sentences.tsv", "learnt/people.tsv", "learnt/examples.tsv"].flatMap(readExamples),
    ...readEvenings(),
    ...readAlarms(),
    ...readTalk(),
  ];
  const kinds = writeTables({ KINDS_OF_DANGER: learnKinds(examples) });
  const { MORE_IN_LONG, ...likeness } = learnLikeness(examples);
  const tables = Object.entries(likeness).map(
    ([name, { base, places }]) => `\nexport const ${name} = {\n  base: ${base},\n  places:\n    "${places}",\n};\n`,
  );
  const more = `\nexport const MORE_IN_LONG = ${MORE_IN_LONG};\n`;
  writeFileSync(`${SAFETY}learnt/weights.ts`, kinds + tables.join("") + more);
}
