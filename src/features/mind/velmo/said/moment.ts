import { plainText } from "@/core/plainText";
import { isUneasy, keepsQuiet } from "@/core/quiet";
import { tellsOfLoss } from "../content/whatIsMeant";
import { type HeardKind, hearKinds } from "./hearTalk";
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
    mayBeGrave: keepsQuiet() || isUneasy() || isLoss || soundsGrave,
    mayBeHeavy: Math.max(loss, weightOf(["loss", "hurt"], evening.length - 1 - SAID_NEXT)) >= HEAVY_EVENING.may,
    isMourning: loss >= HEAVY_EVENING.surely,
  };
}

const hearLast = (told: readonly string[]): HeardKind | undefined => hearKinds(told.slice(-LOOKS_BACK - 1)).at(-1);

/**
 * How surely the last of these messages is said for company: the more so, the less likely is it that somebody wants help, advice
 * or anything of the app, whatever words stand in it. From 0 to 1.
 */
export const likenessToTalk = (told: readonly string[]): number => {
  const heard = hearLast(told);
  return heard ? shareOf(heard, SAID_KINDS) : 0;
};

/** Hardly one of fifty wishes sounds so, and nearly all talk does. */
const SURELY = 0.95;
/** Whether a message by itself is plainly no wish of the app: "my roommate snores like rain" only borrows the words of one. */
export const isSurelyTalk = (text: string): boolean => likenessToTalk([text]) > SURELY;

/** These may be about his health; and what asks after it outright sounds like none of all the kinds. */
const MAY_BE_HEALTH: readonly SaidKind[] = ["awake", "worried"];
const SURELY_TALK = 0.8;

const isTalkOf = (told: readonly string[]): boolean => {
  const heard = hearLast(told);
  const others = SAID_KINDS.filter((kind) => !MAY_BE_HEALTH.includes(kind));
  return heard !== undefined && shareOf(heard, others) >= SURELY_TALK;
};

/**
 * Whether the last of these messages wants no advice, whatever words stand in it: "我是不是有病哈哈", "打呼噜，打得连长爬过来捂他的嘴".
 * Merry talk before it makes no question of health a merry one.
 */
export const isMereTalk = (told: readonly string[]): boolean => isTalkOf(told.slice(-1)) && isTalkOf(told);

/** Whether somebody sounds sad, or tells of a loss. */
export const soundsHurt = (message: string): boolean =>
  hearKinds([message]).some((heard) => shareOf(heard, ["loss", "hurt", "lonely"]) >= SURELY_GRAVE);
