import { mulberry32 } from "../../src/core/hash";
import { LOOKS_BACK, piecesBefore, piecesOf } from "../../src/features/talk/safety/learnt/dangerPieces";
import { type Example, exampleOf, isOfEvening, isTalk, ROUNDS, readDangerExamples } from "./dangerExamples";
import { learnFewThings } from "./fewThings";
import { writeTables } from "./learn";

/** A danger is told in few words among many: half of them must be enough. */
const SHAPE = { size: 40_000, place: 8, middle: 16, epochs: 9, leftOut: 0.4 };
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

function* takenApart(examples: readonly Example[]) {
  for (const { plain, ways, before, isDanger, worth } of examples)
    yield { pieces: [...piecesOf(plain, ways), ...piecesBefore(before)], thing: isDanger ? 0 : -1, worth };
}

function learnLikeness(taught: readonly Example[]) {
  const examples = amidTalk([...taught, ...mix(taught.filter((example) => !isOfEvening(example)))]);
  const { net, head } = learnFewThings(takenApart(examples), ["danger"], SHAPE);
  return { DANGER: net, IS_DANGER: head };
}

/** The ear for danger: `npm run weigh danger`. */
export function weighDanger() {
  return { "src/features/talk/safety/learnt/weights.ts": writeTables(learnLikeness(readDangerExamples())) };
}
