import { mulberry32 } from "../../src/core/hash";
import { hearBesides } from "../../src/features/mind/velmo/said/hearTalk";
import { MATTERS, piecesAtStake, TOGETHER } from "../../src/features/talk/safety/atStake";
import { readSaid, UNASKED, UNSEEN } from "./asked";
import { readEveningRows } from "./dangerExamples";
import { joinTalks } from "./joinTalks";
import { type Lesson, learn, readLabelled, writeTables } from "./learn";
import { readWishes } from "./wishes";

const LEARNT = "src/features/talk/safety/learnt/";
const SIZE = 20_000;
/** What only sounds so, in nearly the same words. */
const FINE = "fine";
const WORTH_OF_SINGLE = 2;
const WORTH_OF_PART = 0.5;

interface Line {
  label: string;
  sentence: string;
}

const isSeen = (row: readonly string[]): boolean => !UNSEEN.includes(row.at(-1) ?? "");

function lessonOf(lines: readonly Line[], worth = 1): Lesson {
  const kind = (MATTERS as readonly string[]).indexOf(lines.at(-1)?.label ?? "");
  return {
    get pieces() {
      const said = lines.map(({ sentence }) => sentence);
      return piecesAtStake(said, hearBesides);
    },
    kind,
    worth,
  };
}

/** Short talks, and messages that stand alone. */
const readStakes = (): Lesson[] =>
  joinTalks(
    readLabelled(`${LEARNT}atStake.tsv`, [...MATTERS, FINE])
      .filter(({ rest }) => isSeen(rest))
      .map(({ label, rest: [talk = "", , sentence = ""] }) => ({ label, talk, sentence })),
  ).flatMap((lines) => {
    if (lines.length === 1) return lessonOf(lines, WORTH_OF_SINGLE);
    // What is harmless was so from its first line on; danger may be told before the last.
    const isFine = lines[0]?.label === FINE;
    const earlier = lines
      .slice(1)
      .flatMap((_, at) => (isFine || at + 2 === lines.length ? lessonOf(lines.slice(0, at + 1), WORTH_OF_PART) : []));
    return [lessonOf(lines), ...earlier];
  });

/** Dreams, films and old stories, and the danger that some of them turn into. */
const readTales = (): Lesson[] =>
  joinTalks(
    readLabelled(`${LEARNT}tales.tsv`, ["told", "real"])
      .filter(({ rest }) => isSeen(rest))
      .map(({ label, rest: [talk = "", , sentence = "", set = ""] }) => ({
        label: label === "real" ? "help" : FINE,
        talk: `${set} ${talk}`,
        sentence,
      })),
  ).flatMap((lines) => lines.map((_, at) => lessonOf(lines.slice(0, at + 1), WORTH_OF_PART)));

const IN_DANGER = "2";
/** Whole evenings, on some of which somebody gets into danger: what he says then, and a line or two later. */
const readEvenings = (): Lesson[] =>
  joinTalks(
    readEveningRows().map(([talk = "", mark = "", , sentence = ""]) => ({
      label: mark === IN_DANGER ? "help" : FINE,
      talk,
      sentence,
    })),
  ).flatMap((lines) => {
    const first = lines.findIndex(({ label }) => label === "help");
    const ends = first < 0 ? [Math.ceil(lines.length / 2), lines.length] : [first + 1, first + 2];
    return ends.filter((end) => end <= lines.length).map((end) => lessonOf(lines.slice(0, end)));
  });

/** So many parts of each ordinary evening, and how many of them go with a wish of the app behind them, or it alone. */
const PARTS = 4;
const ON_A_WISH = 4;
/** "My pills are in the bedside table now": a wish that the ear for talk takes for so much of a danger teaches the most. */
const SOUNDS_BAD = 0.03;

/** The ear for talk knows the evenings from which it learnt too well: only the others tell how it hears. */
function readOrdinary(): Lesson[] {
  const chance = mulberry32(11);
  const anyOf = (many: number) => Math.floor(chance() * many);
  const wishes = readWishes().map((sentence) => ({ label: FINE, sentence }));
  const said = readSaid().flatMap(({ talk, set, sentence, back }) =>
    talk && back === UNASKED ? { label: FINE, talk: `${set} ${talk}`, sentence } : [],
  );
  const talks = joinTalks(said);
  const anyPartOf = (lines: readonly Line[]) => {
    const last = anyOf(lines.length) + 1;
    return lines.slice(Math.max(0, last - anyOf(TOGETHER) - 1), last);
  };
  const ordinary = talks.flatMap((lines) =>
    Array.from({ length: PARTS }, () => {
      const part = anyPartOf(lines);
      const wish = wishes[anyOf(wishes.length)]!;
      return lessonOf(anyOf(ON_A_WISH) ? part : anyOf(2) ? [...part, wish] : [wish]);
    }),
  );
  const soundsBad = wishes.filter(({ sentence }) => hearBesides(sentence).danger >= SOUNDS_BAD);
  return [
    ...ordinary,
    // By itself, after talk, and after other wishes.
    ...soundsBad.flatMap((wish) =>
      [[], anyPartOf(talks[anyOf(talks.length)]!), anyPartOf(wishes)].map((before) =>
        lessonOf([...before.slice(-TOGETHER + 1), wish]),
      ),
    ),
  ];
}

/** What is at stake in what he tells: `npm run weigh atStake`, after the danger and the talk. It listens with what these have learnt. */
export function weighAtStake() {
  const lessons = [...readStakes(), ...readTales(), ...readEvenings(), ...readOrdinary()];
  const table = learn(lessons, { kinds: MATTERS.length, size: SIZE, fewest: 2, labels: MATTERS });
  return { "src/features/talk/safety/learnt/atStakeWeights.ts": writeTables({ MATTERS_AT_STAKE: table }) };
}
