import { readFileSync } from "node:fs";
import { NIGHT_FIGURES, QUESTION_KINDS } from "../../src/features/talk/agent/nights/learnt/labels";
import { piecesBeside, piecesOf } from "../../src/features/talk/agent/nights/learnt/pieces";
import { readAsked, readEveryday, readSaid, UNSEEN, worthOfSaid } from "./asked";
import { type Lesson, learn, readLabelled, writeTables } from "./learn";

const NIGHTS = "src/features/talk/agent/nights/learnt/";
/** These of the requests ask about nights, too, or about what is said of them. */
const OF_NIGHTS = ["last_night", "nights", "report"];
/** Whoever wants the report opened asks for no figure. */
const REPORT = "report";
/** "Slept at one, woke at seven, fill it in" sounds like a question, and wants something else done. */
const SOUND_ALIKE = ["enter_sleep", "measure"];
const WORTH_OF_ALIKE = 4;
const SIZES = { figures: 24_000, kinds: 20_000, matter: 24_000 };
/** What is said right after a night was shown is short, and there are few such sentences to learn from. */
const WORTH_AFTER = 3;

/** Who tells of his nights, and who asks about his health, says nearly the same as who asks for a figure. */
const WORTH_OF_TOLD = 5;

/** Who asks for none of the figures asks how the night was. */
const FIGURES: readonly string[] = [...NIGHT_FIGURES, "how"];
const KINDS: readonly string[] = QUESTION_KINDS;

interface Question {
  pieces: string[];
  figures: string[];
  kind: string;
  /** It makes sense only right after an answer: "那前天呢". */
  isAfter: boolean;
}

/**
 * The questions of `asked.tsv`. What each wants stands in its third column: "24 deep" is a figure of one night, "19 20 deep" of
 * two, "most deep" and the like of several; where no certain night is meant, "plain deep" or, for two figures, "plain deep+rem".
 * `after` marks what was said right after an answer, and there "talk" asks for nothing.
 */
function readQuestions(): { questions: Question[]; talk: string[][] } {
  const lines = readFileSync(`${NIGHTS}asked.tsv`, "utf8").trim().split("\n").slice(1);
  const questions: Question[] = [];
  const talk: string[][] = [];
  for (const line of lines) {
    const [when, question = "", wants = "", set = ""] = line.split("\t");
    if (UNSEEN.includes(set)) continue;
    const pieces = piecesOf(question);
    if (wants === "talk") {
      talk.push(pieces);
      continue;
    }
    const [first = "", ...rest] = wants.split(" ");
    const kind = /\d/.test(first) ? (rest.length > 1 ? "two" : "plain") : first;
    const figures = rest.at(-1)?.split("+") ?? [];
    if (!KINDS.includes(kind) || !figures.every((figure) => FIGURES.includes(figure)))
      throw new Error(`asked.tsv: nobody knows what "${wants}" is`);
    questions.push({ pieces, figures, kind, isAfter: when === "after" });
  }
  return { questions, talk };
}

/** Who wants a figure of his nights, who only tells of them, and who asks about his health, which no record answers. */
const readTold = (): Lesson[] =>
  readLabelled(`${NIGHTS}told.tsv`, ["ask", "tell", "health"])
    .filter(({ rest: [, set = ""] }) => !UNSEEN.includes(set))
    .map(({ label, rest: [sentence = ""] }) => ({
      pieces: piecesOf(sentence),
      kind: label === "ask" ? 0 : -1,
      worth: WORTH_OF_TOLD,
    }));

/** What somebody asks of his nights, and whether he does. */
export function weighNights() {
  const { questions, talk } = readQuestions();
  const worthOf = ({ isAfter }: Question) => (isAfter ? WORTH_AFTER : 1);
  const figures = questions.flatMap((question) =>
    question.figures.map(
      (figure): Lesson => ({
        pieces: question.pieces,
        kind: FIGURES.indexOf(figure),
        worth: worthOf(question),
      }),
    ),
  );
  const kinds = questions.map(
    (question): Lesson => ({
      pieces: piecesBeside(question.pieces, question.figures[0] ?? "how"),
      kind: KINDS.indexOf(question.kind),
      worth: worthOf(question),
    }),
  );
  const asked = readAsked();
  const requests = asked.filter(({ label }) => OF_NIGHTS.includes(label) && label !== REPORT);
  const others = [...asked, ...readEveryday()].filter(({ label }) => !OF_NIGHTS.includes(label));
  const talkOfAll = readSaid();
  const worth = worthOfSaid(talkOfAll);
  const said = talkOfAll.map(
    ({ sentence }): Lesson => ({
      get pieces() {
        return piecesOf(sentence);
      },
      kind: -1,
      worth,
    }),
  );
  const matter = [
    ...questions.map(
      (question): Lesson => ({
        pieces: question.pieces,
        kind: Number(question.isAfter),
        worth: worthOf(question),
      }),
    ),
    ...talk.map((pieces): Lesson => ({ pieces, kind: -1, worth: WORTH_AFTER })),
    ...readTold(),
    ...said,
    ...requests.map(({ sentence }): Lesson => ({ pieces: piecesOf(sentence), kind: 0 })),
    ...others.map(
      ({ label, sentence }): Lesson => ({
        pieces: piecesOf(sentence),
        kind: -1,
        worth: SOUND_ALIKE.includes(label) ? WORTH_OF_ALIKE : 1,
      }),
    ),
  ];
  const tables = {
    FIGURES: learn(figures, { kinds: FIGURES.length, size: SIZES.figures, fewest: 2 }),
    KINDS: learn(kinds, { kinds: KINDS.length, size: SIZES.kinds, fewest: 2 }),
    OF_NIGHTS: learn(matter, { kinds: 2, size: SIZES.matter, fewest: 2 }),
  };
  return { "src/features/talk/agent/nights/learnt/weights.ts": writeTables(tables) };
}
