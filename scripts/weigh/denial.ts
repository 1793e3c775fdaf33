import { ANSWERS, piecesOfAnswer } from "../../src/features/talk/safety/learnt/denials";
import { readAfter } from "./afterAlarm";
import { readSaid, UNSEEN } from "./asked";
import { learnFewThings, type Taught } from "./fewThings";
import { readLabelled, writeTables } from "./learn";

const LEARNT = "src/features/talk/safety/learnt/";
const SHAPE = { size: 10_000, place: 8, middle: 16, epochs: 6, leftOut: 0.5 };
/** Who is in danger may never be taken for one who is not. */
const WORTH_OF_DANGER = 2;
/** Right after an alarm people speak of that, whatever they talk of most of the time. */
const WORTH_OF_TALK = 0.02;

const lessonOf = (sentence: string, thing: number, worth = 1): Taught => ({
  get pieces() {
    return piecesOfAnswer(sentence);
  },
  thing,
  worth,
});

/** What people say to an alarm: that it was a joke, that it has passed, that it is no joke. */
export function weighDenial() {
  const answers = readLabelled(`${LEARNT}denials.tsv`, [...ANSWERS, "talk"])
    .filter(({ rest: [, set = ""] }) => !UNSEEN.includes(set))
    .map(({ label, rest: [sentence = ""] }) =>
      lessonOf(sentence, (ANSWERS as readonly string[]).indexOf(label), label === "danger" ? WORTH_OF_DANGER : 1),
    );
  const calls = readAfter()
    .filter(({ label }) => label === "called")
    .map(({ sentence }) => lessonOf(sentence, ANSWERS.indexOf("called")));
  const talk = readSaid().map(({ sentence }) => lessonOf(sentence, -1, WORTH_OF_TALK));
  const { net, head } = learnFewThings([...answers, ...calls, ...talk], ANSWERS, SHAPE);
  return { "src/features/talk/safety/learnt/denialWeights.ts": writeTables({ DENIALS: net, ANSWERS_TO_ALARM: head }) };
}
