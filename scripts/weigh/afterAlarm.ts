import { openTable } from "../../src/core/learnt";
import { piecesAfterAlarm, TURNS } from "../../src/features/talk/safety/learnt/afterAlarm";
import { UNSEEN } from "./asked";
import { type Lesson, learn, percent, readLabelled, writeTables } from "./learn";

const LEARNT = "src/features/talk/safety/learnt/";
const TURNS_SIZE = 15_000;

/** He tells how it is. */
const TOLD = "told";

/** What people say before an alarm that was right, and after it. */
export const readAfter = () =>
  readLabelled(`${LEARNT}afterAlarm.tsv`, ["before", "after", "called"])
    .filter(({ rest: [, , set = ""] }) => !UNSEEN.includes(set))
    .map(({ label, rest: [, sentence = "", , , turn = ""] }) => ({ label, sentence, turn }));

/** How people answer who were told to call for help. */
function learnTurns() {
  const said = readAfter().filter(({ turn }) => turn);
  const learnOf = (rows: typeof said) => {
    const lessons = rows.map(
      ({ sentence, turn }): Lesson => ({
        pieces: piecesAfterAlarm(sentence),
        kind: turn === TOLD ? -1 : (TURNS as readonly string[]).indexOf(turn),
      }),
    );
    return learn(lessons, { kinds: TURNS.length, size: TURNS_SIZE, fewest: 2, labels: TURNS });
  };
  const isHeldOut = (_: unknown, at: number) => at % 8 === 0;
  const weigh = openTable(learnOf(said.filter((row, at) => !isHeldOut(row, at))));
  const others = said.filter(isHeldOut);
  const heard = others.map(({ sentence, turn }) => {
    const sums = weigh(piecesAfterAlarm(sentence));
    const greatest = Math.max(...sums);
    return { turn, heard: greatest > 0 ? TURNS[sums.indexOf(greatest)] : TOLD };
  });
  console.log(
    `answers to an alarm told: ${percent(heard.filter((row) => row.turn === row.heard).length, others.length)}`,
  );
  return learnOf(said);
}

export function weighAfterAlarm() {
  return { "src/features/talk/safety/learnt/afterWeights.ts": writeTables({ TURNS_AFTER_ALARM: learnTurns() }) };
}
