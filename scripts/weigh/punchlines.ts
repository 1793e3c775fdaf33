import { mulberry32 } from "../../src/core/hash";
import { type Piece, piecesIn } from "../../src/features/mind/velmo/said/punchline";
import { UNSEEN } from "./asked";
import { type Lesson, learn, readRows, writeTables } from "./learn";

const LEARNT = "src/features/mind/velmo/said/learnt/";
const SIZE = 8000;
/** So many of a message's other pieces teach, and all that overlap with the right one: these are only cut wrongly. */
const OTHERS = 15;
const WORTH_OF_RIGHT = 3;
const NONE = "-";

/** What is droll in a message: `npm run weigh punchlines`. */
export function weighPunchlines() {
  const chance = mulberry32(3);
  const lessons = readRows(`${LEARNT}punchlines.tsv`)
    .filter((row) => !UNSEEN.includes(row.at(-1) ?? ""))
    .flatMap(([sentence = "", punchline = ""]): Lesson[] => {
      const pieces = piecesIn(sentence);
      const right = pieces.find(({ words }) => words === punchline);
      if (!right && punchline !== NONE)
        throw new Error(`punchlines.tsv: "${punchline}" is no piece of "${sentence}" that she can say`);
      const isCutWrongly = ({ words }: Piece) => right && (words.includes(punchline) || punchline.includes(words));
      const others = pieces.filter(
        (piece) => piece !== right && (isCutWrongly(piece) || chance() < OTHERS / pieces.length),
      );
      return [
        ...(right ? [{ pieces: right.signs, kind: 0, worth: WORTH_OF_RIGHT }] : []),
        ...others.map(({ signs }) => ({ pieces: signs, kind: -1 })),
      ];
    });
  return {
    [`${LEARNT}punchlineWeights.ts`]: writeTables({ PUNCHLINES: learn(lessons, { kinds: 1, size: SIZE, fewest: 2 }) }),
  };
}
