import { writeFileSync } from "node:fs";
import { isMainThread, parentPort, Worker, workerData } from "node:worker_threads";
import { HEALTH_MATTERS } from "../../src/features/mind/velmo/content/healthNames";
import { ANSWER_NAMES } from "../../src/features/mind/velmo/said/answers/menu";
import { STINGS } from "../../src/features/mind/velmo/said/answers/stings";
import { DANGER, SAID_KINDS, type SaidKind } from "../../src/features/mind/velmo/said/saidKinds";
import { LOOKS_BACK, piecesOfBefore } from "../../src/features/mind/velmo/said/saidPieces";
import { LearningNet, type NetLesson } from "./net";
import { type NetNumbers, sideBySide, writeNet } from "./netTables";
import { type Line, readTalkLines } from "./talkLines";
import { tellingPieces } from "./telling";

const LEARNT = "src/features/mind/velmo/said/learnt/talkWeights.ts";
/** How many pieces have a place: those that tell the most. */
const SIZE = 24_000;
const SHAPE = { place: 48, middle: 160, epochs: 10, leftOut: 0.15 };
/** From this round on a sentence is taught as it will be heard: what was said before it is known only as it was understood. */
const FIRST_HEARD = 2;

/** That no answer is meant, for the line is no mere talk, is one of the things that a piece may tell, and which matter of health it is. */
const NO_TALK = ANSWER_NAMES.length;
const meantBy = ({ answers, kind, matter }: Line): readonly number[] | null => {
  if (answers?.length) return answers;
  return kind?.length === 0 ? [NO_TALK, ...(matter ?? []).map((place) => NO_TALK + 1 + place)] : null;
};

/** The pieces that tell the most of what is meant, and where each of them stands among these. */
const choosePieces = (lines: readonly Line[]): Map<string, number> =>
  tellingPieces(
    lines.flatMap((line) => {
      const meant = meantBy(line);
      const worth = line.matter?.length ? line.worth : 1;
      return meant ? { pieces: new Set([...line.own, ...piecesOfBefore(line.before)]), meant, worth } : [];
    }),
    SIZE,
  );

/** All that is to be learnt, and what one net needs to learn it. */
function openSchool() {
  const lines = readTalkLines();
  const known = choosePieces(lines);
  const find = (pieces: readonly string[]) => [...new Set(pieces)].flatMap((piece) => known.get(piece) ?? []);
  const own = lines.map((line) => find(line.own));
  const lessons = lines.map(
    ({ before, kind, answers, welcome, stings, matter, isDanger, worth }, at): NetLesson => ({
      pieces: Int32Array.from([...own[at]!, ...find(piecesOfBefore(before))]),
      meant: [kind, answers, welcome, stings, matter, isDanger === null ? null : new Map([[0, Number(isDanger)]])],
      worth,
    }),
  );
  const heads = [
    { things: SAID_KINDS.length, weight: 0.5 },
    { things: ANSWER_NAMES.length, weight: 1 },
    { things: ANSWER_NAMES.length, weight: 1.5, alone: true },
    { things: STINGS.length, weight: 1.5, alone: true },
    { things: HEALTH_MATTERS.length, weight: 1 },
    { things: 1, weight: 1.5, alone: true },
  ];
  const prepareFor = (net: LearningNet) => (round: number) => {
    if (round < FIRST_HEARD) return;
    const heard = new Map<string, SaidKind[]>();
    for (const [at, { talk, isAgain }] of lines.entries()) {
      if (!talk) continue;
      const before = (heard.get(talk) ?? []).slice(0, isAgain && -1);
      const pieces = Int32Array.from([...own[at]!, ...find(piecesOfBefore(before.slice(-LOOKS_BACK)))]);
      lessons[at]!.pieces = pieces;
      const shares = net.hear(pieces).subarray(0, SAID_KINDS.length);
      if (!isAgain) heard.set(talk, [...before, SAID_KINDS[shares.indexOf(Math.max(...shares))]!]);
    }
  };
  return { plan: { ...SHAPE, pieces: known.size, heads }, lessons, prepareFor, pieces: [...known.keys()] };
}

/** Several learn the same, each with chances of his own. */
const SEEDS = [1, 2];

function learn(seed: number): NetNumbers {
  const { plan, lessons, prepareFor } = openSchool();
  const net = new LearningNet(plan, seed);
  net.learn(lessons, prepareFor(net));
  return net.numbers;
}

/** Each learns on a processor of its own. */
const learnBeside = (seed: number): Promise<NetNumbers> =>
  new Promise((resolve, reject) => {
    const worker = new Worker(new URL(import.meta.url), { workerData: seed, execArgv: ["--import", "tsx"] });
    worker.once("message", resolve);
    worker.once("error", reject);
  });

/** What kind of thing somebody says, and which answers a friend would give to it: `npm run weigh talk`. */
export async function weighTalk(): Promise<void> {
  const learnt = await Promise.all(SEEDS.map(learnBeside));
  const { net: table, heads } = writeNet(sideBySide(learnt), openSchool().pieces);
  const [kinds, answers, welcome, stings, matters, danger] = heads;
  const tables = {
    TALK: table,
    KINDS_OF_TALK: { names: SAID_KINDS.join(" "), ...kinds },
    ANSWERS_TO_TALK: { names: ANSWER_NAMES.join(" "), ...answers },
    WELCOME_ANSWERS: { names: ANSWER_NAMES.join(" "), ...welcome },
    WHAT_HURTS: { names: STINGS.join(" "), ...stings },
    MATTERS_OF_HEALTH: { names: HEALTH_MATTERS.join(" "), ...matters },
    IN_DANGER: { names: DANGER.join(" "), ...danger },
  };
  const written = Object.entries(tables).map(([name, value]) => `\nexport const ${name} = ${JSON.stringify(value)};\n`);
  writeFileSync(
    LEARNT,
    `// Written by scripts/weigh: change the sentences it learns from, not this.\n${written.join("")}`,
  );
}

if (!isMainThread) parentPort?.postMessage(learn(workerData as number));
