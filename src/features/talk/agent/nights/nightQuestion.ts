import { FINENESS, openTable } from "@/core/learnt";
import { NIGHT_FIGURES, type NightFigure, QUESTION_KINDS, type QuestionKind } from "./learnt/labels";
import { piecesBeside, piecesOf } from "./learnt/pieces";
import { FIGURES, KINDS, OF_NIGHTS } from "./learnt/weights";

/** What somebody wants to know of his nights. */
export interface NightQuestion {
  /** In the order of a night; none where he asks how it was. */
  figures: readonly NightFigure[];
  kind: QuestionKind;
}

/** From here on a message is taken for a question about the user's own nights: of ordinary talk, one in 200 is. */
export const SURE_OF_NIGHTS = 0.4;
/** Whoever writes more than this tells something. */
const LONGEST = 80;
/** "When did I fall asleep, when did I wake?" speaks about as much for the one as for the other. */
const LEAST_SHARE = 0.2;

const weighFigures = openTable(FIGURES);
const weighKinds = openTable(KINDS);
const weighMatter = openTable(OF_NIGHTS);

/** How sure it is that a message asks about the user's own nights: by itself, and only right after they were spoken of. */
function weighAsking(message: string): readonly [alone: number, after: number] {
  if (message.length > LONGEST) return [0, 0];
  const [alone = 0, after = 0] = weighMatter(piecesOf(message)).map((sum) => Math.exp(sum / FINENESS));
  const all = 1 + alone + after;
  return [alone / all, after / all];
}

/** How sure it is, from 0 to 1, that a message asks about the user's own nights. */
export const asksOfNight = (message: string): number => weighAsking(message)[0];

/** The same of what is said right after a night was told: "那前天呢", "心率呢". */
export function goesOnOfNight(message: string): number {
  const [alone, after] = weighAsking(message);
  return alone + after;
}

const greatest = (sums: readonly number[]): number => sums.indexOf(Math.max(...sums));

/** How much a question speaks for each figure; what is left of 1 asks how the night was. */
function shareFigures(pieces: readonly string[]): number[] {
  const sums = weighFigures(pieces);
  const highest = Math.max(...sums);
  const weights = sums.map((sum) => Math.exp((sum - highest) / FINENESS));
  const all = weights.reduce((sum, weight) => sum + weight, 0);
  return weights.map((weight) => weight / all);
}

/** These tell each figure; the others look at one. */
const OF_EACH: readonly QuestionKind[] = ["plain", "mean", "sum"];

/** What a question about nights asks for. Which nights are meant is another matter: `readSleepPeriod` knows. */
export function readNightQuestion(question: string): NightQuestion {
  const pieces = piecesOf(question.slice(-LONGEST));
  const shares = shareFigures(pieces);
  // Behind the last figure stands "how was it".
  const main = NIGHT_FIGURES[greatest(shares)];
  const kind = QUESTION_KINDS[greatest(weighKinds(piecesBeside(pieces, main ?? "how")))] ?? "plain";
  const isAsked = (figure: NightFigure, index: number) =>
    figure === main || (OF_EACH.includes(kind) && figure !== "other" && (shares[index] ?? 0) >= LEAST_SHARE);
  return { figures: main ? NIGHT_FIGURES.filter(isAsked) : [], kind };
}
