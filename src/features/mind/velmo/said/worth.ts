import { openLayer, openRows } from "@/core/net";
import { ANSWER_NAMES, type AnswerName, answerOf } from "./answers/menu";
import type { SaidBack } from "./answers/takeUp";
import { FATES_OF_WORDS, FEELS_FATES, LIKENESS } from "./learnt/fateWeights";
import type { Listened } from "./listen";
import { HER_VIEWS } from "./takeSides";

/** How an answer may be taken: he feels heard, it is beside the point, or it hurts him. Else it says little. */
export const FATES = ["fits", "misses", "hurts"] as const;

/** Instead of any of her answers, a part of his own message. */
export const SAID_BACK = "saidBack";

/** An answer in these words: "好家伙" suits what is droll, and hurts beside a grief, where "哎哟" says little. */
export const inWords = (name: AnswerName, text: string): string => `${name}:${text}`;

/** All that she might say: her answers, whatever the words, and each of their words. */
export const WORDS: readonly string[] = [
  ...ANSWER_NAMES,
  SAID_BACK,
  ...ANSWER_NAMES.flatMap((name) => {
    const { says, softly = [] } = answerOf(name);
    return [...new Set([...says, ...softly])].map((text) => inWords(name, text));
  }),
];

const LEAST = 1e-3;
const oddsOf = (share: number): number => Math.log((share + LEAST) / (1 - share + LEAST)) / 3;

/** What tells of the message how anything would be taken that is said to it. */
export const readMoment = ({ felt, moment }: Listened): number[] => [
  ...felt,
  ...moment.heard.shares.map((share) => 2 * share),
];

const OF_ANSWER = [0, 0, 0, 0, 0, 0] as const;
const OF_PART = [0, 0, 0, 0] as const;

const oddsOfMostWelcome = ({ welcome }: Listened): number => oddsOf(Math.max(...welcome.values()));

/** How likely and how welcome an answer seems, beside the others too. */
export function likenessOfAnswer(heard: Listened, name: AnswerName, most = oddsOfMostWelcome(heard)): number[] {
  const { shares, welcome } = heard;
  const isWelcome = oddsOf(welcome.get(name) ?? 0);
  const isLikely = (Math.log(Math.max(shares.get(name) ?? 0, LEAST)) + 3) / 2;
  const behind = most - isWelcome;
  return [isWelcome, isLikely, isWelcome ** 2, isLikely ** 2, isWelcome * isLikely, behind, ...OF_PART];
}

/** How likely a friend would say back that part of the message, and how much of it that is. */
export function likenessOfPart({ welcome }: Listened, message: string, { text, sum }: SaidBack): number[] {
  return [...OF_ANSWER, sum / 10, text.length / message.length, text.length / 5, oddsOf(welcome.get("listen") ?? 0)];
}

const feel = openLayer(FEELS_FATES);
const weighWords = openRows(FATES_OF_WORDS);
const weighLikeness = openLayer(LIKENESS);
const rows = new Map(FATES_OF_WORDS.names.split(" ").map((words, row) => [words, row * FATES.length]));

/** An answer beside the point spoils three good ones, and one that hurts the evening. */
const COSTS = { misses: 3, hurts: 40 };
export const NO_ANSWERS: readonly AnswerName[] = ["dontKnowView", "dontKnowFact", "stumped"];
/** Whoever judges one of those by itself minds it less than who was given one before. */
const DISAPPOINTS = 0.4;

/** What something is worth that she might say, from 1, surely welcome, to far below 0. */
export interface Worth {
  /** In these words, or in any. */
  ofAnswer: (name: AnswerName, text?: string) => number;
  ofPart: (message: string, part: SaidBack) => number;
}

/**
 * The net of talk knows its own lessons too well to tell how far it may be trusted. A smaller one, which reads its thoughts, tells it,
 * learnt from evenings that taught the other nothing.
 */
export function weighAll(heard: Listened): Worth {
  const sumOf = weighWords(feel(readMoment(heard)).map(Math.tanh));
  const weigh = (row: number, likeness: readonly number[]) => {
    const parts = weighLikeness(likeness).map((sum, fate) => Math.exp(sum + sumOf(row + fate)));
    const [fits = 0, misses = 0, hurts = 0] = parts;
    return (fits - COSTS.misses * misses - COSTS.hurts * hurts) / (1 + fits + misses + hurts);
  };
  const most = oddsOfMostWelcome(heard);
  const rowOf = (name: string) => rows.get(name) ?? Number.NaN;
  return {
    ofAnswer: (name, text = "") =>
      weigh(rows.get(inWords(name, text)) ?? rowOf(name), likenessOfAnswer(heard, name, most)) -
      (NO_ANSWERS.includes(name) ? DISAPPOINTS : 0),
    ofPart: (message, part) => weigh(rowOf(SAID_BACK), likenessOfPart(heard, message, part)),
  };
}

/** Only so many of the likeliest were ever judged, and those that fit where no other does. */
const JUDGED = 12;

/** The answers that may be worth anything here. */
export function findLikely({ shares, welcome }: Listened): ReadonlySet<AnswerName> {
  const likeliness = (name: AnswerName) => (welcome.get(name) ?? 0) * Math.sqrt(shares.get(name) ?? 0);
  const likeliest = ANSWER_NAMES.toSorted((one, other) => likeliness(other) - likeliness(one)).slice(0, JUDGED);
  return new Set([...likeliest, ...HER_VIEWS.filter((name) => shares.get(name)), ...NO_ANSWERS, "listen"]);
}
