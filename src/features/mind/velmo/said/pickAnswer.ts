import { isCareful } from "@/core/quiet";
import { pickOne } from "@/core/random";
import { HER_VIEW, inHisWords, isView, kindView, sleepView } from "./answers/herView";
import { ANSWER_NAMES, type AnswerName, answerOf } from "./answers/menu";
import { MAY_HURT, stingOf } from "./answers/stings";
import { isSaidToHer, type Listened } from "./listen";
import { isUnhappy } from "./moment";
import { IS_ASKED, IS_CHOSEN } from "./takeSides";
import { findLikely, NO_ANSWERS, weighAll } from "./worth";

/** An answer worth hardly more than a sound, which only tells that she listens, does no better. */
const BETTER = 0.2;
/** Where somebody may be hurt that evening, joy and laughter must be surer still. */
const LEAST_BESIDE_HURT = { glad: 0.5, jest: 0.9 };
/** "I hit my child": what is so surely nothing for two words bears neither a laugh nor a "well done". */
const GRAVE = 0.8;
/** From so likely on he is unhappy, joy hurts every tenth, and half of the laughs that hurt or miss him are at such words. */
const TOO_UNHAPPY = { glad: 0.2, jest: 0.05 };
const NONE = Number.NEGATIVE_INFINITY;
/** Worth less by so little, an answer is as good. */
const AS_GOOD = 0.03;

/** All that she says after an alarm, which might be about what he tells now: nothing that agrees, reassures, advises or says good night. */
const AFTER_ALARM: ReadonlySet<AnswerName> = new Set([
  ...(["listen", "onlyMm", "sighAlong", "lonely", "cryOk", "thatHurt", "illNews", "answerIt"] as const),
  ...(["imHere", "stayWithMe", "notBusy", "whatDoing", "anAI", "noBody", "neverSleep", "neverEat", "myHeart"] as const),
  ...(["thanked", "greeted", "isBack", "sorryToHer", "takeYourTime", "wrongAnswer", "sayAgain", "noAdvice"] as const),
]);

/** Whether the moment bears such an answer. */
function bears({ moment, shares, stings }: Listened, name: AnswerName): boolean {
  const { isLoss, isMourning, mayBeGrave, mayBeHeavy } = moment;
  const sting = stingOf(name);
  if (stings.settled >= GRAVE && (sting === "laugh" || sting === "joy")) return false;
  if (stings[sting] >= MAY_HURT[sting] && !(name in HER_VIEW)) return false;
  if (isCareful() && !AFTER_ALARM.has(name)) return false;
  const { mood } = answerOf(name);
  if (mood === "heavy") return mayBeGrave || mayBeHeavy;
  // "他说的是，你也坐下吃": amid what hurts, "my goodness" sounds flippant.
  // "刚离了婚。别光听，你说两句呗": nothing about sea horses.
  if ((name === "oh" || name === "smallFact") && (mayBeGrave || mayBeHeavy || isMourning)) return false;
  if (isLoss) return name === "sighAlong" || name === "listen";
  if (mood !== "glad" && mood !== "jest") return true;
  if (mayBeGrave || isUnhappy(moment) >= TOO_UNHAPPY[mood] || (isMourning && mood === "jest")) return false;
  return !mayBeHeavy || (shares.get(name) ?? 0) >= LEAST_BESIDE_HURT[mood];
}

/** What hasn't been said of late, else what was said longest ago. */
export function pickFresh(texts: readonly string[], said: readonly string[]): string {
  const saidAt = (text: string) => said.findLastIndex((other) => other.includes(text));
  const least = Math.min(...texts.map(saidAt));
  return pickOne(texts.filter((text) => saidAt(text) === least));
}

const ASKS = /[?？]$/;
/** Neither a second question in turn, nor something that begins as what she has just said. */
export const goesAfter = (last: string, text: string): boolean =>
  text.slice(0, 2) !== last.slice(0, 2) && !(ASKS.test(last) && ASKS.test(text));

/** So surely no friend would settle it: then care is welcome, which hardly one of a hundred light questions wants. */
const ASKS_GRAVELY = 0.5;
const wordsOf = (name: AnswerName, { stings }: Listened): readonly string[] => {
  const { says, softly } = answerOf(name);
  return stings.settled >= ASKS_GRAVELY ? (softly ?? says) : says;
};

const APOLOGIES = (["falseAlarm", "gotItNow", "wrongAnswer"] as const).flatMap((name) => answerOf(name).says);
/** Whether one of her answers owns up to a mistake of hers. */
export const isApology = (text: string): boolean => APOLOGIES.includes(text);

export interface Answer {
  name: AnswerName;
  text: string;
  worth: number;
}

/** To who asked, anything may be better than a sound, but for a laugh, a joy or a comfort that is no good by itself. */
const leastInItself = (name: AnswerName): number =>
  ["glad", "jest", "heavy"].includes(answerOf(name).mood ?? "") ? 0 : NONE;

/** To who speaks to her a sound is hardly ever an answer: she owns up, or says that she doesn't know. */
const ENOUGH_TO_HER = -2;
const ONLY_LISTENS: readonly AnswerName[] = ["oh", "listen", "goOn", "onlyMm"];

/** What an answer must be worth at least, where a sound is worth so much. */
export const enoughOf = ({ moment }: Listened, sound: number): number =>
  isSaidToHer(moment) ? Math.min(sound + BETTER, ENOUGH_TO_HER) : sound + BETTER;

/** The words worth the most that haven't been said this evening; of answers that are as good, the one that was given longest ago. */
export function pickAnswer(
  listened: Listened,
  message: string,
  said: readonly string[],
  least?: number,
): Answer | null {
  const { shares, moment } = listened;
  const isToHer = isSaidToHer(moment);
  const last = said.at(-1) ?? "";
  const { ofAnswer } = weighAll(listened);
  const enough = least ?? enoughOf(listened, ofAnswer("listen"));
  const kind = sleepView(message) ?? kindView(message, false);
  const likely = findLikely(listened);
  const shareOf = (name: AnswerName) => shares.get(name) ?? 0;
  // Nine of ten who ask about themselves like to hear the kind word.
  const isAsked = (name: AnswerName) => shareOf(name) >= IS_ASKED && (name === "saysIt" || name === kind);
  const isMeant = (name: AnswerName): boolean => {
    if (isAsked(name)) return true;
    if (!likely.has(name) || (isToHer && ONLY_LISTENS.includes(name))) return false;
    return isView(name) ? shareOf(name) >= IS_CHOSEN : shareOf(name) > 0 || NO_ANSWERS.includes(name);
  };
  const sure = ANSWER_NAMES.flatMap((name) => {
    if (!isMeant(name) || !bears(listened, name)) return [];
    const says = inHisWords(name, wordsOf(name, listened), message);
    const givenAt = said.findLastIndex((text) => says.includes(text));
    const fresh = says.filter((text) => !said.includes(text) && goesAfter(last, text));
    const worthOf = (text: string) => (isAsked(name) ? 1 : ofAnswer(name, text));
    return fresh
      .map((text) => ({ name, text, worth: worthOf(text), givenAt }))
      .filter(({ worth }) => worth >= Math.max(enough, leastInItself(name)));
  });
  if (!sure.length) return null;
  const most = Math.max(...sure.map(({ worth }) => worth));
  const asGood = sure.filter(({ worth }) => worth >= most - AS_GOOD);
  const longestAgo = Math.min(...asGood.map(({ givenAt }) => givenAt));
  return pickOne(asGood.filter(({ givenAt }) => givenAt === longestAgo));
}
