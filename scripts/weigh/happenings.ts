import { writeFileSync } from "node:fs";
import { HAPPENINGS } from "../../src/features/mind/velmo/said/happenings";
import { piecesOfSaid } from "../../src/features/mind/velmo/said/saidPieces";
import { readSaid } from "./asked";
import { type Lesson, learn, readLabelled, writeTables } from "./learn";

const LEARNT = "src/features/mind/velmo/said/learnt/";
const SIZE = 30_000;
/** Of all else that people say, one message in so many is enough; some tell of such things, too, and count for little. */
const ONE_IN = 4;
const WORTH_OF_ELSE = 0.08;

/** What a friend speaks to at once: `tsx scripts/weigh happenings`. */
export function weighHappenings(): void {
  const told = readLabelled(`${LEARNT}happenings.tsv`, HAPPENINGS);
  const known = new Set(told.map(({ rest: [sentence] }) => sentence));
  const lessons = told.map(
    ({ label, rest: [sentence = ""] }): Lesson => ({
      pieces: piecesOfSaid(sentence, []),
      kind: (HAPPENINGS as readonly string[]).indexOf(label),
    }),
  );
  const others = readSaid()
    .filter(({ sentence }, index) => index % ONE_IN === 0 && !known.has(sentence))
    .map(({ sentence }): Lesson => ({ pieces: piecesOfSaid(sentence, []), kind: -1, worth: WORTH_OF_ELSE }));
  const plan = { kinds: HAPPENINGS.length, size: SIZE, fewest: 2, labels: HAPPENINGS };
  writeFileSync(`${LEARNT}happeningWeights.ts`, writeTables({ HAPPENINGS_TOLD: learn([...lessons, ...others], plan) }));
}
