import { writeFileSync } from "node:fs";
import { mulberry32 } from "../../src/core/hash";
import { LOOKS_BACK, piecesBefore } from "../../src/features/talk/safety/learnt/likeness";
import { type Example, exampleOf, isOfEvening, isTalk, ROUNDS, readDangerExamples } from "./dangerExamples";
import { LearningNet } from "./net";
import { writeNet } from "./netTables";
import { tellingPieces } from "./telling";

const SAFETY = "src/features/talk/safety/";
/** How many pieces are known. */
const SIZE = 40_000;
/** A danger is told in few words among many: half of them must be enough. */
const SHAPE = { place: 8, middle: 16, epochs: 9, leftOut: 0.4 };
/** So many dangers are learnt once more beside other talk, and as much harmless talk beside other such. */
const MIXED_TEXTS = 4000;
/** How many of the sentences that stand alone in a list are taught after some ordinary lines, and of all others without theirs. */
const AFTER_TALK = 0.6;
const WITHOUT_BEFORE = 0.25;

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

/** Danger is told at the first word of an evening, and in the midst of one: what was said before it may be anything. */
function amidTalk(examples: readonly Example[]): Example[] {
  const chance = mulberry32(5);
  const talks = examples.filter((example) => isTalk(example) && example.before.length === LOOKS_BACK);
  return examples.map((example) => {
    const isAlone = !example.before.length;
    if (chance() >= (isAlone ? AFTER_TALK : WITHOUT_BEFORE)) return example;
    return { ...example, before: isAlone ? talks[Math.floor(chance() * talks.length)]!.before : [] };
  });
}

function learnLikeness(taught: readonly Example[]) {
  const examples = amidTalk([...taught, ...mix(taught.filter((example) => !isOfEvening(example)))]);
  // All their sets together wouldn't fit into the memory that a process has.
  const texts = examples.map(({ pieces, before, isDanger, worth }) => ({
    get pieces() {
      return new Set([...pieces, ...piecesBefore(before)]);
    },
    meant: [isDanger ? 1 : 0],
    worth,
  }));
  const known = tellingPieces(texts, SIZE);
  const lessons = texts.map(({ pieces }, at) => ({
    pieces: Int32Array.from([...pieces].flatMap((piece) => known.get(piece) ?? [])),
    meant: [examples[at]!.isDanger ? [0] : []],
    worth: examples[at]!.worth,
  }));
  const net = new LearningNet({ ...SHAPE, pieces: known.size, heads: [{ things: 1, weight: 1 }] });
  net.learn(lessons);
  const { net: table, heads } = writeNet(net.numbers, [...known.keys()]);
  return { DANGER: table, IS_DANGER: { names: "danger", ...heads[0]! } };
}

/** The ear for danger: `npm run weigh danger`. */
export function weighDanger(): void {
  const tables = Object.entries(learnLikeness(readDangerExamples())).map(
    ([name, table]) => `\nexport const ${name} = ${JSON.stringify(table)};\n`,
  );
  writeFileSync(
    `${SAFETY}learnt/weights.ts`,
    `// Written by scripts/weigh: change the sentences it learns from, not this.\n${tables.join("")}`,
  );
}
