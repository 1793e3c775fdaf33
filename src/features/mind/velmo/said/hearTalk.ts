import { openHead, openNet } from "@/core/net";
import { ANSWER_NAMES, type AnswerName } from "./answers/menu";
import { ANSWERS_TO_TALK, KINDS_OF_TALK, TALK } from "./learnt/talkWeights";
import { SAID_KINDS, type SaidKind } from "./saidKinds";
import { LOOKS_BACK, piecesOfSaid } from "./saidPieces";

const feel = openNet(TALK);
const weighKinds = openHead(KINDS_OF_TALK, SAID_KINDS);
const weighAnswers = openHead(ANSWERS_TO_TALK, ANSWER_NAMES);

export interface HeardKind {
  kind: SaidKind;
  /** How surely it is that, if it is talk at all, from 0 to 1. */
  sureness: number;
  /** How likely each of the kinds is, in their order. What is none of them, such as a worry about health, is unlikely for all. */
  shares: readonly number[];
}

/** Each message hears the evening before it again: what was heard once needn't be weighed once more. */
const heardLately = new Map<string, HeardKind>();
const MOST_KEPT = 400;

function hearAfter(message: string, before: readonly SaidKind[], hers = ""): HeardKind {
  const key = [...before, hers, message].join("\n");
  const known = heardLately.get(key);
  if (known) return known;
  if (heardLately.size >= MOST_KEPT) heardLately.clear();
  const heard = weigh(message, before, hers);
  heardLately.set(key, heard);
  return heard;
}

function weigh(message: string, before: readonly SaidKind[], hers: string): HeardKind {
  const shares = weighKinds(feel(piecesOfSaid(message, before, hers)));
  const most = Math.max(...shares);
  const all = shares.reduce((sum, share) => sum + share, 0);
  return { kind: SAID_KINDS[shares.indexOf(most)] ?? "tells", sureness: most / all, shares };
}

/** What kind of thing each of these messages says, in view of those before it. `hers` is what Velmo had said before the last one. */
export function hearKinds(said: readonly string[], hers?: string): HeardKind[] {
  const heard: HeardKind[] = [];
  for (const [at, message] of said.entries()) {
    const before = heard.slice(-LOOKS_BACK).map(({ kind }) => kind);
    heard.push(hearAfter(message, before, at === said.length - 1 ? hers : undefined));
  }
  return heard;
}

/** How likely each answer is one that a friend would give, from 0 to 1. */
export function hearAnswers(message: string, before: readonly SaidKind[], hers?: string): Map<AnswerName, number> {
  const shares = weighAnswers(feel(piecesOfSaid(message, before, hers)));
  return new Map(ANSWER_NAMES.map((name, at) => [name, shares[at] ?? 0]));
}
