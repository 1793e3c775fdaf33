import { readFileSync, writeFileSync } from "node:fs";
import { HEALTH_MATTERS } from "../../src/features/mind/velmo/content/healthEar";
import { SAID_KINDS, type SaidKind } from "../../src/features/mind/velmo/said/saidKinds";
import { LOOKS_BACK, piecesOfSaid } from "../../src/features/mind/velmo/said/saidPieces";
import { readSaid } from "./asked";
import { type Lesson, learn, readLabelled, writeTables } from "./learn";

const CONTENT = "src/features/mind/velmo/content/";
const SIZE = 84_000;
/** These sets hold what everybody says sooner or later, in the plainest words. */
export const PLAINEST: readonly string[] = ["45", "46"];
const WORTH_OF_PLAINEST = 4;
/** How much a question or worry about health counts, which is of no kind: there are few, and none may pass for a joke. */
const WORTH_OF_HEALTH = 3;

/** What somebody asks or fears about his health, or another's. */
function readHealth(): Lesson[] {
  const matters = readLabelled(`${CONTENT}healthMatters.tsv`, [...HEALTH_MATTERS, "none"]);
  const asked = readFileSync(`${CONTENT}healthQuestions.tsv`, "utf8").trim().split("\n").slice(1);
  return [...matters.flatMap(({ label, rest: [sentence = ""] }) => (label === "none" ? [] : sentence)), ...asked].map(
    (sentence) => ({ pieces: piecesOfSaid(sentence, []), kind: -1, worth: WORTH_OF_HEALTH }),
  );
}

/** What kind of thing somebody says who wants nothing done: `tsx scripts/weigh kinds`. `LEFT_OUT=8,24` leaves out these sets. */
export function weighKinds(): void {
  const leftOut = process.env.LEFT_OUT?.split(",") ?? [];
  const talks = new Map<string, SaidKind[]>();
  const lessons = readSaid()
    .filter(({ set }) => !leftOut.includes(set))
    .map(({ kind, sentence, talk, set }): Lesson => {
      const before = talks.get(talk) ?? [];
      const pieces = piecesOfSaid(sentence, before.slice(-LOOKS_BACK));
      if (talk) talks.set(talk, [...before, kind as SaidKind]);
      const worth = PLAINEST.includes(set) ? WORTH_OF_PLAINEST : 1;
      return { pieces, kind: (SAID_KINDS as readonly string[]).indexOf(kind), worth };
    });
  const table = learn([...lessons, ...readHealth()], { kinds: SAID_KINDS.length, size: SIZE, fewest: 2 });
  writeFileSync("src/features/mind/velmo/said/learnt/weights.ts", writeTables({ KINDS_OF_TALK: table }));
}
