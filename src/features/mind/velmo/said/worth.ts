import { openLayer, openRows } from "@/core/net";
import { ANSWER_NAMES, type AnswerName, answerOf } from "./answers/menu";
import { FATES_OF_WORDS, FEELS_FATES, LIKENESS } from "./learnt/fateWeights";
import type { Listened } from "./listen";

/** How an answer may be taken: he feels heard, it is beside the point, or it hurts him. Else it says little. */
export const FATES = ["fits", "misses", "hurts"] as const;

/** An answer in these words: "好家伙" suits what is droll, and hurts beside a grief, where "哎哟" says little. */
export const inWords = (name: AnswerName, text: string): string => `${name}:${text}`;

/** All that she might say: her answers, whatever the words, and each of their words. */
export const WORDS: readonly string[] = [
  ...ANSWER_NAMES,
  ...ANSWER_NAMES.flatMap((name) => answerOf(name).says.map((text) => inWords(name, text))),
];

const LEAST = 1e-3;
const oddsOf = (share: number): number => Math.log((share + LEAST) / (1 - share + LEAST)) / 3;

/** What tells of the message how anything would be taken that is said to it. */
export const readMoment = ({ felt, moment, isLoud }: Listened): number[] => [
  ...felt,
  ...moment.heard.shares.map((share) => 2 * share),
  4 * Number(isLoud),
];

const oddsOfMostWelcome = ({ welcome }: Listened): number => oddsOf(Math.max(...welcome.values()));

/** How likely and how welcome an answer seems, beside the others too. */
export function likenessOfAnswer(heard: Listened, name: AnswerName, most = oddsOfMostWelcome(heard)): number[] {
  const { shares, welcome } = heard;
  const isWelcome = oddsOf(welcome.get(name) ?? 0);
  const isLikely = (Math.log(Math.max(shares.get(name) ?? 0, LEAST)) + 3) / 2;
  const behind = most - isWelcome;
  return [isWelcome, isLikely, isWelcome ** 2, isLikely ** 2, isWelcome * isLikely, behind];
}

const feel = openLayer(FEELS_FATES);
const weighWords = openRows(FATES_OF_WORDS);
const weighLikeness = openLayer(LIKENESS);
const rows = new Map(FATES_OF_WORDS.names.split(" ").map((words, row) => [words, row * FATES.length]));

/**
 * An answer beside the point spoils a good one, and one that hurts seven. To who is sad, or was a moment ago, it spoils the evening. Dearer
 * mistakes would leave her with "mm" and "oh", and people would rather have a friend who laughs.
 */
const COSTS = { misses: 1, hurts: 7, hurtsTheSad: 100 };
export const A_SOUND: AnswerName = "listen";

/**
 * The net of talk knows its own lessons too well to tell how far it may be trusted. A smaller one, which reads its thoughts, tells it,
 * learnt from evenings that taught the other nothing: what an answer is worth in these words, or in any, from 1, surely welcome, to far
 * below 0.
 */
export function weighAll(heard: Listened): (name: AnswerName, text?: string) => number {
  const sumOf = weighWords(feel(readMoment(heard)).map(Math.tanh));
  const most = oddsOfMostWelcome(heard);
  const hurting = heard.moment.isSad ? COSTS.hurtsTheSad : COSTS.hurts;
  return (name, text = "") => {
    // Of what nobody has judged yet no more is known than of a sound.
    const known = rows.has(name) ? name : A_SOUND;
    const row = rows.get(inWords(name, text)) ?? rows.get(known)!;
    const parts = weighLikeness(likenessOfAnswer(heard, known, most));
    const [fits = 0, misses = 0, hurts = 0] = parts.map((sum, fate) => Math.exp(sum + sumOf(row + fate)));
    return (fits - COSTS.misses * misses - hurting * hurts) / (1 + fits + misses + hurts);
  };
}

/** Only so many of the likeliest were ever judged. */
const JUDGED = 12;

/** The answers that may be worth anything here. */
export function findLikely({ shares, welcome }: Listened): ReadonlySet<AnswerName> {
  const likeliness = (name: AnswerName) => (welcome.get(name) ?? 0) * Math.sqrt(shares.get(name) ?? 0);
  const likeliest = ANSWER_NAMES.toSorted((one, other) => likeliness(other) - likeliness(one)).slice(0, JUDGED);
  return new Set([...likeliest, A_SOUND]);
}
