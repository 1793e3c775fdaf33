import { plainly } from "../../src/features/talk/safety/classifySafety";
import { piecesOfGroan } from "../../src/features/talk/safety/learnt/groans";
import { UNSEEN } from "./asked";
import { isTalk, readDangerExamples } from "./dangerExamples";
import { type Lesson, learn, readLabelled, writeTables } from "./learn";

const LEARNT = "src/features/talk/safety/learnt/";
const SIZE = 6000;
/** Who means it is asked, too, if he is taken for one who groans: but then he may say "no" to be left alone. */
const WORTH_OF_EARNEST = 3;

/** Who only groans in the words of despair: `npm run weigh groans`. */
export function weighGroans() {
  const toLessons = (plain: string, isGroan: boolean): Lesson[] => {
    const pieces = piecesOfGroan(plain);
    return pieces ? [{ pieces, kind: isGroan ? 0 : -1, worth: isGroan ? 1 : WORTH_OF_EARNEST }] : [];
  };
  const taught = readLabelled(`${LEARNT}groans.tsv`, ["groan", "earnest"])
    .filter(({ rest }) => !UNSEEN.includes(rest.at(-1) ?? ""))
    .flatMap(({ label, rest: [sentence = ""] }) =>
      plainly(sentence).flatMap((plain) => toLessons(plain, label === "groan")),
    );
  const others = readDangerExamples()
    .filter((example) => example.isDanger || isTalk(example))
    .flatMap(({ plain, isDanger }) => toLessons(plain, !isDanger));
  const table = learn([...taught, ...others], { kinds: 1, size: SIZE, fewest: 2 });
  return { "src/features/talk/safety/learnt/groansWeights.ts": writeTables({ GROANS: table }) };
}
