import { piecesOf, signsOf } from "../../src/features/talk/agent/memory/learnt/keepingPieces";
import { AFTER_KEPT } from "../../src/features/talk/agent/memory/learnt/matters";
import { readAsked, readEveryday, UNSEEN } from "./asked";
import { type Lesson, learn, readLabelled, writeTables } from "./learn";
import { readMemories } from "./memory";

const MEMORY = "src/features/talk/agent/memory/learnt/";
const SIZE = 4000;
/** Right after something was kept or told, such words are much likelier than among all that is said. */
const WORTH_OF_TALK = 0.05;
/** Who asks to forget something may say so here, too, and who keeps a dream tells one: these teach nothing. */
export const AKIN = ["forget", "dream_diary", "dream_keep"];

const leftOut = [...UNSEEN, ...(process.env.LEFT_OUT?.split(",") ?? [])];
export const readRows = (name: string, labels: readonly string[]) =>
  readLabelled(`${MEMORY}${name}.tsv`, [...labels, "talk"]).filter(({ rest }) => !leftOut.includes(rest.at(-1) ?? ""));

const lessonOf = (sentence: string, kind: number, worth = 1): Lesson => ({
  pieces: piecesOf(signsOf(sentence)),
  kind,
  worth,
});

/** What is said to a memory or a dream that was just kept or told: forget it, that's wrong, read it out. */
export function weighAfterKept() {
  const said = readRows("afterKept", AFTER_KEPT).map(({ label, rest: [sentence = ""] }) =>
    lessonOf(sentence, (AFTER_KEPT as readonly string[]).indexOf(label)),
  );
  const requests = readAsked().filter(({ label }) => !AKIN.includes(label));
  // "What's my wife's birthday" asks after a memory of its own, and not after the last one.
  const asked = readMemories().filter(({ label }) => label === "recall");
  const talk = [
    ...asked.map(({ text }) => lessonOf(text, -1, WORTH_OF_TALK * 2)),
    ...requests.map(({ sentence }) => lessonOf(sentence, -1, WORTH_OF_TALK)),
    ...readEveryday().map(({ sentence }) => lessonOf(sentence, -1, WORTH_OF_TALK)),
  ];
  const table = learn([...said, ...talk], { kinds: AFTER_KEPT.length, size: SIZE, fewest: 2 });
  return { "src/features/talk/agent/memory/learnt/afterWeights.ts": writeTables({ AFTER: table }) };
}
