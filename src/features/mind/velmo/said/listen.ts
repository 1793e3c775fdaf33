import { plainText } from "@/core/plainText";
import { asksSomething } from "../content/whatIsMeant";
import type { AnswerName } from "./answers/menu";
import { feel, type HeardAnswers, hearAnswers } from "./hearTalk";
import { hearMoment, type Moment, shareOf } from "./moment";
import type { SaidKind } from "./saidKinds";

/** How likely each answer is. */
export type Shares = ReadonlyMap<AnswerName, number>;

/** From so likely on he speaks to her: he wants a word of her own, be it "I don't know". */
const IS_SAID_TO_HER = 0.4;
const TO_HER_KINDS: readonly SaidKind[] = ["opinion", "knowledge", "aboutyou", "scolds"];

export const isSaidToHer = ({ heard }: Moment): boolean => shareOf(heard, TO_HER_KINDS) >= IS_SAID_TO_HER;

/** What she heard in his last message, and what she might say to it. */
export interface Listened {
  moment: Moment;
  shares: Shares;
  welcome: Shares;
  /** All that the net made of the message, a number for each of its thoughts. */
  felt: Float32Array;
}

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

const SURELY = 0.6;
const sharesOf = (told: readonly string[]): Shares => {
  const moment = hearMoment(told);
  return moment ? hearParts(told.at(-1) ?? "", moment.before).shares : new Map();
};
/** "来个笑话" sounds like an order, and she has an answer. */
export const knowsWhatToSay = (told: readonly string[]): boolean => Math.max(0, ...sharesOf(told).values()) >= SURELY;

/** "What can you do?", "are you any good without a network?" */
export const asksWhatSheCan = (told: readonly string[]): boolean =>
  (sharesOf(told).get("whatICan") ?? 0) >= IS_SAID_TO_HER;

/** What `listen` hears, a little at a time: it finds the most of it remembered. */
export function* listenAhead(told: readonly string[], hers = "") {
  const message = told.at(-1) ?? "";
  yield knowsWhatToSay(told);
  const before = hearMoment(told, hers)?.before ?? [];
  for (const part of [message, lastPart(message)]) {
    if (!part) continue;
    const { welcome } = hearAnswers(part, before, hers);
    yield;
    yield welcome();
  }
}

export function listen(told: readonly string[], hers = ""): Listened | null {
  const moment = hearMoment(told, hers);
  if (!moment) return null;
  const message = told.at(-1) ?? "";
  const { shares, welcome } = hearParts(message, moment.before, hers);
  return { moment, shares, welcome: welcome(), felt: feel(message, moment.before, hers) };
}
