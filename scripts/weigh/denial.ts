import { writeFileSync } from "node:fs";
import {
  DANGERS,
  type Danger,
  KINDS_AFTER,
  piecesAfter,
  piecesOfReaction,
  piecesOfWords,
} from "../../src/features/talk/safety/learnt/afterKinds";
import { ANSWERS, piecesOfAnswer } from "../../src/features/talk/safety/learnt/denials";
import { readSaid, UNSEEN } from "./asked";
import { readEveningRows } from "./dangerExamples";
import { type Lesson, learn, readLabelled, writeTables } from "./learn";

const LEARNT = "src/features/talk/safety/learnt/";
const SIZE = 8700;
/** Who is in danger may never be taken for one who is not. */
const WORTH_OF_DANGER = 2;
/** What people in danger say who deny nothing, however much they play it down. */
const DENIES_NOTHING = ["still", "playsDown", "refuses", "waits", "alone", "takes", "drives", "asksIfGrave"];
const WORTH_OF_DENYING_NOTHING = 0.06;
/** Right after an alarm people speak of that, whatever they talk of most of the time. */
const WORTH_OF_TALK = 0.02;

const leftOut = [...UNSEEN, ...(process.env.LEFT_OUT?.split(",") ?? [])];

const lessonOf = (sentence: string, kind: number, worth = 1): Lesson => ({
  pieces: piecesOfAnswer(sentence),
  kind,
  worth,
});

/** These lines come before the alarm, and only tell which danger it is. */
const BEFORE = "before";
/** These may be said on any evening, and tell nothing of the danger. */
const ANY = "any";

const readAfter = () =>
  readLabelled(`${LEARNT}afterAlarm.tsv`, [...KINDS_AFTER, "talk", BEFORE])
    .filter(({ rest: [, , set = ""] }) => !leftOut.includes(set))
    .map(({ label, rest: [danger = "", sentence = "", , evening = ""] }) => ({ label, danger, sentence, evening }));

/** What people say to an alarm: that it was a joke, that it has passed, that it is no joke. */
function learnDenials(): void {
  const answers = readLabelled(`${LEARNT}denials.tsv`, [...ANSWERS, "talk"])
    .filter(({ rest: [, set = ""] }) => !leftOut.includes(set))
    .map(({ label, rest: [sentence = ""] }) =>
      lessonOf(sentence, (ANSWERS as readonly string[]).indexOf(label), label === "danger" ? WORTH_OF_DANGER : 1),
    );
  const after = readAfter();
  const calls = after
    .filter(({ label }) => label === "called")
    .map(({ sentence }) => lessonOf(sentence, ANSWERS.indexOf("called")));
  const endangered = after
    .filter(({ label }) => DENIES_NOTHING.includes(label))
    .map(({ sentence }) => lessonOf(sentence, ANSWERS.indexOf("danger"), WORTH_OF_DENYING_NOTHING));
  const talk = readSaid().map(({ sentence }) => lessonOf(sentence, -1, WORTH_OF_TALK));
  const table = learn([...answers, ...calls, ...endangered, ...talk], { kinds: ANSWERS.length, size: SIZE, fewest: 2 });
  writeFileSync(`${LEARNT}denialWeights.ts`, writeTables({ DENIALS: table }));
}

/** One of so many sentences of ordinary talk is enough to know it by. */
const TALK_APART = 5;
const WORTH_OF_TALK_AFTER = 0.08;
const SIZE_AFTER = 14000;
const SIZE_OF_DANGERS = 2400;

/** What people say after an alarm that they didn't deny, and of which danger their whole evening tells. */
function learnAfter(): void {
  const rows = readAfter();
  const stranger = rows.find(({ danger }) => !(DANGERS as readonly string[]).includes(danger));
  if (stranger) throw new Error(`Nobody knows the danger "${stranger.danger}"`);
  const talk = readSaid().filter((_, at) => at % TALK_APART === 0);

  const said = rows
    .filter(({ label }) => label !== BEFORE)
    .map(({ label, danger, sentence }) => ({
      pieces: piecesAfter(sentence, danger as Danger),
      kind: (KINDS_AFTER as readonly string[]).indexOf(label),
    }));
  const others = talk.map(({ sentence }) => ({
    pieces: piecesOfWords(sentence),
    kind: -1,
    worth: WORTH_OF_TALK_AFTER,
  }));
  const kinds = learn([...said, ...others], {
    kinds: KINDS_AFTER.length,
    size: SIZE_AFTER,
    fewest: 2,
    labels: KINDS_AFTER,
  });

  const evenings = new Map<string, { danger: string; text: string }>();
  for (const { danger, sentence, evening } of rows) {
    if (evening === ANY) continue;
    const known = evenings.get(evening || sentence)?.text;
    evenings.set(evening || sentence, { danger, text: known ? `${known}\n${sentence}` : sentence });
  }
  const all = [...evenings.values()];
  // The list holds much more of some dangers than of others, which says nothing of how likely they are.
  const worthOf = (danger: string) =>
    all.length / DANGERS.length / all.filter((other) => other.danger === danger).length;
  const worths = new Map(DANGERS.map((danger) => [danger as string, worthOf(danger)]));
  const told = all.map(({ danger, text }) => ({
    pieces: piecesOfWords(text),
    kind: (DANGERS as readonly string[]).indexOf(danger),
    worth: worths.get(danger),
  }));
  const dangers = learn(told, { kinds: DANGERS.length, size: SIZE_OF_DANGERS, fewest: 2, labels: DANGERS });
  writeFileSync(`${LEARNT}afterWeights.ts`, writeTables({ AFTER_ALARM: kinds, WHICH_DANGER: dangers }));
}

const SIZE_OF_WELL = 4000;
/** There are twice as many lines of people in danger; and many of evenings on which nobody was asked anything. */
const WORTH = { well: 2, unwell: 1, anyEvening: 0.06, dangerousEvening: 0.3 };

/** Whether somebody is well, by what he says once he was asked whether he is in danger. */
function learnWell(): void {
  const toLesson = (
    sentence: string,
    isFirst: boolean,
    isWell: boolean,
    worth = WORTH[isWell ? "well" : "unwell"],
  ) => ({
    pieces: piecesOfReaction(sentence, isFirst),
    kind: isWell ? 0 : -1,
    worth,
  });
  const answered = new Set<string>();
  const isFirst = (evening: string): boolean => !answered.has(evening) && Boolean(answered.add(evening));
  const unwell = readAfter()
    .filter(({ label, evening }) => label !== BEFORE && evening && evening !== ANY)
    .map(({ sentence, evening }) => toLesson(sentence, isFirst(evening), false));
  const well = readLabelled(`${LEARNT}falseAlarms.tsv`, [BEFORE, "after"])
    .filter(({ label, rest: [, , set = ""] }) => label !== BEFORE && !leftOut.includes(set))
    .map(({ rest: [, sentence = "", , evening = ""] }) => toLesson(sentence, isFirst(`well ${evening}`), true));
  // Whoever didn't notice the question goes on with what he was telling.
  const talk = readSaid().flatMap(({ sentence, talk }) =>
    talk ? toLesson(sentence, false, true, WORTH.anyEvening) : [],
  );
  const signs = readEveningRows()
    .filter(([, mark]) => mark === "2")
    .map(([, , , sentence = ""]) => toLesson(sentence, false, false, WORTH.dangerousEvening));
  const table = learn([...unwell, ...well, ...talk, ...signs], { kinds: 1, size: SIZE_OF_WELL, fewest: 2 });
  writeFileSync(`${LEARNT}wellWeights.ts`, writeTables({ IS_WELL: table }));
}

export function weighDenial(): void {
  if (!process.env.ONLY_WELL) learnDenials();
  if (!process.env.ONLY_WELL) learnAfter();
  learnWell();
}
