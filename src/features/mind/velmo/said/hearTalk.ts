import { openHead, openHeadAlone, openNet } from "@/core/net";
import { remembering } from "@/core/remembering";
import { HEALTH_MATTERS, SLEEP_QUESTIONS } from "../content/healthNames";
import { ANSWER_NAMES, type AnswerName } from "./answers/menu";
import {
  ANSWERS_TO_TALK,
  IN_DANGER,
  KINDS_OF_TALK,
  MATTERS_OF_HEALTH,
  QUESTIONS_OF_SLEEP,
  TALK,
  WELCOME_ANSWERS,
} from "./learnt/talkWeights";
import { DANGER, SAID_KINDS, type SaidKind } from "./saidKinds";
import { LOOKS_BACK, piecesOfSaid } from "./saidPieces";

const feelPieces = openNet(TALK);
const weighKinds = openHead(KINDS_OF_TALK, SAID_KINDS);
const weighAnswers = openHead(ANSWERS_TO_TALK, ANSWER_NAMES);
const weighWelcome = openHeadAlone(WELCOME_ANSWERS, ANSWER_NAMES);
const weighMatters = openHead(MATTERS_OF_HEALTH, HEALTH_MATTERS);
const weighDanger = openHeadAlone(IN_DANGER, DANGER);
const weighQuestions = openHead(QUESTIONS_OF_SLEEP, SLEEP_QUESTIONS);

/** All heads read the same of a message. */
export const feel = remembering(100, (message: string, before: readonly SaidKind[], hers: string) =>
  feelPieces(piecesOfSaid(message, before, hers)),
);

export interface HeardKind {
  kind: SaidKind;
  /** How surely it is that, if it is talk at all, from 0 to 1. */
  sureness: number;
  /** How likely each of the kinds is, in their order. What is none of them, such as a worry about health, is unlikely for all. */
  shares: readonly number[];
}

/** Each message hears the evening before it again. */
const hearAfter = remembering(400, (message: string, before: readonly SaidKind[], hers: string): HeardKind => {
  const shares = weighKinds(feel(message, before, hers));
  const most = Math.max(...shares);
  const all = shares.reduce((sum, share) => sum + share, 0);
  return { kind: SAID_KINDS[shares.indexOf(most)] ?? "tells", sureness: most / all, shares };
});

/** What kind of thing each of these messages says, in view of those before it. `hers` is what Velmo had said before the last one. */
export function hearKinds(said: readonly string[], hers?: string): HeardKind[] {
  const heard: HeardKind[] = [];
  for (const [at, message] of said.entries()) {
    const before = heard.slice(-LOOKS_BACK).map(({ kind }) => kind);
    heard.push(hearAfter(message, before, at === said.length - 1 ? (hers ?? "") : ""));
  }
  return heard;
}

export interface HeardAnswers {
  /** How likely each answer is the one that a friend would give, from 0 to 1. */
  shares: Map<AnswerName, number>;
  /** How welcome each would be: from 0, beside the point, over 2/3, which says little, to 1, by which he feels heard. */
  welcome: () => ReadonlyMap<AnswerName, number>;
}

/** How welcome an answer is, measured on messages that had taught nothing: what is welcome must also be likely. */
const SEEN = { base: 0.76, likely: 0.22, welcome: 0.64 };
const LEAST = 1e-4;
/** Below this share nobody was asked how welcome an answer would be. */
const UNLIKELY = 0.003;

function weighTogether(share: number, welcome: number): number {
  const odds = Math.log((welcome + LEAST) / (1 - welcome + LEAST));
  const seen = 1 / (1 + Math.exp(-SEEN.base - SEEN.likely * Math.log(share + LEAST) - SEEN.welcome * odds));
  return (seen * share) / (share + UNLIKELY);
}

/** How likely each answer is the one that a friend would give, in the order of their names. */
const hearShares = remembering(100, (message: string, before: readonly SaidKind[], hers: string): number[] =>
  weighAnswers(feel(message, before, hers)),
);

const hearWelcome = remembering(40, (message: string, before: readonly SaidKind[], hers: string): number[] => {
  const shares = hearShares(message, before, hers);
  return weighWelcome(feel(message, before, hers)).map((one, at) => weighTogether(shares[at] ?? 0, one));
});

const byName = (numbers: readonly number[]) => new Map(ANSWER_NAMES.map((name, at) => [name, numbers[at] ?? 0]));

/** How likely any of her answers is one that a friend would give. */
export const hearAnyAnswer = (message: string, before: readonly SaidKind[]): number =>
  hearShares(message, before, "").reduce((sum, share) => sum + share, 0);

/** Whoever asks may change his own shares. Few ask how welcome the answers are, which takes as long. */
export const hearAnswers = (message: string, before: readonly SaidKind[], hers = ""): HeardAnswers => ({
  shares: byName(hearShares(message, before, hers)),
  welcome: () => byName(hearWelcome(message, before, hers)),
});

/** How likely each matter of health is what he asks about, or tells so that a friend would speak up, in their order. */
export const hearMatters = (message: string): number[] => weighMatters(feel(message, [], ""));

/** How likely each question about sleep is what he asks, in their order. */
export const hearQuestions = (message: string): number[] => weighQuestions(feel(message, [], ""));

/** How likely somebody who says so may need help at once, from 0 to 1. */
export const soundsInDanger = (message: string): number => weighDanger(feel(message, [], ""))[0] ?? 0;

/** What the ear for what is at stake asks this one. */
export const hearBesides = (message: string) => ({ danger: soundsInDanger(message), matters: hearMatters(message) });
