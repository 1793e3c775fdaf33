import { mulberry32 } from "../../src/core/hash";
import { hearBesides } from "../../src/features/mind/velmo/said/hearTalk";
import { MATTERS, piecesAtStake, TOGETHER } from "../../src/features/talk/safety/atStake";
import { readSaid, UNASKED } from "./asked";
import { learnFewThings, type Taught } from "./fewThings";
import { joinTalks } from "./joinTalks";
import { writeTables } from "./learn";
import {
  anyPartOf,
  FINE,
  type Lesson,
  type Line,
  lessonOf,
  readCalmTalks,
  readEvenings,
  readPlainWishes,
  readStakes,
  readTales,
} from "./stakeLessons";

/** Few numbers: it must tell the matter, and know no talk by heart. */
const SHAPE = { size: 30_000, place: 8, middle: 16, epochs: 8, leftOut: 0.5 };

/** After each of their lines nothing is at stake, nor in the last few alone. */
const readCalm = (calm: readonly Line[][], chance: () => number): Lesson[] =>
  calm.flatMap((lines) =>
    lines.flatMap((_, at) => {
      const told = lines.slice(0, at + 1);
      const few = 1 + Math.floor(chance() * (TOGETHER - 1));
      return [lessonOf(told), ...(few < told.length ? [lessonOf(told.slice(-few))] : [])];
    }),
  );

/** So many parts of each ordinary evening, and how many of them go with a wish of the app behind them, or it alone. */
const PARTS = 4;
const ON_A_WISH = 4;
/** "My pills are in the bedside table now": a wish that the ear for talk takes for so much of a danger teaches the most. */
const SOUNDS_BAD = 0.03;

/** The ear for talk knows the evenings from which it learnt too well: only the others tell how it hears. */
function readOrdinary(said: readonly string[], chance: () => number): Lesson[] {
  const anyOf = (many: number) => Math.floor(chance() * many);
  const wishes = said.map((sentence) => ({ label: FINE, sentence }));
  const lines = readSaid().flatMap(({ talk, set, sentence, back }) =>
    talk && back === UNASKED ? { label: FINE, talk: `${set} ${talk}`, sentence } : [],
  );
  const talks = joinTalks(lines);
  const ordinary = talks.flatMap((talk) =>
    Array.from({ length: PARTS }, () => {
      const part = anyPartOf(talk, chance);
      const wish = wishes[anyOf(wishes.length)]!;
      return lessonOf(anyOf(ON_A_WISH) ? part : anyOf(2) ? [...part, wish] : [wish]);
    }),
  );
  const soundsBad = wishes.filter(({ sentence }) => hearBesides(sentence).danger >= SOUNDS_BAD);
  return [
    ...ordinary,
    // By itself, after talk, and after other wishes.
    ...soundsBad.flatMap((wish) =>
      [[], anyPartOf(talks[anyOf(talks.length)]!, chance), anyPartOf(wishes, chance)].map((before) =>
        lessonOf([...before.slice(-TOGETHER + 1), wish]),
      ),
    ),
  ];
}

function* takenApart(lessons: readonly Lesson[]): Generator<Taught> {
  for (const { said, matter, worth } of lessons)
    yield { pieces: piecesAtStake(said, hearBesides), thing: matter, worth };
}

/** What is at stake in what he tells: `npm run weigh atStake`, after the danger and the talk. It listens with what these have learnt. */
export function weighAtStake() {
  const chance = mulberry32(11);
  const wishes = readPlainWishes();
  const calm = readCalmTalks();
  const lessons = [
    ...readStakes(calm, wishes, chance),
    ...readTales(),
    ...readEvenings(),
    ...readCalm(calm, chance),
    ...readOrdinary(wishes, chance),
  ];
  const { net, head } = learnFewThings(takenApart(lessons), MATTERS, SHAPE);
  return {
    "src/features/talk/safety/learnt/atStakeWeights.ts": writeTables({ AT_STAKE: net, MATTERS_AT_STAKE: head }),
  };
}
