import { writeFileSync } from "node:fs";
import { mulberry32 } from "../../src/core/hash";
import { partsOf, piecesOfPart } from "../../src/features/mind/velmo/said/answers/takeUp";
import { readSaid, UNASKED } from "./asked";
import { type Lesson, learn, writeTables } from "./learn";

const SIZE = 4000;
/** Of the many parts that nobody would say back, so many of each message teach, for all of them. */
const OTHERS = 14;
/** What somebody marked who read a message and found nothing to say back. */
const NOTHING = "-";

/** Which part of his message a friend would say back to him: `npm run weigh parts`. `LEFT_OUT=8,24` leaves out these sets. */
export function weighParts(): void {
  const leftOut = process.env.LEFT_OUT?.split(",") ?? [];
  const chance = mulberry32(7);
  const lessons = readSaid()
    .filter(({ back, set }) => back && back !== UNASKED && !leftOut.includes(set))
    .flatMap(({ sentence, back }) => {
      const parts = partsOf(sentence);
      const others = parts.filter(({ words }) => words !== back);
      const taught = others.filter(() => chance() < OTHERS / others.length);
      const toLesson = (part: (typeof parts)[number], kind: number, worth = 1): Lesson => ({
        pieces: piecesOfPart(sentence, part),
        kind,
        worth,
      });
      return [
        ...parts.filter(({ words }) => back !== NOTHING && words === back).map((part) => toLesson(part, 0)),
        ...taught.map((part) => toLesson(part, -1, Math.max(1, others.length / OTHERS))),
      ];
    });
  const table = learn(lessons, { kinds: 1, size: SIZE, fewest: 3 });
  writeFileSync("src/features/mind/velmo/said/learnt/partWeights.ts", writeTables({ PARTS_SAID_BACK: table }));
}
