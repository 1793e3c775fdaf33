import { writeFileSync } from "node:fs";
import { partsOf, piecesOfPart } from "../../src/features/mind/velmo/said/answers/takeUp";
import { readSaid } from "./asked";
import { type Lesson, learn, writeTables } from "./learn";

const SIZE = 4000;

/** Which part of his message a friend would say back to him: `tsx scripts/weigh parts`. */
export function weighParts(): void {
  const said = readSaid();
  // Elsewhere nobody has looked for them.
  const sets = new Set(said.flatMap(({ set, back }) => (back ? set : [])));
  const lessons = said
    .filter(({ set }) => sets.has(set))
    .flatMap(({ sentence, back }) =>
      [...partsOf(sentence)].map(
        ([part, sort]): Lesson => ({ pieces: piecesOfPart(sentence, part, sort), kind: part === back ? 0 : -1 }),
      ),
    );
  const table = learn(lessons, { kinds: 1, size: SIZE, fewest: 3 });
  writeFileSync("src/features/mind/velmo/said/learnt/partWeights.ts", writeTables({ PARTS_SAID_BACK: table }));
}
