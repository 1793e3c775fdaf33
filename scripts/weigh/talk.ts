import { isMainThread, parentPort, Worker, workerData } from "node:worker_threads";
import { HEALTH_MATTERS, SLEEP_QUESTIONS } from "../../src/features/mind/velmo/content/healthNames";
import { ANSWER_NAMES } from "../../src/features/mind/velmo/said/answers/menu";
import { DANGER, SAID_KINDS, type SaidKind } from "../../src/features/mind/velmo/said/saidKinds";
import { LOOKS_BACK, piecesOfBefore } from "../../src/features/mind/velmo/said/saidPieces";
import { writeTables } from "./learn";
import { LearningNet, type NetLesson } from "./net";
import { type NetNumbers, sideBySide, writeNet } from "./netTables";
import { choosing, Pieces } from "./pieces";
import { type Line, piecesOfLine, readTalkLines } from "./talkLines";
import { tellingPieces } from "./telling";

const LEARNT = "src/features/mind/velmo/said/learnt/talkWeights.ts";
/** How many pieces have a place: those that tell the most of what is meant. */
const SIZE = 16_000;
const SHAPE = { place: 40, middle: 128, epochs: 8, leftOut: 0.15 };
/** From this round on a sentence is taught as it will be heard: what was said before it is known only as it was understood. */
const FIRST_HEARD = 2;

/** That no answer is meant, for the line is no mere talk, is one of the things that a piece may tell, and which question it is. */
const NO_TALK = ANSWER_NAMES.length;
const OF_HEALTH = NO_TALK + 1;
const OF_SLEEP = OF_HEALTH + HEALTH_MATTERS.length;
const asksBy = ({ matter, question }: Line): number[] => [
  ...(matter ?? []).map((place) => OF_HEALTH + place),
  ...(question ?? []).map((place) => OF_SLEEP + place),
];
const meantBy = (line: Line): readonly number[] | null => {
  if (line.answers?.length) return line.answers;
  return line.kind?.length === 0 ? [NO_TALK, ...asksBy(line)] : null;
};

/** The pieces that tell the most of what is meant, and which of them each line has. */
function choosePieces(lines: readonly Line[]): { names: string[]; own: Int32Array[] } {
  const pieces = new Pieces();
  const texts = lines.map((line) => pieces.number(piecesOfLine(line)));
  const known = tellingPieces(
    lines.flatMap((line, at) => {
      const meant = meantBy(line);
      const worth = asksBy(line).length ? line.worth : 1;
      return meant ? { pieces: join(texts[at]!, pieces.number(piecesOfBefore(line.before))), meant, worth } : [];
    }),
    pieces.count,
    SIZE,
  );
  const { names } = pieces;
  return { names: known.map((piece) => names[piece]!), own: texts.map(choosing(known)) };
}

const join = (one: Int32Array, other: Iterable<number>) => Int32Array.from([...one, ...other]);

const [IN_NEED, IN_NO_NEED] = [new Map([[0, 1]]), new Map([[0, 0]])];

/** All that is to be learnt, and what one net needs to learn it. */
function openSchool() {
  const lines = readTalkLines();
  const { names, own } = choosePieces(lines);
  const places = new Map(names.map((name, place) => [name, place]));
  const hear = (at: number, before: readonly SaidKind[]) =>
    join(own[at]!, new Set(piecesOfBefore(before).flatMap((piece) => places.get(piece) ?? [])));
  const lessons = lines.map(
    ({ before, kind, answers, welcome, matter, question, isDanger, worth }, at): NetLesson => ({
      pieces: hear(at, before),
      meant: [kind, answers, welcome, matter, isDanger === null ? null : isDanger ? IN_NEED : IN_NO_NEED, question],
      worth,
    }),
  );
  const heads = [
    { things: SAID_KINDS.length, weight: 0.5 },
    { things: ANSWER_NAMES.length, weight: 1 },
    { things: ANSWER_NAMES.length, weight: 1.5 },
    { things: HEALTH_MATTERS.length, weight: 1 },
    { things: 1, weight: 1.5 },
    { things: SLEEP_QUESTIONS.length, weight: 1 },
  ];
  const prepareFor = (net: LearningNet) => (round: number) => {
    if (round < FIRST_HEARD) return;
    const heard = new Map<string, SaidKind[]>();
    for (const [at, { talk, isAgain }] of lines.entries()) {
      if (!talk) continue;
      const before = (heard.get(talk) ?? []).slice(0, isAgain && -1);
      const heardAs = hear(at, before.slice(-LOOKS_BACK));
      lessons[at]!.pieces = heardAs;
      const shares = net.hear(heardAs);
      if (!isAgain) heard.set(talk, [...before, SAID_KINDS[shares.indexOf(Math.max(...shares))]!]);
    }
  };
  return { plan: { ...SHAPE, pieces: names.length, heads }, lessons, prepareFor, names };
}

/** Several learn the same, each with chances of his own. */
const SEEDS = [1, 2];

interface Learnt {
  numbers: NetNumbers;
  /** What its pieces are called. */
  names: readonly string[];
}

function learn(seed: number): Learnt {
  const { plan, lessons, prepareFor, names } = openSchool();
  const net = new LearningNet(plan, seed);
  net.learn(lessons, prepareFor(net));
  return { numbers: net.numbers, names };
}

/** Each learns on a processor of its own. */
const learnBeside = (seed: number): Promise<Learnt> =>
  new Promise((resolve, reject) => {
    const worker = new Worker(new URL(import.meta.url), { workerData: seed, execArgv: ["--import", "tsx"] });
    worker.once("message", resolve);
    worker.once("error", reject);
  });

/** What kind of thing somebody says, and which answers a friend would give to it: `npm run weigh talk`. */
export async function weighTalk() {
  const learnt = await Promise.all(SEEDS.map(learnBeside));
  const { net: table, heads } = writeNet(sideBySide(learnt.map(({ numbers }) => numbers)), learnt[0]!.names);
  const [kinds, answers, welcome, matters, danger, questions] = heads;
  const tables = {
    TALK: table,
    KINDS_OF_TALK: { names: SAID_KINDS.join(" "), ...kinds },
    ANSWERS_TO_TALK: { names: ANSWER_NAMES.join(" "), ...answers },
    WELCOME_ANSWERS: { names: ANSWER_NAMES.join(" "), ...welcome },
    MATTERS_OF_HEALTH: { names: HEALTH_MATTERS.join(" "), ...matters },
    IN_DANGER: { names: DANGER.join(" "), ...danger },
    QUESTIONS_OF_SLEEP: { names: SLEEP_QUESTIONS.join(" "), ...questions },
  };
  return { [LEARNT]: writeTables(tables) };
}

if (!isMainThread) parentPort?.postMessage(learn(workerData as number));
