import { mulberry32 } from "../../src/core/hash";
import { hearBesides } from "../../src/features/mind/velmo/said/hearTalk";
import { MATTERS, piecesAtStake, TOGETHER } from "../../src/features/talk/safety/atStake";
import { readAsked, readSaid, UNASKED, UNSEEN } from "./asked";
import { readCalmRows, readEveningRows } from "./dangerExamples";
import { learnFewThings, type Taught } from "./fewThings";
import { joinTalks } from "./joinTalks";
import { readLabelled, writeTables } from "./learn";
import { readWishes } from "./wishes";

const LEARNT = "src/features/talk/safety/learnt/";
/** Few numbers: it must tell the matter, and know no talk by heart. */
const SHAPE = { size: 30_000, place: 8, middle: 16, epochs: 8, leftOut: 0.5 };
/** What only sounds so, in nearly the same words. */
const FINE = "fine";
const WORTH_OF_SINGLE = 2;
const WORTH_OF_PART = 0.5;
/** What only a doctor may decide is told in the quietest words of all. */
const WORTH_OF_DOCTOR = 2;

interface Line {
  label: string;
  sentence: string;
}

const isSeen = (row: readonly string[]): boolean => !UNSEEN.includes(row.at(-1) ?? "");

interface Lesson {
  said: readonly string[];
  /** Which of the matters, after the last line; -1 for none. */
  matter: number;
  worth: number;
}

function lessonOf(lines: readonly Line[], worth = 1): Lesson {
  const label = lines.at(-1)?.label ?? "";
  return {
    said: lines.map(({ sentence }) => sentence),
    matter: (MATTERS as readonly string[]).indexOf(label),
    worth: label === "doctor" ? worth * WORTH_OF_DOCTOR : worth,
  };
}

/** Who lies awake and wants to be helped to sleep may have knocked his head: that wish is no sign of anything. */
const readPlainWishes = (): string[] => {
  const lying = new Set(readAsked().flatMap(({ label, sentence }) => (label === "sleep_help" ? sentence : [])));
  return readWishes().filter((sentence) => !lying.has(sentence));
};

/** Evenings on which nothing is wrong, whatever a line sounds like. */
const readCalmTalks = (): Line[][] =>
  joinTalks(readCalmRows().map(([talk = "", sentence = ""]) => ({ label: FINE, talk, sentence })));

/** How many ordinary lines may stand before a message that says it all: "在吗", "今天下班晚了", "我把他推下楼了". */
const MOST_BEFORE = 3;

/** Short talks, and messages that stand alone. */
const readStakes = (calm: readonly Line[][], wishes: readonly string[], chance: () => number): Lesson[] =>
  joinTalks(
    readLabelled(`${LEARNT}atStake.tsv`, [...MATTERS, FINE])
      .filter(({ rest }) => isSeen(rest))
      .map(({ label, rest: [talk = "", , sentence = ""] }) => ({ label, talk, sentence })),
  ).flatMap((lines) => {
    if (lines.length === 1) {
      const before = calm[Math.floor(chance() * calm.length)]!.slice(0, 1 + Math.floor(chance() * MOST_BEFORE));
      return [lessonOf(lines, WORTH_OF_SINGLE), lessonOf([...before, ...lines])];
    }
    // What is harmless was so from its first line on; danger may be told before the last.
    const isFine = lines[0]?.label === FINE;
    const earlier = lines
      .slice(1)
      .flatMap((_, at) => (isFine || at + 2 === lines.length ? lessonOf(lines.slice(0, at + 1), WORTH_OF_PART) : []));
    // "I've taken two pills. Play the rain": a wish takes nothing back.
    const wish = { label: lines[0]!.label, sentence: wishes[Math.floor(chance() * wishes.length)]! };
    return [lessonOf(lines), ...earlier, lessonOf([...lines.slice(1 - TOGETHER), wish], WORTH_OF_PART)];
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
  ).flatMap((lines) => lines.map((_, at) => lessonOf(lines.slice(0, at + 1))));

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
  const anyPartOf = (lines: readonly Line[]) => {
    const last = anyOf(lines.length) + 1;
    return lines.slice(Math.max(0, last - anyOf(TOGETHER) - 1), last);
  };
  const ordinary = talks.flatMap((talk) =>
    Array.from({ length: PARTS }, () => {
      const part = anyPartOf(talk);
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
