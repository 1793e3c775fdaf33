import { openTable } from "../../src/core/learnt";
import { PLACES, piecesAfterAlarm, TURNS } from "../../src/features/talk/safety/learnt/afterAlarm";
import { UNSEEN } from "./asked";
import { joinTalks } from "./joinTalks";
import { type Lesson, learn, percent, readLabelled, writeTables } from "./learn";

const LEARNT = "src/features/talk/safety/learnt/";
const PLACES_SIZE = 6000;
const TURNS_SIZE = 6000;

/** These may be said on any evening, and tell nothing of the danger. */
const ANY = "any";
/** He tells how it is. */
const TOLD = "told";

/** What people say before an alarm that was right, and after it. */
export const readAfter = () =>
  readLabelled(`${LEARNT}afterAlarm.tsv`, ["before", "after", "called"])
    .filter(({ rest: [, , set = ""] }) => !UNSEEN.includes(set))
    .map(({ label, rest: [danger = "", sentence = "", set = "", evening = "", turn = ""] }) => ({
      ...{ label, danger, sentence, set, evening, turn },
    }));

const lessonOfPlace = (danger: string, lines: readonly string[]): Lesson => ({
  pieces: piecesAfterAlarm(lines.join("\n")),
  kind: (PLACES as readonly string[]).indexOf(danger),
});

/** Of which evenings somebody is at the wheel, beside a fire, in the street, or splendid after nights without sleep. */
function learnPlaces() {
  const evenings = new Map<string, { danger: string; lines: string[] }>();
  for (const { danger, sentence, evening } of readAfter()) {
    if (evening === ANY) continue;
    const known = evenings.get(evening || sentence)?.lines ?? [];
    evenings.set(evening || sentence, { danger, lines: [...known, sentence] });
  }
  const talks = joinTalks(
    readLabelled(`${LEARNT}atStake.tsv`, ["help", "doctor", "fine"])
      .filter(({ label, rest }) => label === "help" && !UNSEEN.includes(rest.at(-1) ?? ""))
      .map(({ rest: [talk = "", kind = "", sentence = ""] }) => ({ talk, kind, sentence })),
  );
  const told = [
    ...[...evenings.values()].map(({ danger, lines }) => lessonOfPlace(danger, lines)),
    ...talks.map((lines) =>
      lessonOfPlace(
        lines[0]?.kind ?? "",
        lines.map(({ sentence }) => sentence),
      ),
    ),
  ];
  return learn(told, { kinds: PLACES.length, size: PLACES_SIZE, fewest: 2, labels: PLACES });
}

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
  const tables = { PLACES_OF_DANGER: learnPlaces(), TURNS_AFTER_ALARM: learnTurns() };
  return { "src/features/talk/safety/learnt/afterWeights.ts": writeTables(tables) };
}
