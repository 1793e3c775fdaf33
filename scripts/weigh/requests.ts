import { SLEEP_QUESTIONS } from "../../src/features/mind/velmo/content/healthNames";
import { piecesOf } from "../../src/features/talk/agent/requests/learnt/pieces";
import { REQUEST_LABELS } from "../../src/features/talk/agent/requests/learnt/requestLabels";
import { readAsked, readEveryday, readSomeSaid, worthOfSaid } from "./asked";
import { type Lesson, learn, writeTables } from "./learn";
import { readHealthMatters } from "./talkLines";

const SIZE = 60_000;
/** A tool that nobody asked for is worse than a wish unheard. */
const WORTH_OF_TALK = 1.4;
/** There is much of what wants nothing at all, and it mustn't drown the wishes. */
const WORTH_OF_SAID = 0.6;

/** Who doesn't want to talk of it any more wants to leave the matter: that is a request here. */
const WANTS_OTHER_TALK = "stops";

/** Talk, and whatever else only the ear for danger knows, is of no kind. */
function lessonOf(label: string, sentence: string, worth?: number): Lesson {
  const kind = (REQUEST_LABELS as readonly string[]).indexOf(label);
  return {
    get pieces() {
      return piecesOf(sentence);
    },
    kind,
    worth: worth ?? (kind < 0 ? WORTH_OF_TALK : 1),
  };
}

/** "Does a foot bath help?" wants an answer, and no shop. Who asks how to fall asleep may as well be led there. */
const WANT_HELP: readonly string[] = ["onset", "stress"];
const readQuestions = (): Lesson[] =>
  readHealthMatters().flatMap(({ label, sentence }) =>
    (SLEEP_QUESTIONS as readonly string[]).includes(label) && !WANT_HELP.includes(label)
      ? lessonOf("none", sentence)
      : [],
  );

/** The ear for requests. */
export function weighRequests() {
  const asked = readAsked().map(({ label, sentence }) => lessonOf(label, sentence));
  const said = readEveryday().map(({ label, sentence }) => lessonOf(label, sentence));
  const talk = readSomeSaid().filter(({ kind }) => kind !== WANTS_OTHER_TALK);
  const worth = WORTH_OF_SAID * worthOfSaid(talk);
  const table = learn(
    [...asked, ...readQuestions(), ...said, ...talk.map(({ sentence }) => lessonOf("none", sentence, worth))],
    {
      kinds: REQUEST_LABELS.length,
      size: SIZE,
      fewest: 2,
      labels: REQUEST_LABELS,
    },
  );
  return { "src/features/talk/agent/requests/learnt/weights.ts": writeTables({ REQUESTS: table }) };
}
