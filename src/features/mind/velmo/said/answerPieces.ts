import { SAID_KINDS, type SaidKind } from "./saidKinds";
import { piecesOfSaid } from "./saidPieces";

/** How likely a kind is, in steps. */
const STEPS = [0.15, 0.4, 0.7];

/** What a message is made of to who looks for an answer: its words, what was said before, and what kind of thing it may be. */
export const piecesForAnswer = (message: string, before: readonly SaidKind[], shares: readonly number[]): string[] => [
  ...piecesOfSaid(message, before),
  ...SAID_KINDS.flatMap((kind, at) =>
    STEPS.filter((least) => (shares[at] ?? 0) >= least).map((least) => `=${kind}${least}`),
  ),
];
