import { writeFileSync } from "node:fs";
import { findWhatCounts } from "../../src/features/mind/velmo/said/answers/takeUp";
import { listen } from "../../src/features/mind/velmo/said/listen";
import { FATES, SAID_BACK, signsOfAnswers, signsOfSaidBack } from "../../src/features/mind/velmo/said/worth";
import { readJudged, readSaid, UNASKED } from "./asked";
import { type Lesson, learn, writeTables } from "./learn";

const LEARNT = "src/features/mind/velmo/said/learnt/fateWeights.ts";
const SIZE = 4000;
const FATE_OF: Readonly<Record<string, number>> = { "+": 0, "-": 1, "!": 2 };

/**
 * How far what the net of talk hears may be trusted: `tsx scripts/weigh fates`, after the talk. It learns from the evenings that the net
 * doesn't. `HELD=0` leaves out every other talk, to measure.
 */
export function weighFates(): void {
  const told = new Map<string, string[]>();
  const held = Number(process.env.HELD ?? -1);
  const lessons = readSaid().flatMap(({ sentence, talk, hers, judged, back }): Lesson[] => {
    if (back !== UNASKED) return [];
    const before = told.get(talk) ?? [];
    told.set(talk, [...before, sentence]);
    const heard = listen([...before, sentence], hers);
    if (!heard || Number(talk) % 2 === held) return [];
    const signsOf = signsOfAnswers(heard, sentence);
    const part = findWhatCounts(sentence);
    const ofPart = part ? signsOfSaidBack(heard, sentence, part) : [];
    return readJudged(judged).map(({ name, sign }) => ({
      pieces: (name as string) === SAID_BACK ? ofPart : signsOf(name),
      kind: FATE_OF[sign] ?? -1,
    }));
  });
  const table = learn(lessons, { kinds: FATES.length, size: SIZE, fewest: 3, labels: FATES });
  writeFileSync(LEARNT, writeTables({ ANSWER_FATES: table }));
}
