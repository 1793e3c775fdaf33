import { plainText } from "@/core/plainText";
import { asksSomething } from "../content/whatIsMeant";
import { ANSWER_NAMES, type AnswerName, answerOf } from "./answers/menu";
import { MAY_HURT } from "./answers/stings";
import { feel, type HeardAnswers, hearAnswers, hearStings, type Stings } from "./hearTalk";
import { hearMoment, type Moment, shareOf } from "./moment";
import type { SaidKind } from "./saidKinds";
import { type Shares, sumOf, takeSides } from "./takeSides";

/** So likely a word of comfort was due for what he said a moment ago. */
const WAS_HEAVY = 0.35;
const A_MOMENT_AGO = 3;
/** Or he asked why she laughed. */
const HEAVY_ANSWERS = ANSWER_NAMES.filter((name) => answerOf(name).mood === "heavy" || name === "dontLaugh");
/** From so likely on he speaks to her: he wants a word of her own, be it "I don't know". */
const IS_SAID_TO_HER = 0.4;
/** So likely he asks what she thinks, where a word of his would answer it. */
const IS_OPINION = 0.3;
export const TO_HER_KINDS: readonly SaidKind[] = ["opinion", "knowledge", "aboutyou", "scolds"];

export const isSaidToHer = ({ heard }: Moment): boolean => shareOf(heard, TO_HER_KINDS) >= IS_SAID_TO_HER;

/** What she heard in his last message, and what she might say to it. */
export interface Listened {
  moment: Moment;
  shares: Shares;
  welcome: Shares;
  stings: Stings;
  /** All that the net made of the message, a number for each of its thoughts. */
  felt: Float32Array;
}

const atWorst = (one: Stings, other: Stings): Stings => ({
  laugh: Math.max(one.laugh, other.laugh),
  joy: Math.max(one.joy, other.joy),
  verdict: Math.max(one.verdict, other.verdict),
  word: Math.max(one.word, other.word),
  settled: Math.max(one.settled, other.settled),
});

const SENTENCE = /[^。！!？?；;]{4,}/g;

/**
 * What may hurt about each answer. "他说你们这些人都没心" sounds merry in a merry talk, and beside "这句我一路带回家了": a laugh must be
 * harmless after each of his sentences, too.
 */
const hearWorst = (message: string, before: readonly SaidKind[], hers?: string): Stings =>
  [message, ...(message.match(SENTENCE) ?? [])]
    .map((part) => hearStings(part))
    .reduce(atWorst, hearStings(message, before, hers));

const SENTENCES = /[^。！!？?；;]+[。！!？?；;]*/g;
const CLAUSES = /[^。！!？?；;，,\s]+[。！!？?；;，,\s]*/g;

/** "好啥呀，酸得我直咧嘴。你说，他是不是看上我了": many take up her words first, and then say what they want to be answered. */
export function lastPart(message: string): string | null {
  const sentences = message.match(SENTENCES) ?? [];
  if (sentences.length > 1) return sentences.at(-1) ?? null;
  const behind = (message.match(CLAUSES) ?? []).slice(1).join("");
  return behind && asksSomething(plainText(behind)) ? behind : null;
}

/** So much that part counts, measured on what people thought of her answers. */
const LAST = 0.7;
const inBoth = (all: Shares, last: Shares): Map<AnswerName, number> =>
  new Map([...all].map(([name, share]) => [name, share + LAST * ((last.get(name) ?? 0) - share)]));

function hearParts(message: string, before: readonly SaidKind[], hers?: string): HeardAnswers {
  const all = hearAnswers(message, before, hers);
  const part = lastPart(message);
  if (!part) return all;
  const last = hearAnswers(part, before, hers);
  return {
    shares: inBoth(all.shares, last.shares),
    welcome: () => inBoth(all.welcome(), last.welcome()),
  };
}

/** The same without what takes long, and hardly anybody asks for. */
type Heard = Omit<Listened, "welcome" | "felt"> & Pick<HeardAnswers, "welcome">;

function hearLast(told: readonly string[], hers?: string): Heard | null {
  const moment = hearMoment(told, hers);
  if (!moment) return null;
  const message = told.at(-1) ?? "";
  const heard = hearParts(message, moment.before, hers);
  const opinion = shareOf(moment.heard, ["opinion"]);
  const other = Math.max(shareOf(moment.heard, ["aboutyou"]), shareOf(moment.heard, ["goeson"]));
  const isOpinion = opinion >= Math.max(IS_OPINION, other);
  const stings = hearWorst(message, moment.before, hers);
  const shares = takeSides(heard.shares, told, isOpinion, stings.verdict >= MAY_HURT.verdict);
  return { ...heard, moment, shares, stings };
}

const SURELY = 0.6;
/** "来个笑话" sounds like an order, and she has an answer. */
export const knowsWhatToSay = (told: readonly string[]): boolean =>
  Math.max(0, ...(hearLast(told)?.shares.values() ?? [])) >= SURELY;

/** "What can you do?", "are you any good without a network?" */
export const asksWhatSheCan = (told: readonly string[]): boolean =>
  (hearLast(told)?.shares.get("whatICan") ?? 0) >= IS_SAID_TO_HER;

/** "I can't smell his coat any more" is heard by the comfort that it wants, though no word of it tells of a loss. */
function wantedComfort(told: readonly string[]): boolean {
  const shares = hearLast(told)?.shares;
  return shares !== undefined && sumOf(shares, HEAVY_ANSWERS) >= WAS_HEAVY;
}

export function listen(told: readonly string[], hers?: string): Listened | null {
  const heard = hearLast(told, hers);
  if (!heard) return null;
  const { moment, welcome } = heard;
  const wasHeavy = () => Array.from({ length: A_MOMENT_AGO }, (_, at) => told.slice(0, -1 - at)).some(wantedComfort);
  return {
    ...heard,
    moment: { ...moment, mayBeHeavy: moment.mayBeHeavy || wasHeavy() },
    welcome: welcome(),
    felt: feel(told.at(-1) ?? "", moment.before, hers ?? ""),
  };
}
