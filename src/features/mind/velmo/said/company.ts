import { plainText } from "@/core/plainText";
import { keepsQuiet } from "@/core/quiet";
import { pickOne } from "@/core/random";
import { ADVICE } from "./answers/advice";
import { BROAD } from "./answers/broad";
import { HEAVY } from "./answers/heavy";
import { EVASIVE, HER_VIEW, inHisWords, isWeighty, kindView, readChoice } from "./answers/herView";
import { ANSWER_NAMES, type AnswerName, answerOf } from "./answers/menu";
import { ANY, AWAKE, DROLL, HARD, NICE, SAD, SHORT, SOFT, type Sound } from "./answers/sounds";
import { takeUp } from "./answers/takeUp";
import { hearAnswers } from "./hearTalk";
import { AN_EVENING, hearMoment, isSurelyTalk, type Moment, shareOf } from "./moment";
import type { SaidKind } from "./saidKinds";

/** What hasn't been said of late, else what was said longest ago. */
export function pickFresh(texts: readonly string[], said: readonly string[]): string {
  const saidAt = (text: string) => said.findLastIndex((other) => other.includes(text));
  const least = Math.min(...texts.map(saidAt));
  return pickOne(texts.filter((text) => saidAt(text) === least));
}

/**
 * How likely an answer must be, by its mood: measured on evenings that people had with her and judged. A laugh at the wrong place does
 * the most harm.
 */
const LEAST = { broad: 0.3, plain: 0.3, glad: 0.33, heavy: 0.2, side: 0.28, jest: 0.5, quiet: 0.3 };
/** Who tells of a loss needs a word more than a sound. */
const LEAST_OF_COMFORT = 0.1;
/** Where somebody may be hurt that evening, joy and laughter must be surer still. */
const LEAST_BESIDE_HURT = { glad: 0.5, jest: 0.7 };
/** So much likelier than that he is angry, worn out or sad, a laugh must be, and joy. */
const CLEARER = { jest: 0.15, glad: 0.1 };
const UNHAPPY: readonly SaidKind[] = ["annoyed", "tired", "hurt", "loss", "worried", "blames", "lonely"];
/** A long tale is seldom only droll. */
const LONG = 40;
/** So likely a word of comfort was due for what he said a moment ago. */
const WAS_HEAVY = 0.35;
const A_MOMENT_AGO = 3;
/** Or he asked why she laughed. */
const HEAVY_ANSWERS = ANSWER_NAMES.filter((name) => answerOf(name).mood === "heavy" || name === "dontLaugh");
/** From so likely on he speaks to her: he wants a word of her own, be it "I don't know". A mere sound would be an answer, and a bad one. */
const IS_SAID_TO_HER = 0.4;
const LEAST_OF_REPLY = 0.03;
/** Who may have asked something doesn't want his question back. */
const MAY_ASK = 0.2;
const TO_HER_KINDS: readonly SaidKind[] = ["opinion", "knowledge", "aboutyou", "scolds"];
/** "Yes", "have it your way", a name for the cat, and "sorry, say that again" are right or quite wrong. */
const RIGHT_OR_WRONG = [
  "yesSo",
  "youWin",
  "nameIdea",
  "wrongAnswer",
  "sayAgain",
  "gotItNow",
  "falseAlarm",
  "missedYourJoy",
];
/** So nearly as likely as the likeliest, an answer is as good. */
const AS_GOOD = 0.75;
/** So likely together, answers of a kind tell how it sounded. */
const MOSTLY = 0.35;
/** "Nine days to the exam, how nice": joy must be surer than a sigh, and surest where somebody may be sad. */
const RATHER_GLAD = 0.5;
const SURELY_NICE = 0.6;
/** Words for a grief are needed sooner. */
const MAY_BE_SAD = 0.25;
const FEW_CHARACTERS = 3;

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

type Shares = ReadonlyMap<AnswerName, number>;

const isSaidToHer = ({ heard }: Moment): boolean => shareOf(heard, TO_HER_KINDS) >= IS_SAID_TO_HER;

const isUnhappy = ({ heard }: Moment): number => shareOf(heard, UNHAPPY);

function leastFor(name: AnswerName, moment: Moment, message: string): number {
  const { mood = name in BROAD ? "broad" : "plain" } = answerOf(name);
  if (mood === "jest")
    return Math.max(message.length > LONG ? LEAST_BESIDE_HURT.jest : LEAST.jest, isUnhappy(moment) + CLEARER.jest);
  if (isSaidToHer(moment) && !RIGHT_OR_WRONG.includes(name)) return LEAST_OF_REPLY;
  if (moment.isLoss && mood === "heavy") return LEAST_OF_COMFORT;
  return LEAST[moment.mayBeGrave && name in HEAVY ? "heavy" : mood];
}

/** The likeliest answer that hasn't been said this evening; of several that are as good, the one that was given longest ago. */
function pickAnswer(shares: Shares, moment: Moment, message: string, said: readonly string[]): string | null {
  const last = said.at(-1) ?? "";
  const barred = Math.max(0, ...[...shares].map(([name, share]) => (bears(moment, name, share) ? 0 : share)));
  const sure = [...shares].flatMap(([name, share]) => {
    // Where a laugh is likelier, and must not be, a sigh is no better: then she only listens.
    if (share < Math.max(barred, leastFor(name, moment, message)) || !bears(moment, name, share)) return [];
    const says = inHisWords(name, answerOf(name).says, message);
    const texts = says.filter((text) => !said.includes(text) && goesAfter(last, text));
    return texts.length ? [{ share, texts, givenAt: said.findLastIndex((text) => says.includes(text)) }] : [];
  });
  if (!sure.length) return null;
  const most = Math.max(...sure.map(({ share }) => share));
  const asGood = sure.filter(({ share }) => share >= most * AS_GOOD);
  const longestAgo = Math.min(...asGood.map(({ givenAt }) => givenAt));
  return pickOne(asGood.filter(({ givenAt }) => givenAt === longestAgo).flatMap(({ texts }) => texts));
}

interface Listened {
  moment: Moment;
  shares: Shares;
}

/** So much likelier than the other must one of two views be: "不行" would crush whom "行" would carry. */
const CLEARLY = 1.3;
/** So likely at least he wants one of them. */
const LEAST_OF_CHOICE = 0.12;

const HER_VIEWS = Object.keys(HER_VIEW) as AnswerName[];
const ADVISES = [...(Object.keys(ADVICE) as AnswerName[]), ...(["eitherOr", "sameBet"] as const)];

const sumOf = (shares: Shares, names: readonly AnswerName[]): number =>
  names.reduce((sum, name) => sum + (shares.get(name) ?? 0), 0);

/** He wants to hear something, if only that she would have to think about it, too. */
function saysNeither(shares: Map<AnswerName, number>, views: readonly AnswerName[]): Map<AnswerName, number> {
  const asked = sumOf(shares, ["dontKnowView", ...views]);
  for (const name of views) shares.set(name, 0);
  return shares.set("dontKnowView", asked);
}

/** "He asked whether I'd taken my pills" makes nothing grave that is asked after it. */
const asksOfGrave = (told: readonly string[]): boolean => isWeighty(told, isSurelyTalk);

/** "土不土？": who asks for the one or the other gets one of them, and no "what do you think?". */
function takeSides(shares: Map<AnswerName, number>, told: readonly string[]): Map<AnswerName, number> {
  const choice = readChoice(told.at(-1) ?? "");
  if (asksOfGrave(told)) {
    // "忍着还是去看": neither the one nor the other, nor "whatever you like".
    if (choice) for (const name of ADVISES) shares.set(name, 0);
    return saysNeither(shares, [...HER_VIEWS, "yesSo"]);
  }
  if (!choice) {
    // "该不该告诉他我喜欢他": there are no two words of his between which she could choose.
    for (const name of HER_VIEWS) shares.set(name, 0);
    return shares;
  }
  const kind = kindView(told.at(-1) ?? "");
  if (kind) {
    const both = sumOf(shares, choice.views);
    for (const name of choice.views) shares.set(name, name === kind ? both : 0);
  }
  const [view, other] = choice.views.toSorted((one, two) => (shares.get(two) ?? 0) - (shares.get(one) ?? 0)) as [
    AnswerName,
    AnswerName,
  ];
  const isHarmless = choice.views.includes("theFirst");
  if (!isHarmless && (shares.get(view) ?? 0) < (shares.get(other) ?? 0) * CLEARLY)
    return saysNeither(shares, choice.views);
  const evaded = sumOf(shares, EVASIVE);
  // "他还是带我去了" asks nothing.
  const isAsked = !isHarmless && choice.isAll;
  if (!isAsked && evaded + (shares.get(view) ?? 0) < LEAST_OF_CHOICE) return shares.set(view, 0).set(other, 0);
  for (const name of EVASIVE) shares.set(name, 0);
  return shares.set(view, (shares.get(view) ?? 0) + evaded + (choice.isAll ? LEAST.plain : 0));
}

function hearLast(told: readonly string[], hers?: string): Listened | null {
  const moment = hearMoment(told, hers);
  if (!moment) return null;
  const shares = takeSides(hearAnswers(told.at(-1) ?? "", moment.before, hers), told);
  // "What do you think yourself?" disappoints two of three who asked: anything else that may fit does better.
  if (!asksOfGrave(told)) for (const name of EVASIVE) shares.set(name, 0);
  return { moment, shares };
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
  const gladly = Math.max(RATHER_GLAD, isUnhappy(moment) + CLEARER.glad);
  if (isSad) return pick(SAD.says);
  if (likelyOf(NICE) >= (isHeavy ? SURELY_NICE : gladly)) return pick(NICE.says);
  if (likelyOf(HARD) >= MOSTLY) return pick(HARD.says);
  const mayAsk = shareOf(moment.heard, TO_HER_KINDS) >= MAY_ASK;
  const isShort = plainText(told.at(-1) ?? "").length <= FEW_CHARACTERS;
  if (!isHeavy && !mayAsk && !isShort && likelyOf(DROLL) >= MOSTLY) return pick(DROLL.says);
  if (isMourning || isShort) return pick(SHORT);
  return pick(mayBeGrave || isSaidToHer(moment) ? SOFT : ANY);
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
  return (
    pickAnswer(shares, moment, told.at(-1) ?? "", lately) ??
    sayBack(shares, moment, told, lately) ??
    murmur(shares, moment, told, lately)
  );
}
