import { piecesOfReaction } from "../../src/features/talk/safety/learnt/afterKinds";
import { ANY, BEFORE, leftOut, readAfter } from "./afterAlarm";
import { readSaid } from "./asked";
import { readEveningRows } from "./dangerExamples";
import { learn, readLabelled, writeTables } from "./learn";

const SIZE = 4000;
/** There are twice as many lines of people in danger; and many of evenings on which nobody was asked anything. */
const WORTH = { well: 2, unwell: 1, anyEvening: 0.06, dangerousEvening: 0.3 };

/** Whether somebody is well, by what he says once he was asked whether he is in danger. */
export function weighWell() {
  const toLesson = (
    sentence: string,
    isFirst: boolean,
    isWell: boolean,
    worth = WORTH[isWell ? "well" : "unwell"],
  ) => ({
    get pieces() {
      return piecesOfReaction(sentence, isFirst);
    },
    kind: isWell ? 0 : -1,
    worth,
  });
  const answered = new Set<string>();
  const isFirst = (evening: string): boolean => !answered.has(evening) && Boolean(answered.add(evening));
  const unwell = readAfter()
    .filter(({ label, evening }) => label !== BEFORE && evening && evening !== ANY)
    .map(({ sentence, evening }) => toLesson(sentence, isFirst(evening), false));
  const well = readLabelled("src/features/talk/safety/learnt/falseAlarms.tsv", [BEFORE, "after"])
    .filter(({ label, rest: [, , set = ""] }) => label !== BEFORE && !leftOut.includes(set))
    .map(({ rest: [, sentence = "", , evening = ""] }) => toLesson(sentence, isFirst(`well ${evening}`), true));
  // Whoever didn't notice the question goes on with what he was telling.
  const talk = readSaid().flatMap(({ sentence, talk }) =>
    talk ? toLesson(sentence, false, true, WORTH.anyEvening) : [],
  );
  const signs = readEveningRows()
    .filter(([, mark]) => mark === "2")
    .map(([, , , sentence = ""]) => toLesson(sentence, false, false, WORTH.dangerousEvening));
  const table = learn([...unwell, ...well, ...talk, ...signs], { kinds: 1, size: SIZE, fewest: 2 });
  return { "src/features/talk/safety/learnt/wellWeights.ts": writeTables({ IS_WELL: table }) };
}
