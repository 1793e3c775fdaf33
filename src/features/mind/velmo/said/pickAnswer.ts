import { keepsQuiet } from "@/core/quiet";
import { pickOne } from "@/core/random";
import { EVASIVE, HER_VIEW, inHisWords } from "./answers/herView";
import { ANSWER_NAMES, type AnswerName, answerOf } from "./answers/menu";
import { MAY_HURT, stingOf } from "./answers/stings";
import { isSaidToHer, type Listened } from "./listen";
import { isUnhappy } from "./moment";
import { HER_VIEWS, IS_ASKED, IS_CHOSEN } from "./takeSides";
import { worthOfAnswers } from "./worth";

/**
 * An answer worth less than this does no better than a sound, which only tells that she listens. To who speaks to her it is an answer, and
 * a bad one.
 */
const LEAST = { else: 0.2, toHer: -1 };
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
  if (keepsQuiet() && !AFTER_ALARM.has(name)) return false;
  const { mood } = answerOf(name);
  if (mood === "heavy") return mayBeGrave || mayBeHeavy;
  // "他说的是，你也坐下吃": amid what hurts, "my goodness" sounds flippant.
  if (name === "oh" && (mayBeGrave || mayBeHeavy || isMourning)) return false;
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

/** To who asks her something nine of ten such words are no answer. */
const ONLY_LISTENS: readonly AnswerName[] = ["oh", "listen", "goOn", "onlyMm"];

export interface Answer {
  name: AnswerName;
  text: string;
}

/** The answer worth the most that hasn't been said this evening; of several that are as good, the one that was given longest ago. */
export function pickAnswer(
  listened: Listened,
  message: string,
  said: readonly string[],
  least?: number,
): Answer | null {
  const isToHer = isSaidToHer(listened.moment);
  const enough = least ?? LEAST[isToHer ? "toHer" : "else"];
  const { shares, welcome } = listened;
  const last = said.at(-1) ?? "";
  // Which view he hears is settled by then; that he wants one makes it as welcome as any word on what he asks.
  const view = Math.max(...[...HER_VIEWS, ...EVASIVE].map((name) => welcome.get(name) ?? 0));
  const worth = worthOfAnswers(listened, message);
  const worthOf = (name: AnswerName): number => {
    const share = shares.get(name) ?? 0;
    if (share >= IS_ASKED) return 1;
    if (isToHer && ONLY_LISTENS.includes(name)) return NONE;
    if (name in HER_VIEW) return share >= IS_CHOSEN ? view : NONE;
    return (share > 0 && worth.get(name)) || NONE;
  };
  const sure = ANSWER_NAMES.flatMap((name) => {
    const worth = worthOf(name);
    if (worth < enough || !bears(listened, name)) return [];
    const says = inHisWords(name, wordsOf(name, listened), message);
    const texts = says.filter((text) => !said.includes(text) && goesAfter(last, text));
    return texts.length ? [{ name, worth, texts, givenAt: said.findLastIndex((text) => says.includes(text)) }] : [];
  });
  if (!sure.length) return null;
  const most = Math.max(...sure.map(({ worth }) => worth));
  const asGood = sure.filter(({ worth }) => worth >= most - AS_GOOD);
  const longestAgo = Math.min(...asGood.map(({ givenAt }) => givenAt));
  return pickOne(
    asGood.flatMap(({ name, texts, givenAt }) => (givenAt === longestAgo ? texts.map((text) => ({ name, text })) : [])),
  );
}
