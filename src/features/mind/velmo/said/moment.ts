import { plainText } from "@/core/plainText";
import { isCareful } from "@/core/quiet";
import { readHealthMatter } from "../content/healthEar";
import { tellsOfLoss } from "../content/whatIsMeant";
import { type HeardKind, hearAnyAnswer, hearKinds } from "./hearTalk";
import { SAID_KINDS, type SaidKind } from "./saidKinds";
import { LOOKS_BACK } from "./saidPieces";

const GRAVE: readonly SaidKind[] = ["loss", "hurt", "worried", "blames", "lonely"];

/** So many messages back she minds what was said. */
export const AN_EVENING = 60;
/** A loss weighs on the whole evening, a hurt on what is said next. */
const SAID_NEXT = 6;
/** Who may be hurt, so likely, gets no joke and no "how nice". */
const MAY_BE_GRAVE = 0.18;
const SURELY_GRAVE = 0.4;
const JOY: readonly SaidKind[] = ["glad", "tender"];
/** "She smiled at me today, I melted": so much likelier than a hurt, joy is none. */
const CLEARLY = 2;
/** From so likely a loss on there is no joke that evening, and from so sure a one on there are words for it. */
const HEAVY_EVENING = { may: 0.35, surely: 0.6 };

export const shareOf = ({ shares }: HeardKind, kinds: readonly SaidKind[]): number =>
  kinds.reduce((sum, kind) => sum + (shares[SAID_KINDS.indexOf(kind)] ?? 0), 0);

const UNHAPPY: readonly SaidKind[] = ["annoyed", "tired", "hurt", "loss", "worried", "blames", "lonely"];

const JUST_BEFORE = 2;
const SURELY_UNHAPPY = 0.5;

/** How what was said last stands in its evening. */
export interface Moment {
  heard: HeardKind;
  /** What kind of thing he said before it, the newest last. */
  before: readonly SaidKind[];
  /** He tells of a loss in so many words. */
  isLoss: boolean;
  mayBeGrave: boolean;
  /** Somebody may have told of a loss this evening, or of a hurt a little while ago: no jokes. */
  mayBeHeavy: boolean;
  /** He surely told of a loss: there are words for that. */
  isMourning: boolean;
  /** What he said a moment ago angered, worried or hurt him: this may be the rest of it. */
  wasUnhappy: boolean;
}

/** Hears the last of the messages that somebody has written this evening; `hers` is what Velmo had said before it. */
export function hearMoment(told: readonly string[], hers?: string): Moment | null {
  const evening = told.slice(-AN_EVENING);
  const all = hearKinds(evening, hers);
  const heard = all.at(-1);
  if (!heard) return null;
  const losses = evening.map((message) => tellsOfLoss(plainText(message).toLowerCase()));
  const isLoss = losses.at(-1) === true;
  const weightOf = (kinds: readonly SaidKind[], from = 0) =>
    Math.max(0, ...all.slice(0, -1).map((earlier, at) => (losses[at] ? 1 : at < from ? 0 : shareOf(earlier, kinds))));
  const loss = weightOf(["loss"]);
  const grave = shareOf(heard, GRAVE);
  const soundsGrave = grave >= MAY_BE_GRAVE && shareOf(heard, JOY) < grave * CLEARLY;
  return {
    heard,
    before: all.slice(-LOOKS_BACK - 1, -1).map(({ kind }) => kind),
    isLoss,
    mayBeGrave: isCareful() || isLoss || soundsGrave,
    mayBeHeavy: Math.max(loss, weightOf(["loss", "hurt"], evening.length - 1 - SAID_NEXT)) >= HEAVY_EVENING.may,
    isMourning: loss >= HEAVY_EVENING.surely,
    wasUnhappy: all.slice(-1 - JUST_BEFORE, -1).some((earlier) => shareOf(earlier, UNHAPPY) >= SURELY_UNHAPPY),
  };
}

/**
 * How surely the last of these messages is said for company, and gets one of her answers: the less so, the likelier somebody wants help,
 * advice or anything of the app, whatever words stand in it. From 0 to 1.
 */
export function likenessToTalk(told: readonly string[]): number {
  const before = hearKinds(told.slice(-LOOKS_BACK - 1, -1)).map(({ kind }) => kind);
  return hearAnyAnswer(told.at(-1) ?? "", before);
}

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

/** Whether somebody sounds sad, or tells of a loss. */
export const soundsHurt = (message: string): boolean =>
  hearKinds([message]).some((heard) => shareOf(heard, ["loss", "hurt", "lonely"]) >= SURELY_GRAVE);

const SURELY_CROSS = 0.8;
/** Whether he is displeased with what she says: "what nonsense is that?" */
export const scoldsHer = (message: string): boolean =>
  hearKinds([message]).some((heard) => shareOf(heard, ["scolds"]) >= SURELY_CROSS);
