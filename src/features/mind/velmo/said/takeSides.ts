import { ADVICE } from "./answers/advice";
import { EVASIVE, HER_VIEW, isWeighty, kindView, readChoice } from "./answers/herView";
import type { AnswerName } from "./answers/menu";
import { isSurelyTalk } from "./moment";

/** How likely each answer is. */
export type Shares = ReadonlyMap<AnswerName, number>;

/** From so likely on one of two views, in his own words, is what he asked for. */
export const IS_CHOSEN = 0.3;
/** So much likelier than the other must one of two views be: "不行" would crush whom "行" would carry. */
const CLEARLY = 1.3;
/** So likely at least he wants one of them. */
const LEAST_OF_CHOICE = 0.12;

export const HER_VIEWS = Object.keys(HER_VIEW) as AnswerName[];
const ADVISES = [...(Object.keys(ADVICE) as AnswerName[]), ...(["eitherOr", "sameBet"] as const)];

export const sumOf = (shares: Shares, names: readonly AnswerName[]): number =>
  names.reduce((sum, name) => sum + (shares.get(name) ?? 0), 0);

/** He wants to hear something, if only that she would have to think about it, too. */
function saysNeither(shares: Map<AnswerName, number>, views: readonly AnswerName[]): Map<AnswerName, number> {
  const asked = sumOf(shares, ["dontKnowView", ...views]);
  for (const name of views) shares.set(name, 0);
  return shares.set("dontKnowView", asked);
}

/** "He asked whether I'd taken my pills" makes nothing grave that is asked after it. */
export const asksOfGrave = (told: readonly string[]): boolean => isWeighty(told, isSurelyTalk);

/** "土不土？": who asks for the one or the other gets one of them, and no "what do you think?". */
export function takeSides(shares: Map<AnswerName, number>, told: readonly string[]): Map<AnswerName, number> {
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
  return shares.set(view, (shares.get(view) ?? 0) + evaded + (choice.isAll ? IS_CHOSEN : 0));
}
