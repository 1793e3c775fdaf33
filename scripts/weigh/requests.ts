import { writeFileSync } from "node:fs";
import { piecesOf } from "../../src/features/talk/agent/requests/learnt/pieces";
import { REQUEST_LABELS } from "../../src/features/talk/agent/requests/learnt/requestLabels";
import { LEARNT, readAsked, readEveryday } from "./asked";
import { type Lesson, learn, writeTables } from "./learn";

const SIZE = 45_000;
/** A tool that nobody asked for is worse than a wish unheard. */
const WORTH_OF_TALK = 1.3;

/** Talk, and whatever else only the ear for danger knows, is of no kind. */
function lessonOf(label: string, sentence: string): Lesson {
  const kind = (REQUEST_LABELS as readonly string[]).indexOf(label);
  return { pieces: piecesOf(sentence), kind, worth: kind < 0 ? WORTH_OF_TALK : 1 };
}

/** The ear for requests. */
export function weighRequests(): void {
  const asked = readAsked().map(({ label, sentence }) => lessonOf(label, sentence));
  const said = readEveryday().map(({ label, sentence }) => lessonOf(label, sentence));
  const table = learn([...asked, ...said], { kinds: REQUEST_LABELS.length, size: SIZE, fewest: 2 });
  writeFileSync(`${LEARNT}weights.ts`, writeTables({ REQUESTS: table }));
}
