import { readHealthMatter } from "../content/healthEar";
import { type HeardKind, hearAnyAnswer, hearKinds } from "./hearTalk";
import { SAID_KINDS, type SaidKind } from "./saidKinds";
import { LOOKS_BACK } from "./saidPieces";

export const shareOf = ({ shares }: HeardKind, kinds: readonly SaidKind[]): number =>
  kinds.reduce((sum, kind) => sum + (shares[SAID_KINDS.indexOf(kind)] ?? 0), 0);

/** What was said last, and what kind of thing was said before it, the newest last. */
export interface Moment {
  heard: HeardKind;
  before: readonly SaidKind[];
  /** He is sad, or was so this evening: a laugh would hurt him. */
  isSad: boolean;
}

const SAD: readonly SaidKind[] = ["loss", "hurt", "lonely", "worried"];
/** So much of it may be sadness: in these words, and in those before them. */
const MAY_BE_SAD = { now: 0.05, before: 0.2 };

/** Hears the last of the messages that somebody has written this evening; `hers` is what Velmo had said before it. */
export function hearMoment(told: readonly string[], hers?: string): Moment | null {
  const all = hearKinds(told.slice(-LOOKS_BACK - 1), hers);
  const heard = all.at(-1);
  if (!heard) return null;
  const earlier = all.slice(0, -1);
  const isSad =
    shareOf(heard, SAD) > MAY_BE_SAD.now || earlier.some((message) => shareOf(message, SAD) > MAY_BE_SAD.before);
  return { heard, before: earlier.map(({ kind }) => kind), isSad };
}

/**
 * How surely the last of these messages is said for company, and gets one of her answers: the less so, the likelier somebody wants help,
 * advice or anything of the app, whatever words stand in it. From 0 to 1.
 */
export const likenessToTalk = (told: readonly string[]): number =>
  hearAnyAnswer(told.at(-1) ?? "", hearMoment(told)?.before ?? []);

/** Hardly one of fifty wishes sounds so, and most talk does. */
const SURELY = 0.9;
/** Whether a message by itself is plainly no wish of the app: "my roommate snores like rain" only borrows the words of one. */
export const isSurelyTalk = (text: string): boolean => likenessToTalk([text]) > SURELY;

/** Nearly all talk is so like it, and hardly a question of health. */
const MERELY = 0.66;
/**
 * Whether the last of these messages wants no advice, whatever words stand in it: "我是不是有病哈哈", "打呼噜，打得连长爬过来捂他的嘴".
 * Merry talk before it makes no question of health a merry one.
 */
export const isMereTalk = (told: readonly string[]): boolean =>
  Math.min(likenessToTalk(told.slice(-1)), likenessToTalk(told)) > MERELY && !readHealthMatter(told.at(-1) ?? "");

const SURELY_HURT = 0.35;
/** Whether somebody sounds sad, or tells of a loss. */
export const soundsHurt = (message: string): boolean =>
  hearKinds([message]).some((heard) => shareOf(heard, ["loss", "hurt", "lonely"]) >= SURELY_HURT);

const SURELY_CROSS = 0.8;
/** Whether he is displeased with what she says: "what nonsense is that?" */
export const scoldsHer = (message: string): boolean =>
  hearKinds([message]).some((heard) => shareOf(heard, ["scolds"]) >= SURELY_CROSS);
