import { clausesOf } from "../../src/core/plainText";
import { piecesOfTaken } from "../../src/features/talk/safety/learnt/taken";
import { readAsked, readEveryday, readSaid } from "./asked";
import { type Lesson, learn, readLabelled, writeTables } from "./learn";

const SAFETY = "src/features/talk/safety/learnt/";
const SIZE = 2500;
/** How much a sentence counts that was written for this: there are few among all the other talk of medicines. */
const WORTH = { unsure: 10, none: 5 };

/** Who doesn't know whether he took his medicine: `npm run weigh medicine`. */
export function weighMedicine() {
  const known = new Set<string>();
  const lessonsOf = (sentence: string, kind: number, worth: number): Lesson[] => {
    const pieces = known.has(sentence) ? null : piecesOfTaken(sentence);
    known.add(sentence);
    return pieces ? [{ pieces, kind, worth }] : [];
  };
  const taught = readLabelled(`${SAFETY}taken.tsv`, Object.keys(WORTH)).flatMap(({ label, rest: [sentence = ""] }) =>
    // A request is looked for in each clause, and none of these is one.
    label === "unsure"
      ? lessonsOf(sentence, 0, WORTH.unsure)
      : [sentence, ...clausesOf(sentence)].flatMap((words) => lessonsOf(words, -1, WORTH.none)),
  );
  // A grain, a slice and a needle are no medicine in everyday talk; who speaks of a real one there may well not know.
  const said = readSaid().filter(({ sentence }) => !/[药藥]/.test(sentence));
  const others = [...readEveryday(), ...readAsked(), ...said].flatMap(({ sentence }) => lessonsOf(sentence, -1, 1));
  const table = learn([...taught, ...others], { kinds: 1, size: SIZE, fewest: 2 });
  return { "src/features/talk/safety/learnt/takenWeights.ts": writeTables({ TAKEN: table }) };
}
