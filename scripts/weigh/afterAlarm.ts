import {
  DANGERS,
  type Danger,
  KINDS_AFTER,
  piecesAfter,
  piecesOfWords,
} from "../../src/features/talk/safety/learnt/afterKinds";
import { readSaid, UNSEEN } from "./asked";
import { learn, readLabelled, writeTables } from "./learn";

const LEARNT = "src/features/talk/safety/learnt/";

export const leftOut = [...UNSEEN, ...(process.env.LEFT_OUT?.split(",") ?? [])];

/** These lines come before the alarm, and only tell which danger it is. */
export const BEFORE = "before";
/** These may be said on any evening, and tell nothing of the danger. */
export const ANY = "any";

export const readAfter = () =>
  readLabelled(`${LEARNT}afterAlarm.tsv`, [...KINDS_AFTER, "talk", BEFORE])
    .filter(({ rest: [, , set = ""] }) => !leftOut.includes(set))
    .map(({ label, rest: [danger = "", sentence = "", , evening = ""] }) => ({ label, danger, sentence, evening }));

/** One of so many sentences of ordinary talk is enough to know it by. */
const TALK_APART = 5;
const WORTH_OF_TALK_AFTER = 0.08;
const SIZE_AFTER = 14000;
const SIZE_OF_DANGERS = 2400;

/** What people say after an alarm that they didn't deny, and of which danger their whole evening tells. */
export function weighAfterAlarm() {
  const rows = readAfter();
  const stranger = rows.find(({ danger }) => !(DANGERS as readonly string[]).includes(danger));
  if (stranger) throw new Error(`Nobody knows the danger "${stranger.danger}"`);
  const talk = readSaid().filter((_, at) => at % TALK_APART === 0);

  const said = rows
    .filter(({ label }) => label !== BEFORE)
    .map(({ label, danger, sentence }) => ({
      pieces: piecesAfter(sentence, danger as Danger),
      kind: (KINDS_AFTER as readonly string[]).indexOf(label),
    }));
  const others = talk.map(({ sentence }) => ({
    pieces: piecesOfWords(sentence),
    kind: -1,
    worth: WORTH_OF_TALK_AFTER,
  }));
  const kinds = learn([...said, ...others], {
    kinds: KINDS_AFTER.length,
    size: SIZE_AFTER,
    fewest: 2,
    labels: KINDS_AFTER,
  });

  const evenings = new Map<string, { danger: string; text: string }>();
  for (const { danger, sentence, evening } of rows) {
    if (evening === ANY) continue;
    const known = evenings.get(evening || sentence)?.text;
    evenings.set(evening || sentence, { danger, text: known ? `${known}\n${sentence}` : sentence });
  }
  const all = [...evenings.values()];
  // The list holds much more of some dangers than of others, which says nothing of how likely they are.
  const worthOf = (danger: string) =>
    all.length / DANGERS.length / all.filter((other) => other.danger === danger).length;
  const worths = new Map(DANGERS.map((danger) => [danger as string, worthOf(danger)]));
  const told = all.map(({ danger, text }) => ({
    pieces: piecesOfWords(text),
    kind: (DANGERS as readonly string[]).indexOf(danger),
    worth: worths.get(danger),
  }));
  const dangers = learn(told, { kinds: DANGERS.length, size: SIZE_OF_DANGERS, fewest: 2, labels: DANGERS });
  return {
    "src/features/talk/safety/learnt/afterWeights.ts": writeTables({ AFTER_ALARM: kinds, WHICH_DANGER: dangers }),
  };
}
