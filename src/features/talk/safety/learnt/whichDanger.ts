import { FINENESS, openTable } from "@/core/learnt";
import { DANGERS, type DangerName, type Reason, reasonOf } from "../dangers";
import { cuesIn } from "./cues";
import { piecesOf } from "./dangerPieces";
import { WHICH_DANGER } from "./kindWeights";

/** What tells which danger it is. */
export const piecesOfDanger = (plain: string, ways?: readonly string[]): string[] => [
  ...piecesOf(plain, ways),
  ...cuesIn(plain),
];

const weigh = openTable(WHICH_DANGER, DANGERS);

/** From so likely on she speaks of this danger, and not only of its kind; and from there on of no other that was named before. */
const SURELY = 0.6;
const PLAINLY = 0.8;
const FAINTLY = 0.03;

/** "If you are expecting" would be absurd to an old man who has slipped. */
const MAY_BE_PREGNANT = /怀|孕|胎|产|周|月|宝|踢|肚|羊水|宫|裤|生[完了]|流血|血压/u;

export interface WhichDanger {
  reason: Reason;
  /** Missing where it may be one of several. */
  name?: DangerName;
  isPlain: boolean;
}

const PERHAPS = 0.05;
/** The dangers that these plain words may tell of. */
export function hearAllLikely(plain: string): DangerName[] {
  const parts = weigh(piecesOfDanger(plain)).map((sum) => Math.exp(sum / FINENESS));
  const all = parts.reduce((sum, part) => sum + part, 0);
  return DANGERS.filter((_, at) => parts[at]! >= PERHAPS * all);
}

/** Which danger it would be that these plain words tell of. `not`: those that he has denied. */
export function hearWhich(plain: string, not: readonly DangerName[] = []): WhichDanger {
  const isOut = (name: DangerName) => not.includes(name) || (name === "pregnancy" && !MAY_BE_PREGNANT.test(plain));
  const heard = weigh(piecesOfDanger(plain)).map((sum) => Math.exp(sum / FINENESS));
  const parts = heard.map((part, at) => (isOut(DANGERS[at]!) ? 0 : part));
  const all = parts.reduce((sum, part) => sum + part, 0);
  const reasons = new Map<Reason, number>();
  for (const [at, name] of DANGERS.entries())
    reasons.set(reasonOf(name), (reasons.get(reasonOf(name)) ?? 0) + parts[at]!);
  const [reason] = [...reasons].reduce((one, other) => (other[1] > one[1] ? other : one));
  const greatest = Math.max(...parts);
  const name = DANGERS[parts.indexOf(greatest)];
  const isPlain = greatest >= PLAINLY * all;
  // What only sounds likely because all else is out is none of it.
  const isFaint = greatest < FAINTLY * heard.reduce((sum, part) => sum + part, 0);
  return {
    reason,
    isPlain: isPlain && !isFaint,
    ...(name && !isFaint && greatest >= SURELY * all && reasonOf(name) === reason && { name }),
  };
}
