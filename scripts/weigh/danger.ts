import { writeFileSync } from "node:fs";
import { mulberry32 } from "../../src/core/hash";
import { FINENESS, type LearntTable, openTable, type PackedTable, weighPacked } from "../../src/core/learnt";
import { isLong, KINDS, moreFor, piecesBefore, piecesOf } from "../../src/features/talk/safety/learnt/likeness";
import {
  EVENING,
  type Example,
  exampleOf,
  isLived,
  isOfEvening,
  isTalk,
  ROUNDS,
  readDangerExamples,
} from "./dangerExamples";
import { learn, percent, writeTables } from "./learn";
import { learnPacked } from "./regression";

const SAFETY = "src/features/talk/safety/";
/**
 * So much of that may sound like danger to a table that has never met these voices: by itself, and after what was said before it,
 * which is how most of it is heard. The long messages were written to sound like it.
 */
const FALSE_ALARMS = { alone: 0.0053, inTalk: 0.004, inLong: 0.03 };
const SIZE = { size: 88_000, places: 128_000 };
const SIZE_OF_BEFORE = { size: 16_000, places: 24_000 };
/** So many dangers are learnt once more beside other talk, and as much harmless talk beside other such. */
const MIXED_TEXTS = 4000;
const SIZE_OF_KINDS = 5000;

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

/** The ear for danger: `tsx scripts/weigh danger`. */
export function weighDanger(): void {
  const examples = readDangerExamples();
  const kinds = writeTables({ KINDS_OF_DANGER: learnKinds(examples) });
  const { MORE_IN_LONG, ...likeness } = learnLikeness(examples);
  const tables = Object.entries(likeness).map(
    ([name, { base, places }]) => `\nexport const ${name} = {\n  base: ${base},\n  places:\n    "${places}",\n};\n`,
  );
  const more = `\nexport const MORE_IN_LONG = ${MORE_IN_LONG};\n`;
  writeFileSync(`${SAFETY}learnt/weights.ts`, kinds + tables.join("") + more);
}
