import { writeFileSync } from "node:fs";
import { ANSWERS, piecesOfAnswer } from "../../src/features/talk/safety/learnt/denials";
import { readSaid, UNSEEN } from "./asked";
import { type Lesson, learn, readLabelled, writeTables } from "./learn";

const LEARNT = "src/features/talk/safety/learnt/";
const SIZE = 6000;
/** Who is in danger may never be taken for one who is not. */
const WORTH_OF_DANGER = 3;
/** Right after an alarm people speak of that, whatever they talk of most of the time. */
const WORTH_OF_TALK = 0.02;

const lessonOf = (sentence: string, kind: number, worth = 1): Lesson => ({
  pieces: piecesOfAnswer(sentence),
  kind,
  worth,
});

/** What people say to an alarm: that it was a joke, that it has passed, that it is no joke. */
export function weighDenial(): void {
  const leftOut = [...UNSEEN, ...(process.env.LEFT_OUT?.split(",") ?? [])];
  const answers = readLabelled(`${LEARNT}denials.tsv`, [...ANSWERS, "talk"])
    .filter(({ rest: [, set = ""] }) => !leftOut.includes(set))
    .map(({ label, rest: [sentence = ""] }) =>
      lessonOf(sentence, (ANSWERS as readonly string[]).indexOf(label), label === "danger" ? WORTH_OF_DANGER : 1),
    );
  const talk = readSaid().map(({ sentence }) => lessonOf(sentence, -1, WORTH_OF_TALK));
  const table = learn([...answers, ...talk], { kinds: ANSWERS.length, size: SIZE, fewest: 2 });
  writeFileSync(`${LEARNT}denialWeights.ts`, writeTables({ DENIALS: table }));
}
