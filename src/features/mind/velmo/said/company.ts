import { plainText } from "@/core/plainText";
import { pickOne } from "@/core/random";
import { piecesForAnswer } from "./answerPieces";
import { BROAD } from "./answers/broad";
import { HEAVY } from "./answers/heavy";
import { type AnswerName, answerOf } from "./answers/menu";
import { ANY, DROLL, HARD, NICE, SAD, SHORT, SOFT, type Sound } from "./answers/sounds";
import { hasTakenUp, takeUpClause, takeUpTelling } from "./answers/takeUp";
import { TO_HER } from "./answers/toHer";
import { hearAnswers } from "./hearAnswers";
import { AN_EVENING, hearMoment, type Moment, shareOf } from "./moment";
import type { SaidKind } from "./saidKinds";

/** What hasn't been said of late, else what was said longest ago. */
export function pickFresh(texts: readonly string[], said: readonly string[]): string {
  const saidAt = (text: string) => said.findLastIndex((other) => other.includes(text));
  const least = Math.min(...texts.map(saidAt));
  return pickOne(texts.filter((text) => saidAt(text) === least));
}

/**
 * How likely an answer must be, by its mood: measured on conversations from which nothing was learnt. A broad one does little harm
 * where it doesn't fit, and a laugh the most.
 */
const LEAST = { broad: 0.15, plain: 0.28, glad: 0.3, heavy: 0.2, side: 0.2, jest: 0.7, quiet: 0.4 };
/** Who asks something wants an answer, be it "I don't know", and who tells of a loss more than a sound. */
const LEAST_NEEDED = 0.1;
const ASKING: readonly SaidKind[] = ["opinion", "knowledge", "aboutyou"];
const SURELY_ASKS = 0.5;
/** What is so surely droll is so on an evening with a hurt in it, too. */
const SURELY_DROLL = 0.5;
/** So nearly as likely as the likeliest, an answer is as good. */
const AS_GOOD = 0.6;
/** So likely together, answers of a kind tell how it sounded. */
const MOSTLY = 0.35;
/** Words for a grief are needed sooner. */
const MAY_BE_SAD = 0.25;
const FEW_CHARACTERS = 3;

/** Whether the moment bears such an answer. */
function bears({ isLoss, isMourning, mayBeGrave, mayBeHeavy }: Moment, name: AnswerName, share: number): boolean {
  const { mood } = answerOf(name);
  if (mood === "heavy") return mayBeGrave || mayBeHeavy;
  if (isLoss) return name === "sighAlong" || name === "listen";
  if (mood === "glad") return !mayBeGrave;
  if (mood !== "jest") return true;
  return !mayBeGrave && (!mayBeHeavy || (share >= SURELY_DROLL && !isMourning));
}

const ASKS = /[?？]$/;
/** Neither a second question in turn, nor something that begins as what she has just said. */
const goesAfter = (last: string, text: string): boolean =>
  text.slice(0, 2) !== last.slice(0, 2) && !(ASKS.test(last) && ASKS.test(text));

type Shares = ReadonlyMap<AnswerName, number>;

/** The likeliest answer that hasn't been said this evening; of several that are as good, the one that was given longest ago. */
function pickAnswer(shares: Shares, moment: Moment, said: readonly string[]): string | null {
  const last = said.at(-1) ?? "";
  const isAsked = shareOf(moment.heard, ASKING) >= SURELY_ASKS;
  const likeliest = Math.max(...shares.values());
  const sure = [...shares].flatMap(([name, share]) => {
    const { mood = name in BROAD ? "broad" : "plain", says } = answerOf(name);
    const isComfort = moment.mayBeGrave && name in HEAVY;
    const isReply = isAsked && name in TO_HER && share >= likeliest * AS_GOOD;
    const isNeeded = isReply || (moment.isLoss && mood === "heavy");
    const least = isNeeded ? LEAST_NEEDED : LEAST[isComfort ? "heavy" : mood];
    if (share < least || !bears(moment, name, share)) return [];
    const texts = says.filter((text) => !said.includes(text) && goesAfter(last, text));
    return texts.length ? [{ share, texts, givenAt: said.findLastIndex((text) => says.includes(text)) }] : [];
  });
  if (!sure.length) return null;
  const most = Math.max(...sure.map(({ share }) => share));
  const asGood = sure.filter(({ share }) => share >= most * AS_GOOD);
  const longestAgo = Math.min(...asGood.map(({ givenAt }) => givenAt));
  return pickOne(asGood.filter(({ givenAt }) => givenAt === longestAgo).flatMap(({ texts }) => texts));
}

/** Where no answer is sure: something out of his own words, or a sound that tells at least how it was heard. */
function murmur(shares: Shares, moment: Moment, told: readonly string[], said: readonly string[]): string {
  const message = told.at(-1) ?? "";
  const last = said.at(-1) ?? "";
  const { isLoss, isMourning, mayBeGrave } = moment;
  const pick = (texts: readonly string[]) =>
    pickFresh(
      texts.filter((text) => goesAfter(last, text)),
      said,
    );
  const likelyOf = ({ of }: Sound) => of.reduce((sum, name) => sum + (shares.get(name) ?? 0), 0);
  if (isLoss || (mayBeGrave && likelyOf(SAD) >= MAY_BE_SAD)) return pick(SAD.says);
  const mayTakeUp = !mayBeGrave && shareOf(moment.heard, ASKING) < SURELY_ASKS && !hasTakenUp(told.slice(0, -1), said);
  const telling = mayTakeUp ? takeUpTelling(message) : null;
  if (telling) return telling;
  const bearable = [HARD, ...(mayBeGrave ? [] : [NICE]), ...(mayBeGrave || isMourning ? [] : [DROLL])];
  const heard = bearable.find((sound) => likelyOf(sound) >= MOSTLY);
  if (heard) return pick(heard.says);
  const clause = mayTakeUp ? takeUpClause(message) : null;
  if (clause) return clause;
  if (isMourning || plainText(message).length <= FEW_CHARACTERS) return pick(SHORT);
  return pick(mayBeGrave ? SOFT : ANY);
}

/**
 * What she answers by herself to somebody who wants nothing but company. `told` is what he has said this evening, the newest last,
 * `said` all her own words of late.
 */
export function keepCompany(told: readonly string[], said: readonly string[]): string {
  const lately = said.slice(-AN_EVENING);
  const moment = hearMoment(told);
  if (!moment) return pickFresh(SHORT, lately);
  const shares = hearAnswers(piecesForAnswer(told.at(-1) ?? "", moment.before, moment.heard.shares));
  return pickAnswer(shares, moment, lately) ?? murmur(shares, moment, told, lately);
}
