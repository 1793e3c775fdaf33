import { FINENESS, openTable } from "@/core/learnt";
import { KINDS_OF_TALK } from "./learnt/weights";
import { SAID_KINDS, type SaidKind } from "./saidKinds";
import { LOOKS_BACK, piecesOfSaid } from "./saidPieces";

const weigh = openTable(KINDS_OF_TALK);

export interface HeardKind {
  kind: SaidKind;
  /** From 0 to 1. */
  sureness: number;
  /** How likely each of the kinds is, in their order. */
  shares: readonly number[];
}

/** The more words, the surer the table is, and more than it may be: strangers speak of other things than the list. */
const doubtOf = (message: string): number => 1 + Math.min(message.length, MANY) * DOUBT;
const MANY = 25;
const DOUBT = 0.03;

function hearAfter(message: string, before: readonly SaidKind[]): HeardKind {
  const sums = weigh(piecesOfSaid(message, before));
  const doubt = doubtOf(message);
  const parts = sums.map((sum) => Math.exp(sum / FINENESS / doubt));
  // What is none of these, such as a worry about health, weighs nothing.
  const all = parts.reduce((sum, part) => sum + part, 1);
  const shares = parts.map((part) => part / all);
  const sureness = Math.max(...shares);
  return { kind: SAID_KINDS[shares.indexOf(sureness)] ?? "tells", sureness, shares };
}

/** What kind of thing each of these messages says, in view of those before it. */
export function hearKinds(said: readonly string[]): HeardKind[] {
  const heard: HeardKind[] = [];
  for (const message of said) {
    const before = heard.slice(-LOOKS_BACK).map(({ kind }) => kind);
    heard.push(hearAfter(message, before));
  }
  return heard;
}
