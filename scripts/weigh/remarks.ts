import { listen } from "../../src/features/mind/velmo/said/listen";
import { findRemarks } from "../../src/features/mind/velmo/said/remark";
import { UNSEEN } from "./asked";
import { type Lesson, learn, readRows, writeTables } from "./learn";

const LEARNT = "src/features/mind/velmo/said/learnt/";
const SIZE = 20_000;
/** He likes it, it says nothing to him, it puzzles or hurts him. */
const WORTHS = [1.5, 1, 3] as const;

/** Which remark on the things of his day a friend would make: `npm run weigh remarks`. */
export function weighRemarks() {
  const lessons = readRows(`${LEARNT}remarks.tsv`)
    .filter((row) => !UNSEEN.includes(row.at(-1) ?? ""))
    .flatMap(([earlier = "", before = "", message = "", hers = "", plain = "", ...judged]): Lesson[] => {
      const told = [earlier, before, message].filter(Boolean);
      const heard = listen(told, hers);
      if (!heard) return [];
      const fates = WORTHS.map((_, fate) => judged[fate]?.split(" / ") ?? []);
      return findRemarks(heard, told, hers, plain).flatMap(({ text, signs }): Lesson[] => {
        const fate = fates.findIndex((texts) => texts.includes(text));
        return fate < 0 ? [] : [{ pieces: signs, kind: fate ? -1 : 0, worth: WORTHS[fate]! }];
      });
    });
  return {
    [`${LEARNT}remarkWeights.ts`]: writeTables({ REMARKS: learn(lessons, { kinds: 1, size: SIZE, fewest: 2 }) }),
  };
}
