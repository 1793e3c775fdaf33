import { plainText } from "@/core/plainText";
import { keepsQuiet } from "@/core/quiet";
import { pickOne } from "@/core/random";
import { EVASIVE, HER_VIEW, inHisWords } from "./answers/herView";
import { ANSWER_NAMES, type AnswerName, answerOf } from "./answers/menu";
import { ANY, AWAKE, DROLL, HARD, NICE, SAD, SHORT, SOFT, type Sound } from "./answers/sounds";
import { takeUp } from "./answers/takeUp";
import { hearAnswers } from "./hearTalk";
import { AN_EVENING, hearMoment, type Moment, shareOf } from "./moment";
import type { SaidKind } from "./saidKinds";
import { asksOfGrave, HER_VIEWS, IS_CHOSEN, type Shares, sumOf, takeSides } from "./takeSides";

/** What hasn't been said of late, else what was said longest ago. */
export function pickFresh(texts: readonly string[], said: readonly string[]): string {
  const saidAt = (text: string) => said.findLastIndex((other) => other.includes(text));
  const least = Math.min(...texts.map(saidAt));
  return pickOne(texts.filter((text) => saidAt(text) === least));
}

/**
 * How welcome an answer must be to be said, measured on evenings that people had with her and judged: else a sound does better, which
 * only tells that she listens. To who speaks to her a sound is an answer, and a bad one; and who tells of a loss needs a word.
 */
const LEAST = { else: 0.68, jest: 0.8, toHer: 0.5, loss: 0.5 };
/** From so welcome on an answer does better than a part of his own words, which nine of ten like or don't mind. */
const SURELY_WELCOME = 0.8;
/** Where somebody may be hurt that evening, joy and laughter must be surer still. */
const LEAST_BESIDE_HURT = { glad: 0.5, jest: 0.9 };
/** So much likelier than that he is angry, worn out or sad, joy must be. */
const CLEARER = 0.1;
const UNHAPPY: readonly SaidKind[] = ["annoyed", "tired", "hurt", "loss", "worried", "blames", "lonely"];
/** So likely a word of comfort was due for what he said a moment ago. */
const WAS_HEAVY = 0.35;
const A_MOMENT_AGO = 3;
/** Or he asked why she laughed. */
const HEAVY_ANSWERS = ANSWER_NAMES.filter((name) => answerOf(name).mood === "heavy" || name === "dontLaugh");
/** From so likely on he speaks to her: he wants a word of her own, be it "I don't know". */
const IS_SAID_TO_HER = 0.4;
/** Who may have asked something doesn't want his question back. */
const MAY_ASK = 0.2;
const TO_HER_KINDS: readonly SaidKind[] = ["opinion", "knowledge", "aboutyou", "scolds"];
/** Less welcome by so little, an answer is as good. */
const AS_GOOD = 0.03;
/** So likely together, answers of a kind tell how it sounded. */
const MOSTLY = 0.35;
/** "Nine days to the exam, how nice": joy must be surer than a sigh, and surest where somebody may be sad. */
const RATHER_GLAD = 0.5;
const SURELY_NICE = 0.6;
/** Words for a grief are needed sooner. */
const MAY_BE_SAD = 0.25;
const FEW_CHARACTERS = 3;
/** After so many of her words a sound may come back. */
const WORN_OFF = 10;

/** All that she says after an alarm, which might be about what he tells now: nothing that agrees, reassures, advises or says good night. */
const AFTER_ALARM: ReadonlySet<AnswerName> = new Set([
  ...(["listen", "onlyMm", "sighAlong", "lonely", "cryOk", "thatHurt", "illNews", "answerIt"] as const),
  ...(["imHere", "stayWithMe", "notBusy", "whatDoing", "anAI", "noBody", "neverSleep", "neverEat", "myHeart"] as const),
  ...(["thanked", "greeted", "isBack", "sorryToHer", "takeYourTime", "wrongAnswer", "sayAgain", "noAdvice"] as const),
]);

/** Whether the moment bears such an answer. */
function bears({ isLoss, isMourning, mayBeGrave, mayBeHeavy }: Moment, name: AnswerName, share: number): boolean {
  if (keepsQuiet() && !AFTER_ALARM.has(name)) return false;
  const { mood } = answerOf(name);
  if (mood === "heavy") return mayBeGrave || mayBeHeavy;
  if (isLoss) return name === "sighAlong" || name === "listen";
  if (mood !== "glad" && mood !== "jest") return true;
  if (mayBeGrave || (isMourning && mood === "jest")) return false;
  return !mayBeHeavy || share >= LEAST_BESIDE_HURT[mood];
}

const ASKS = /[?？]$/;
/** Neither a second question in turn, nor something that begins as what she has just said. */
const goesAfter = (last: string, text: string): boolean =>
  text.slice(0, 2) !== last.slice(0, 2) && !(ASKS.test(last) && ASKS.test(text));

const isSaidToHer = ({ heard }: Moment): boolean => shareOf(heard, TO_HER_KINDS) >= IS_SAID_TO_HER;

const isUnhappy = ({ heard }: Moment): number => shareOf(heard, UNHAPPY);

function leastFor(name: AnswerName, moment: Moment): number {
  const { mood } = answerOf(name);
  // A laugh at what hurt him is the worst that she can say.
  if (mood === "jest") return LEAST.jest;
  if (isSaidToHer(moment)) return LEAST.toHer;
  return moment.isLoss && mood === "heavy" ? LEAST.loss : LEAST.else;
}

const APOLOGIES = (["falseAlarm", "gotItNow", "wrongAnswer"] as const).flatMap((name) => answerOf(name).says);
/** Whether one of her answers owns up to a mistake of hers. */
export const isApology = (text: string): boolean => APOLOGIES.includes(text);

interface Listened {
  moment: Moment;
  shares: Shares;
  welcome: Shares;
}

/** The most welcome answer that hasn't been said this evening; of several that are as good, the one that was given longest ago. */
function pickAnswer(
  { moment, shares, welcome }: Listened,
  message: string,
  said: readonly string[],
  least = 0,
): string | null {
  const last = said.at(-1) ?? "";
  const welcomeOf = (name: AnswerName) => welcome.get(name) ?? 0;
  // Which view he hears is settled by then; that he wants one makes it as welcome as any word on what he asks.
  const view = Math.max(...[...HER_VIEWS, ...EVASIVE].map(welcomeOf));
  const worthOf = (name: AnswerName): number => {
    const share = shares.get(name) ?? 0;
    if (name in HER_VIEW) return share >= IS_CHOSEN ? view : 0;
    return share > 0 ? welcomeOf(name) : 0;
  };
  const heard = ANSWER_NAMES.map((name) => ({
    name,
    worth: worthOf(name),
    fits: bears(moment, name, shares.get(name) ?? 0),
  }));
  const barred = Math.max(0, ...heard.map(({ worth, fits }) => (fits ? 0 : worth)));
  const sure = heard.flatMap(({ name, worth, fits }) => {
    // Where a laugh is likelier, and must not be, a sigh is no better: then she only listens.
    if (!fits || worth < Math.max(least, barred, leastFor(name, moment))) return [];
    const says = inHisWords(name, answerOf(name).says, message);
    const texts = says.filter((text) => !said.includes(text) && goesAfter(last, text));
    return texts.length ? [{ worth, texts, givenAt: said.findLastIndex((text) => says.includes(text)) }] : [];
  });
  if (!sure.length) return null;
  const most = Math.max(...sure.map(({ worth }) => worth));
  const asGood = sure.filter(({ worth }) => worth >= most - AS_GOOD);
  const longestAgo = Math.min(...asGood.map(({ givenAt }) => givenAt));
  return pickOne(asGood.filter(({ givenAt }) => givenAt === longestAgo).flatMap(({ texts }) => texts));
}

function hearLast(told: readonly string[], hers?: string): Listened | null {
  const moment = hearMoment(told, hers);
  if (!moment) return null;
  const heard = hearAnswers(told.at(-1) ?? "", moment.before, hers);
  const shares = takeSides(heard.shares, told);
  // "What do you think yourself?" disappoints two of three who asked: anything else that may fit does better.
  if (!asksOfGrave(told)) for (const name of EVASIVE) shares.set(name, 0);
  return { moment, shares, welcome: heard.welcome };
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

function listen(told: readonly string[], hers?: string): Listened | null {
  const heard = hearLast(told, hers);
  if (!heard || heard.moment.mayBeHeavy) return heard;
  const mayBeHeavy = Array.from({ length: A_MOMENT_AGO }, (_, at) => told.slice(0, -1 - at)).some(wantedComfort);
  return { ...heard, moment: { ...heard.moment, mayBeHeavy } };
}

/** A sound that tells at least how it was heard, where no answer is likely. */
function murmur(shares: Shares, moment: Moment, told: readonly string[], said: readonly string[]): string {
  const last = said.at(-1) ?? "";
  const { isLoss, isMourning, mayBeGrave } = moment;
  const pick = (texts: readonly string[]) =>
    pickFresh(
      texts.filter((text) => goesAfter(last, text)),
      said,
    );
  const likelyOf = ({ of }: Sound) => sumOf(shares, of);
  if (isLoss) return pick(SAD.says);
  const isSad = mayBeGrave && likelyOf(SAD) >= MAY_BE_SAD;
  if (keepsQuiet()) return pick(isSad ? SAD.says : AWAKE);
  // On an evening with a loss or a hurt in it, joy must be plain, and nothing is droll.
  const isHeavy = mayBeGrave || moment.mayBeHeavy || isMourning;
  const gladly = Math.max(RATHER_GLAD, isUnhappy(moment) + CLEARER);
  if (isSad) return pick(SAD.says);
  if (likelyOf(NICE) >= (isHeavy ? SURELY_NICE : gladly)) return pick(NICE.says);
  if (likelyOf(HARD) >= MOSTLY) return pick(HARD.says);
  const mayAsk = shareOf(moment.heard, TO_HER_KINDS) >= MAY_ASK;
  const isShort = plainText(told.at(-1) ?? "").length <= FEW_CHARACTERS;
  if (!isHeavy && !mayAsk && !isShort && likelyOf(DROLL) >= MOSTLY) return pick(DROLL.says);
  if (isMourning || isShort) return pick(SHORT);
  const lately = said.slice(-WORN_OFF);
  const fresh = ANY.filter((text) => !lately.includes(text) && goesAfter(last, text));
  return mayBeGrave || isSaidToHer(moment) || !fresh.length ? pick(SOFT) : pickOne(fresh);
}

/** A part of his message. Not to who may ask something, who doesn't want his question back, nor to who mourns or lies awake. */
function sayBack(shares: Shares, moment: Moment, told: readonly string[], said: readonly string[]): string | null {
  const { heard, isLoss, mayBeGrave } = moment;
  const mayAsk = shareOf(heard, TO_HER_KINDS) >= MAY_ASK;
  // "三点零八，又醒了": the hour is the last thing that he wants to hear.
  const liesAwake = shareOf(heard, ["awake"]) >= MAY_ASK;
  const isSad = isLoss || (mayBeGrave && sumOf(shares, SAD.of) >= MAY_BE_SAD);
  if (keepsQuiet() || mayAsk || liesAwake || isSad) return null;
  const text = takeUp(told, said);
  return text && !said.includes(text) && goesAfter(said.at(-1) ?? "", text) ? text : null;
}

/**
 * What she answers by herself to somebody who wants nothing but company, clear or not. `told` is what he has said this evening, the
 * newest last, `said` all her own words of late.
 */
export function keepCompany(told: readonly string[], said: readonly string[]): string {
  const lately = said.slice(-AN_EVENING);
  const heard = listen(told, lately.at(-1));
  if (!heard) return pickFresh(SHORT, lately);
  const { shares, moment } = heard;
  const message = told.at(-1) ?? "";
  return (
    pickAnswer(heard, message, lately, SURELY_WELCOME) ??
    sayBack(shares, moment, told, lately) ??
    pickAnswer(heard, message, lately) ??
    murmur(shares, moment, told, lately)
  );
}
