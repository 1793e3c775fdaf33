import { type AnswerName, answerOf, MENU } from "../../src/features/mind/velmo/said/answers/menu";
import { SAID_KINDS } from "../../src/features/mind/velmo/said/saidKinds";
import { REQUEST_LABELS } from "../../src/features/talk/agent/requests/learnt/requestLabels";
import { readLabelled } from "./learn";

const LEARNT = "src/features/talk/agent/requests/learnt/";
/** These sets measure the ears: nothing may be learnt from them, nor tuned by them. */
export const UNSEEN: readonly string[] = ["5", "7"];

/** Whoever asks for something is in no danger: the ear for requests has its own use for what he asks. */
export const DANGER_LABELS = ["urgent", "possible", "none", ...REQUEST_LABELS];

/** Harmless for the ear for danger, and yet wanted of Velmo: all other ears would learn here that nobody wants it. */
const WISHES = ["keep", "asked"];

/** What people say to her of danger, and in everyday talk: the other ears learn from it what they needn't hear. */
export const readEveryday = (): { label: string; sentence: string }[] =>
  ["examples", "people"]
    .flatMap((name) => readLabelled(`src/features/talk/safety/learnt/${name}.tsv`, DANGER_LABELS))
    .flatMap(({ label, rest: [group = "", ...rest] }) =>
      WISHES.includes(group) ? [] : { label, sentence: rest.at(-1) ?? "" },
    );

/** What people ask Velmo for, and what only sounds like it ("none"). */
export const readAsked = (): { label: string; sentence: string; set: number }[] =>
  readLabelled(`${LEARNT}requests.tsv`, [...REQUEST_LABELS, "none"])
    .filter(({ rest: [, set = ""] }) => !UNSEEN.includes(set))
    .map(({ label, rest: [sentence = "", set] }) => ({ label, sentence, set: Number(set) }));

/** From such evenings the net of talk learns nothing, for they tell how well it hears. */
export const UNASKED = "?";

/** An answer that has gone, or a slip, would teach nothing without a word. */
function toAnswer(name: string): AnswerName {
  if (!(name in MENU)) throw new Error(`said.tsv: nobody knows the answer "${name}"`);
  return name as AnswerName;
}
const partsOf = (column: string): string[] => (column ? column.split(" ") : []);

/** The answers that a line names as fitting. */
export const readAnswers = (answers: string): AnswerName[] => partsOf(answers).map(toAnswer);

/**
 * The answers that were judged, each with its sign, and in which words it was given, where somebody noted them. What was thought of words
 * that she no longer says tells nothing of the others: "这样啊。" would pass for as lively as "好家伙" was.
 */
export const readJudged = (judged: string): { name: AnswerName; words: string; sign: string }[] =>
  partsOf(judged).flatMap((judgement) => {
    const words = judgement.slice(0, -1);
    const [answer = "", text] = words.split(":");
    const name = toAnswer(answer);
    return text && !answerOf(name).says.includes(text) ? [] : { name, words, sign: judgement.slice(-1) };
  });

/**
 * What people say most of the time: nothing is wanted in it, and nobody is in danger. `talk` joins the lines of a conversation,
 * `answers` are those of Velmo's that would fit, `back` tells who learns from the line (`docs/lists.md`), `hers` is what Velmo had just
 * said, where he really talked with her, and `judged` what people thought of answers that she might have given: "laugh+" or
 * "laugh:哈哈，真行。+" fits, "listen=" says little, "tired-" is beside the point, "takeCare!" hurts. Judged, and without `back`: written to
 * teach what hurts.
 */
export function readSaid(): {
  kind: string;
  sentence: string;
  talk: string;
  set: string;
  answers: string;
  back: string;
  hers: string;
  judged: string;
}[] {
  const said = readLabelled("src/features/mind/velmo/said/learnt/said.tsv", SAID_KINDS).map(
    ({ label, rest: [sentence = "", talk = "", set = "", answers = "", back = "", hers = "", judged = ""] }) => ({
      kind: label,
      sentence,
      talk,
      set,
      answers,
      back,
      hers,
      judged,
    }),
  );
  // Also where nobody learns from them: whoever takes an answer away would leave its name there.
  for (const { answers, judged } of said) {
    readAnswers(answers);
    readJudged(judged);
  }
  return said.filter(({ set }) => !UNSEEN.includes(set));
}

/** One in so many tells an ear as well what wants nothing of it, if it counts for the others (`worthOfSaid`). */
const STANDS_FOR = 4;
export const readSomeSaid = () => readSaid().filter((_, at) => at % STANDS_FOR === 0);

const ENOUGH = 31_000;
/** All of that together counts as so many lines, however long the list grows: it mustn't drown what people wish for. */
export const worthOfSaid = (said: readonly unknown[], enough = ENOUGH): number => Math.min(1, enough / said.length);
