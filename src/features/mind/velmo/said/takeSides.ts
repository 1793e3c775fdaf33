import { ADVICE } from "./answers/advice";
import { asksToSay, EVASIVE, HER_VIEW, kindView, readChoice, sleepView, type View } from "./answers/herView";
import type { AnswerName } from "./answers/menu";
import { isWeighty } from "./weighty";

/** How likely each answer is. */
export type Shares = ReadonlyMap<AnswerName, number>;

/** From so likely on one of two views, in his own words, is what he asked for. */
export const IS_CHOSEN = 0.3;
/** He asked for nothing but that. */
export const IS_ASKED = 1;

/** Few ask her to say something: so likely at least he does. */
const MAY_WANT = 0.1;
/** From so likely on another answer is the one that he wants. */
const IS_BETTER = 0.4;

export const HER_VIEWS = Object.keys(HER_VIEW) as View[];
const ADVISES = [
  ...(Object.keys(ADVICE) as AnswerName[]),
  ...(["eitherOr", "sameBet", "guessYes", "guessNo", "yourSide"] as const),
];

/** "I hit my child", "shall I quit?": neither "anyone would" nor "so would I". "He scolds me all day" is no sign of love. */
const APPROVES: readonly AnswerName[] = [
  ...(["anyoneWould", "slipUp", "meantWell", "gruffLove", "clever"] as const),
  ...(["iWould", "iWouldnt", "thatLineIsFine"] as const),
];
/** "Am I good for nothing?" needs them, and who did wrong doesn't. */
const REASSURES: readonly AnswerName[] = ["notAshamed", "youAreFine"];

export const sumOf = (shares: Shares, names: readonly AnswerName[]): number =>
  names.reduce((sum, name) => sum + (shares.get(name) ?? 0), 0);

/** He wants to hear something, if only that she would have to think about it, too: where nothing is worth more, she says just that. */
function saysNeither(shares: Map<AnswerName, number>, views: readonly AnswerName[]): Map<AnswerName, number> {
  const asked = sumOf(shares, ["dontKnowView", ...views]);
  for (const name of ["dontKnowView", ...views] as const) shares.set(name, 0);
  return shares.set("dontKnowView", asked);
}

/**
 * "土不土？": who asks for the one or the other gets one of them, and no "what do you think?". `isOpinion`: he asks what she thinks, not
 * what she is or does, to which a yes might be a lie.
 * `mayHurt`: a bare yes or no might.
 */
export function takeSides(
  shares: Map<AnswerName, number>,
  told: readonly string[],
  isOpinion: boolean,
  mayHurt: boolean,
): Map<AnswerName, number> {
  const message = told.at(-1) ?? "";
  // "跟我读，咚咚撑": "I've learnt it" is no substitute.
  if (asksToSay(message) && (shares.get("saysIt") ?? 0) >= MAY_WANT) return shares.set("saysIt", IS_ASKED);
  const choice = readChoice(message);
  const sleep = sleepView(message);
  const kind = kindView(message, mayHurt);
  if (isWeighty(told, kind === "notThatAtAll") || (mayHurt && choice && !kind)) {
    // "忍着还是去看": neither the one nor the other, nor "whatever you like".
    const barred = [...APPROVES, ...(choice ? ADVISES : []), ...(mayHurt ? [] : REASSURES)];
    for (const name of barred) shares.set(name, 0);
    return saysNeither(shares, [...HER_VIEWS, "yesSo"]);
  }
  const wanted = sumOf(shares, [...(choice ?? []), ...EVASIVE]);
  // "What do you think yourself?" disappoints two of three who asked: anything else that may fit does better.
  for (const name of EVASIVE) shares.set(name, 0);
  const likelier = choice?.toSorted((one, two) => (shares.get(two) ?? 0) - (shares.get(one) ?? 0))[0];
  // "该不该告诉他我喜欢他": there are no two words of his between which she could choose.
  for (const name of HER_VIEWS) shares.set(name, 0);
  // "你说他还记得我不": no bare no to a hope, nor a yes to a fear; there are better words.
  const isAsked = sleep !== null || (isOpinion && Math.max(...shares.values()) < IS_BETTER);
  // "他还是带我去了" asks nothing.
  if (!likelier || (!isAsked && wanted < IS_CHOSEN)) return shares;
  // She names the thing, not "the first one".
  return shares.set("pickedFirst", 0).set(sleep ?? kind ?? likelier, isAsked ? IS_ASKED : wanted);
}
