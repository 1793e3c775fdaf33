import { PLACES, piecesOfPlace } from "../../src/features/talk/safety/learnt/afterAlarm";
import { UNSEEN } from "./asked";
import { learn, readLabelled, writeTables } from "./learn";

const LEARNT = "src/features/talk/safety/learnt/";
const SIZE = 800;

/** These may be said on any evening, and tell nothing of the danger. */
const ANY = "any";

/** What people say before an alarm that was right, and after it. */
export const readAfter = () =>
  readLabelled(`${LEARNT}afterAlarm.tsv`, ["before", "after", "called"])
    .filter(({ rest: [, , set = ""] }) => !UNSEEN.includes(set))
    .map(({ label, rest: [danger = "", sentence = "", , evening = ""] }) => ({ label, danger, sentence, evening }));

/** Of which evenings somebody is at the wheel, or beside a fire. */
export function weighAfterAlarm() {
  const evenings = new Map<string, { danger: string; text: string }>();
  for (const { danger, sentence, evening } of readAfter()) {
    if (evening === ANY) continue;
    const known = evenings.get(evening || sentence)?.text;
    evenings.set(evening || sentence, { danger, text: known ? `${known}\n${sentence}` : sentence });
  }
  const told = [...evenings.values()].map(({ danger, text }) => ({
    pieces: piecesOfPlace(text),
    kind: (PLACES as readonly string[]).indexOf(danger),
  }));
  const table = learn(told, { kinds: PLACES.length, size: SIZE, fewest: 2, labels: PLACES });
  return { "src/features/talk/safety/learnt/afterWeights.ts": writeTables({ PLACES_OF_DANGER: table }) };
}
