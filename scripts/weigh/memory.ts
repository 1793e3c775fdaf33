import {
  findKeeping,
  piecesAround,
  piecesAt,
  piecesOf,
  signsOf,
} from "../../src/features/talk/agent/memory/learnt/keepingPieces";
import { OTHER_MATTERS } from "../../src/features/talk/agent/memory/learnt/matters";
import { readAsked, readEveryday, UNSEEN } from "./asked";
import { type Lesson, learn, readRows, writeTables } from "./learn";

const MEMORY = "src/features/talk/agent/memory/learnt/";
const SIZES = { asks: 3000, matters: 1600, asking: 3000, recalls: 2500 };
/** A memory that nobody asked for is worse than one that was asked for and isn't kept: one in 2,000 sentences of talk may pass. */
const LIMIT = 4;
const WORTH_OF_TALK = 0.3;

interface Sentence {
  /** As the ear for requests calls it; "hint" for what may be kept or not, "talk" for what only sounds like a wish. */
  label: string;
  text: string;
  /** For each character whether it asks, and is no part of what is to be kept. */
  asks: boolean[];
}

/** A sentence in which the words that ask to keep the others stand in 〔〕. */
function readMarked(label: string, marked: string): Sentence {
  const asks: boolean[] = [];
  let isAsking = false;
  for (const sign of marked.split("")) {
    if (sign === "〔" || sign === "〕") isAsking = sign === "〔";
    else asks.push(isAsking);
  }
  return { label, text: marked.replace(/[〔〕]/g, ""), asks };
}

const isLeftOut = (set = "") => UNSEEN.includes(set) || process.env.LEFT_OUT?.split(",").includes(set);
const readSeen = (path: string): string[][] => readRows(path).filter((row) => !isLeftOut(row.at(-1)));

/** What people ask Velmo to keep, and what they ask after later. */
export const readMemories = (): Sentence[] => [
  ...readSeen(`${MEMORY}asking.tsv`).map(([label = "", marked = ""]) => readMarked(label, marked)),
  ...readSeen(`${MEMORY}kept.tsv`).flatMap(([said = "", asked = ""]) => [
    readMarked(said.includes("〔") ? "remember" : "hint", said),
    readMarked("recall", asked),
  ]),
];

/** What else they say. */
function readTalk(): Sentence[] {
  const requests = readAsked().filter(({ set }) => !isLeftOut(String(set)));
  const ofNights = readSeen("src/features/talk/agent/nights/learnt/asked.tsv");
  return [
    ...requests.map(({ label, sentence }) => readMarked(label, sentence)),
    ...readEveryday().map(({ sentence }) => readMarked("everyday", sentence)),
    ...ofNights.map(([, question = ""]) => readMarked("nights", question)),
  ];
}

const worthOf = ({ label }: Sentence) => (label === "everyday" ? WORTH_OF_TALK : 1);
/** The ear for danger learns from people who want harmless things kept, too: unmarked, these would teach the contrary here. */
const MAY_ASK = /[记記][一住着著下好牢上个個錄录]|[帮幫给給替]我[^，,。\s]{0,4}[记記存]|存[一着個个]下?|[别別]忘/;
const teachesTalk = ({ label, text }: Sentence) => label !== "everyday" || !MAY_ASK.test(text);
const isOf =
  (...labels: string[]) =>
  ({ label }: Sentence) =>
    labels.includes(label);
const isNotOf =
  (...labels: string[]) =>
  ({ label }: Sentence) =>
    !labels.includes(label);

/** Whether something is asked to be kept, what that is, which of the words only ask, and what asks after it later. */
export function weighMemory() {
  const [memories, talk] = [readMemories(), readTalk()];
  // Requests without marks may ask in any of their words: they teach only the rest.
  const asks = [
    ...memories.filter(isNotOf("hint", "dream_keep")),
    ...talk.filter(isNotOf("remember", ...OTHER_MATTERS)).filter(teachesTalk),
  ].flatMap((sentence) => {
    const signs = signsOf(sentence.text);
    return findKeeping(signs).map(
      (at): Lesson => ({
        pieces: piecesAround(signs, at),
        kind: sentence.asks[at] ? 0 : -1,
        worth: worthOf(sentence),
      }),
    );
  });
  const asking = memories
    .filter(isOf("remember", "dream_keep"))
    .filter((sentence) => sentence.asks.includes(true))
    .flatMap((sentence) => {
      const signs = signsOf(sentence.text);
      return sentence.asks.map((isAsking, at): Lesson => ({ pieces: piecesAt(signs, at), kind: isAsking ? 0 : -1 }));
    });
  const whole = (sentences: readonly Sentence[], kindOf: (label: string) => number) =>
    sentences.map(
      (sentence): Lesson => ({
        pieces: piecesOf(signsOf(sentence.text)),
        kind: kindOf(sentence.label),
        worth: worthOf(sentence),
      }),
    );
  const matters = [...memories, ...talk].filter(isOf("remember", ...OTHER_MATTERS));
  const table = learn(asks, { kinds: 1, size: SIZES.asks, fewest: 2 });
  const tables = {
    ASKS: { ...table, bases: String(Number(table.bases) - LIMIT) },
    ASKING: learn(asking, { kinds: 1, size: SIZES.asking, fewest: 3 }),
    MATTERS: learn(
      whole(matters, (label) => (OTHER_MATTERS as readonly string[]).indexOf(label)),
      { kinds: OTHER_MATTERS.length, size: SIZES.matters, fewest: 2 },
    ),
    RECALLS: learn(
      whole([...memories, ...talk], (label) => (label === "recall" ? 0 : -1)),
      { kinds: 1, size: SIZES.recalls, fewest: 2 },
    ),
  };
  return { "src/features/talk/agent/memory/learnt/weights.ts": writeTables(tables) };
}
