import { FINENESS, openTable } from "@/core/learnt";
import {
  DANGERS,
  type Danger,
  KINDS_AFTER,
  type KindAfter,
  piecesAfter,
  piecesOfReaction,
  piecesOfWords,
} from "./afterKinds";
import { AFTER_ALARM, WHICH_DANGER } from "./afterWeights";
import { IS_WELL } from "./wellWeights";

const weighKinds = openTable(AFTER_ALARM, KINDS_AFTER);
const weighDangers = openTable(WHICH_DANGER, DANGERS);

const sharesOf = (sums: readonly number[]): number[] => {
  const parts = sums.map((sum) => Math.exp(sum / FINENESS));
  const all = parts.reduce((sum, part) => sum + part, 1);
  return parts.map((part) => part / all);
};

/** How likely it is of each kind, from 0 to 1; the rest is talk of something else. */
export function hearAfterAlarm(text: string, danger: Danger): Record<KindAfter, number> {
  const shares = sharesOf(weighKinds(piecesAfter(text, danger)));
  return Object.fromEntries(KINDS_AFTER.map((kind, at) => [kind, shares[at] ?? 0])) as Record<KindAfter, number>;
}

/** How likely it is each of the dangers that somebody tells of who says all this. */
export function hearWhichDanger(text: string): Record<Danger, number> {
  const shares = sharesOf(weighDangers(piecesOfWords(text)));
  return Object.fromEntries(DANGERS.map((danger, at) => [danger, shares[at] ?? 0])) as Record<Danger, number>;
}

const weighWell = openTable(IS_WELL);
/** No single line proves more than that. */
const MOST_TOLD = { unwell: -6, well: 3 };
const LINES_THAT_TELL = 3;

/** How much more his last words, since he was asked whether he is in danger, are like those of people who are well. */
export function soundsWell(since: readonly string[]): number {
  const from = Math.max(0, since.length - LINES_THAT_TELL);
  const last = since
    .slice(from)
    .map((text, at) => (weighWell(piecesOfReaction(text, from + at === 0))[0] ?? 0) / FINENESS);
  return last.reduce((all, sum) => all + Math.max(MOST_TOLD.unwell, Math.min(MOST_TOLD.well, sum)), 0) / last.length;
}
