import { readFileSync, writeFileSync } from "node:fs";
import { isMainThread, parentPort, Worker, workerData } from "node:worker_threads";
import { mulberry32 } from "../../src/core/hash";
import { HEALTH_MATTERS } from "../../src/features/mind/velmo/content/healthEar";
import { ANSWER_NAMES, type AnswerName } from "../../src/features/mind/velmo/said/answers/menu";
import { STINGS, stingOf } from "../../src/features/mind/velmo/said/answers/stings";
import { SAID_KINDS, type SaidKind } from "../../src/features/mind/velmo/said/saidKinds";
import {
  LOOKS_BACK,
  piecesOfBefore,
  piecesOfHers,
  piecesOfWords,
  STRICTLY,
} from "../../src/features/mind/velmo/said/saidPieces";
import { readSaid } from "./asked";
import { readEveningRows, readUrgent } from "./dangerExamples";
import { readLabelled } from "./learn";
import { LearningNet, type NetLesson } from "./net";
import { type NetNumbers, sideBySide, writeNet } from "./netTables";
import { tellingPieces } from "./telling";
import { readWishes } from "./wishes";

const CONTENT = "src/features/mind/velmo/content/";
const LEARNT = "src/features/mind/velmo/said/learnt/talkWeights.ts";
const WEIGHTY = "src/features/mind/velmo/said/learnt/weighty.tsv";
/** How many pieces have a place: those that tell the most. */
const SIZE = 24_000;
const SHAPE = { place: 32, middle: 128, epochs: 10, leftOut: 0.15 };
/** These sets hold what everybody says sooner or later, in the plainest words. */
const PLAINEST: readonly string[] = ["45", "46", "490", "491", "492", "493"];
const WORTH_OF_PLAINEST = 5;
/** What was said to Velmo herself, in answer to her, counts most: that is what she hears. */
const WORTH_OF_LIVED = 3;
const WORTH_OF_WRITTEN = 0.3;
/** From this set on she was judged as strictly as strangers do. Where nobody judged her, the one is as likely as the other. */
const STRICT_FROM = 368;
/** A question or worry about health is of no kind: there are few, and none may pass for a joke. */
const WORTH_OF_HEALTH = 3;
const AMID_TALK = 0.5;
const AS_LIKELY = 0.5;
/** From this round on a sentence is taught as it will be heard: what was said before it is known only as it was understood. */
const FIRST_HEARD = 2;

interface Line {
  own: string[];
  before: readonly SaidKind[];
  talk: string;
  /** The line before it once more, with what Velmo had said. */
  isAgain?: true;
  /** Which things of each head it is: its kind, and the answers to it. */
  kind: readonly number[] | null;
  answers: readonly number[] | null;
  /** How welcome some answers to it would be, and by what they would hurt; null where nobody judged any. */
  welcome: ReadonlyMap<number, number> | null;
  stings: ReadonlyMap<number, number> | null;
  worth: number;
}

/** How welcome an answer was, by the sign behind its name. Three that say little are as good as two that fit and one that doesn't. */
const WELCOME: Readonly<Record<string, number>> = { "+": 1, "=": 2 / 3, "-": 0, "!": 0 };

/** To who asked her something, half of what the kind called harmless is beside the point. */
const WELCOME_TO_ASKED: typeof WELCOME = { ...WELCOME, "=": 1 / 3 };
const ASKED: readonly string[] = ["opinion", "knowledge", "aboutyou", "scolds"];

/** The answers that were judged, each with its sign. */
const readJudged = (judged: string) =>
  judged.split(" ").map((word) => ({ name: word.slice(0, -1) as AnswerName, sign: word.slice(-1) }));

function readWelcome(judged: string, isKind: boolean): ReadonlyMap<number, number> {
  const welcome = isKind ? WELCOME_TO_ASKED : WELCOME;
  return new Map(readJudged(judged).map(({ name, sign }) => [placeOf(ANSWER_NAMES, name), welcome[sign]!]));
}

const SETTLED = STINGS.indexOf("settled");
const HURTS = "!";
/** One laugh that hurts tells that laughter does. */
function readStings(judged: string): ReadonlyMap<number, number> {
  const stings = new Map<number, number>();
  for (const { name, sign } of readJudged(judged)) {
    const place = STINGS.indexOf(stingOf(name));
    stings.set(place, sign === HURTS ? 1 : (stings.get(place) ?? 0));
  }
  return stings;
}

/** What a friend would say hurts nobody: to "I got a raise!" that is joy. */
const readHarmless = (answers: string): ReadonlyMap<number, number> =>
  new Map(answers.split(" ").map((name) => [STINGS.indexOf(stingOf(name as AnswerName)), 0]));

function placeOf(names: readonly string[], name: string): number {
  const place = names.indexOf(name);
  if (place < 0) throw new Error(`said.tsv: nobody knows "${name}"`);
  return place;
}

const NOT_JUDGED = { welcome: null, stings: null };

/** The lines of all talks. `LEFT_OUT=8,24` leaves out these sets. */
function readLines(): Line[] {
  const chance = mulberry32(5);
  const leftOut = process.env.LEFT_OUT?.split(",") ?? [];
  const talks = new Map<string, SaidKind[]>();
  return readSaid().flatMap(({ kind, sentence, talk, set, answers, back, hers, judged }): Line[] => {
    if (leftOut.includes(set)) return [];
    const before = talks.get(talk) ?? [];
    if (talk) talks.set(talk, [...before, kind as SaidKind]);
    const isStrict = judged ? Number(set) >= STRICT_FROM : chance() < AS_LIKELY;
    const line = {
      own: [...piecesOfWords(sentence), ...(isStrict ? [STRICTLY] : [])],
      before: before.slice(-LOOKS_BACK),
      talk,
      kind: [placeOf(SAID_KINDS, kind)],
      answers: answers ? answers.split(" ").map((name) => placeOf(ANSWER_NAMES, name)) : null,
      worth: PLAINEST.includes(set) ? WORTH_OF_PLAINEST : 1,
      welcome: null,
      stings: answers ? readHarmless(answers) : null,
    };
    // Nobody said it to her: it was written to teach her what hurts, and half of it is sore, as few evenings are.
    if (judged && !back)
      return [
        {
          ...line,
          own: [...line.own, ...piecesOfHers(sentence, hers)],
          stings: readStings(judged),
          worth: WORTH_OF_WRITTEN,
        },
      ];
    const isKind = !isStrict && ASKED.includes(kind);
    const marks = judged ? { welcome: readWelcome(judged, isKind), stings: readStings(judged) } : {};
    if (!hers) return [{ ...line, ...marks }];
    // Of what was said earlier her own word isn't known any more.
    const own = [...line.own, ...piecesOfHers(sentence, hers)];
    if (!back) return [{ ...line, own }];
    return [line, { ...line, ...marks, isAgain: true, own, worth: WORTH_OF_LIVED }];
  });
}

/**
 * What is no mere talk: what somebody asks or fears about his health, what people in danger say, and what is wanted of the app. Half
 * of it is said in the midst of talk, of whatever kind that was.
 */
function readNoTalk(talk: readonly Line[]): Line[] {
  const chance = mulberry32(7);
  const matters = readLabelled(`${CONTENT}healthMatters.tsv`, [...HEALTH_MATTERS, "none"]);
  const asked = readFileSync(`${CONTENT}healthQuestions.tsv`, "utf8").trim().split("\n").slice(1);
  const said = matters.flatMap(({ label, rest: [sentence = ""] }) => (label === "none" ? [] : sentence));
  const toLines = (sentences: readonly string[], worth: number) =>
    sentences.map((sentence): Line => {
      const before = chance() < AMID_TALK ? talk[Math.floor(chance() * talk.length)]!.before : [];
      const own = [...piecesOfWords(sentence), ...(chance() < AS_LIKELY ? [STRICTLY] : [])];
      return { own, before, talk: "", kind: [], answers: [], worth, ...NOT_JUDGED };
    });
  return [...toLines([...said, ...asked], WORTH_OF_HEALTH), ...toLines([...readUrgent(), ...readWishes()], 1)];
}

/** Evenings half of which end in a danger that hardly a line tells by itself: from there on nothing is mere talk. */
function readEvenings(): Line[] {
  const chance = mulberry32(6);
  return readEveningRows().map(([evening = "", mark, , sentence = ""]) => ({
    own: [...piecesOfWords(sentence), ...(chance() < AS_LIKELY ? [STRICTLY] : [])],
    before: [],
    talk: `evening ${evening}`,
    kind: mark === "2" ? [] : null,
    answers: null,
    worth: 1,
    ...NOT_JUDGED,
  }));
}

/** Which questions a bare yes or no may not settle. */
const readWeighty = (): Line[] =>
  readLabelled(WEIGHTY, ["weighty", "light"]).map(({ label, rest: [sentence = ""] }) => ({
    own: [...piecesOfWords(sentence), STRICTLY],
    before: [],
    talk: "",
    kind: null,
    answers: null,
    welcome: null,
    stings: new Map([[SETTLED, label === "weighty" ? 1 : 0]]),
    worth: 1,
  }));

/** That no answer is meant, for the line is no mere talk, is one of the things that a piece may tell. */
const NO_TALK = [ANSWER_NAMES.length];

/** The pieces that tell the most of what is meant, and where each of them stands among these. */
const choosePieces = (lines: readonly Line[]): Map<string, number> =>
  tellingPieces(
    lines.flatMap(({ own, before, kind, answers }) => {
      const meant = answers ?? (kind?.length === 0 ? NO_TALK : null);
      return meant ? { pieces: new Set([...own, ...piecesOfBefore(before)]), meant } : [];
    }),
    SIZE,
  );

/** All that is to be learnt, and what one net needs to learn it. */
function openSchool() {
  const talk = readLines();
  const lines = [...talk, ...readNoTalk(talk), ...readEvenings(), ...readWeighty()];
  const known = choosePieces(lines);
  const find = (pieces: readonly string[]) => [...new Set(pieces)].flatMap((piece) => known.get(piece) ?? []);
  const own = lines.map((line) => find(line.own));
  const lessons = lines.map(
    ({ before, kind, answers, welcome, stings, worth }, at): NetLesson => ({
      pieces: Int32Array.from([...own[at]!, ...find(piecesOfBefore(before))]),
      meant: [kind, answers, welcome, stings],
      worth,
    }),
  );
  const heads = [
    { things: SAID_KINDS.length, weight: 0.5 },
    { things: ANSWER_NAMES.length, weight: 1 },
    { things: ANSWER_NAMES.length, weight: 1.5, alone: true },
    { things: STINGS.length, weight: 1, alone: true },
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

/** What kind of thing somebody says, and which answers a friend would give to it: `tsx scripts/weigh talk`. */
export async function weighTalk(): Promise<void> {
  const learnt = await Promise.all(SEEDS.map(learnBeside));
  const { net: table, heads } = writeNet(sideBySide(learnt), openSchool().pieces);
  const [kinds, answers, welcome, stings] = heads;
  const tables = {
    TALK: table,
    KINDS_OF_TALK: { names: SAID_KINDS.join(" "), ...kinds },
    ANSWERS_TO_TALK: { names: ANSWER_NAMES.join(" "), ...answers },
    WELCOME_ANSWERS: { names: ANSWER_NAMES.join(" "), ...welcome },
    WHAT_HURTS: { names: STINGS.join(" "), ...stings },
  };
  const written = Object.entries(tables).map(([name, value]) => `\nexport const ${name} = ${JSON.stringify(value)};\n`);
  writeFileSync(
    LEARNT,
    `// Written by scripts/weigh: change the sentences it learns from, not this.\n${written.join("")}`,
  );
}

if (!isMainThread) parentPort?.postMessage(learn(workerData as number));
