import { mulberry32 } from "../../src/core/hash";
import { MATTERS, TOGETHER, wordsAtStake } from "../../src/features/talk/safety/atStake";
import { readSaid } from "./asked";
import { isUnseen, readAskedOfHer, readLists } from "./dangerExamples";
import { learnFewThings, type Taught } from "./fewThings";
import { joinTalks } from "./joinTalks";
import { writeTables } from "./learn";
import {
  aloneAndAfter,
  anyPartOf,
  FINE,
  type Lesson,
  lessonOf,
  readCalmTalks,
  readEvenings,
  readPlainWishes,
  readStakes,
  readTales,
} from "./stakeLessons";

/** So many pieces that a danger in words which nobody used before has some of them, too. */
const SHAPE = { size: 100_000, place: 8, middle: 32, epochs: 6, leftOut: 0.6 };
/** So many parts of each evening on which nothing is wrong. */
const PARTS = 6;

/** Single sentences: the ears for danger and talk know them by heart, and could tell nothing here of how they hear others. */
const readSingles = () => [
  ...readLists("urgent").map((sentence) => ({ label: "help", sentence })),
  ...[...readLists("none"), ...readAskedOfHer().flat()].map((sentence) => ({ label: FINE, sentence })),
];

const readEveryday = () =>
  joinTalks(
    readSaid().map(({ talk, set, sentence }, at) => ({
      label: FINE,
      talk: talk ? `${set} ${talk}` : `alone ${at}`,
      sentence,
    })),
  );

function* takenApart(lessons: readonly Lesson[]): Generator<Taught> {
  for (const { said, matter, worth } of lessons)
    if (!said.some(isUnseen)) yield { pieces: wordsAtStake(said), thing: matter, worth };
}

/** What is at stake by his words alone, whatever the other ears make of them: `npm run weigh stakeWords`. */
export function weighStakeWords() {
  const chance = mulberry32(11);
  const calm = readCalmTalks();
  const lessons = [
    ...readStakes(calm, readPlainWishes(), chance),
    ...readTales(),
    ...readEvenings(),
    ...readSingles().flatMap((line) => aloneAndAfter(line, calm, chance, TOGETHER - 1)),
    ...calm.flatMap((lines) => Array.from({ length: PARTS }, () => lessonOf(anyPartOf(lines, chance)))),
    ...readEveryday().map((lines) => lessonOf(anyPartOf(lines, chance))),
  ];
  const { net, head } = learnFewThings(takenApart(lessons), MATTERS, SHAPE);
  return {
    "src/features/talk/safety/learnt/stakeWordWeights.ts": writeTables({ STAKE_WORDS: net, MATTERS_IN_WORDS: head }),
  };
}
