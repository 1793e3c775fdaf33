import { keepsQuiet } from "@/core/quiet";
import { pickOne } from "@/core/random";
import { EVASIVE, HER_VIEW, inHisWords } from "./answers/herView";
import { ANSWER_NAMES, type AnswerName, answerOf } from "./answers/menu";
import { MAY_HURT, stingOf } from "./answers/stings";
import { isSaidToHer, type Listened } from "./listen";
import { isUnhappy, type Moment } from "./moment";
import { HER_VIEWS, IS_ASKED, IS_CHOSEN } from "./takeSides";

/**
 * How welcome an answer must be to be said, measured on evenings that people had with her and judged: else a sound does better, which
 * only tells that she listens. To who speaks to her it is an answer, and a bad one; and who tells of a loss needs a word.
 */
const LEAST = { else: 0.7, jest: 0.8, jestInTrouble: 0.9, toHer: 0.2, heavy: 0.5 };
/** Where somebody may be hurt that evening, joy and laughter must be surer still. */
const LEAST_BESIDE_HURT = { glad: 0.5, jest: 0.9 };
/** "I hit my child": what is so surely nothing for two words bears neither a laugh nor a "well done". */
const GRAVE = 0.8;
/** From so likely on he is unhappy, laughter and joy hurt every tenth. */
const TOO_UNHAPPY = 0.2;
/** Less welcome by so little, an answer is as good. */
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
  if (isLoss) return name === "sighAlong" || name === "listen";
  if (mood !== "glad" && mood !== "jest") return true;
  if (mayBeGrave || isUnhappy(moment) >= TOO_UNHAPPY || (isMourning && mood === "jest")) return false;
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

function leastFor(name: AnswerName, moment: Moment): number {
  const { mood } = answerOf(name);
  // A laugh at what hurt him is the worst that she can say, and what angered him is seldom told in one message.
  if (mood === "jest") return moment.wasUnhappy ? LEAST.jestInTrouble : LEAST.jest;
  // "Half each, without a will?": a sigh is no answer.
  if (isSaidToHer(moment)) return mood === "heavy" ? LEAST.heavy : LEAST.toHer;
  return moment.isLoss && mood === "heavy" ? LEAST.heavy : LEAST.else;
}

const wordsOf = (name: AnswerName, { stings }: Listened): readonly string[] => {
  const { says, softly } = answerOf(name);
  return stings.verdict >= MAY_HURT.verdict ? (softly ?? says) : says;
};

const APOLOGIES = (["falseAlarm", "gotItNow", "wrongAnswer"] as const).flatMap((name) => answerOf(name).says);
/** Whether one of her answers owns up to a mistake of hers. */
export const isApology = (text: string): boolean => APOLOGIES.includes(text);

const ONLY_LISTENS: readonly AnswerName[] = ["oh", "listen", "goOn", "onlyMm"];

export interface Answer {
  name: AnswerName;
  text: string;
}

/** The most welcome answer that hasn't been said this evening; of several that are as good, the one that was given longest ago. */
export function pickAnswer(
  listened: Listened,
  message: string,
  said: readonly string[],
  least?: number,
): Answer | null {
  const { moment, shares, welcome } = listened;
  const last = said.at(-1) ?? "";
  const welcomeOf = (name: AnswerName) => welcome.get(name) ?? 0;
  // Which view he hears is settled by then; that he wants one makes it as welcome as any word on what he asks.
  const view = Math.max(...[...HER_VIEWS, ...EVASIVE].map(welcomeOf));
  const worthOf = (name: AnswerName): number => {
    const share = shares.get(name) ?? 0;
    if (share >= IS_ASKED) return 1;
    if (name in HER_VIEW) return share >= IS_CHOSEN ? view : 0;
    return share > 0 ? welcomeOf(name) : 0;
  };
  // To who asks her something nine of ten such words are no answer.
  const names = isSaidToHer(moment) ? ANSWER_NAMES.filter((name) => !ONLY_LISTENS.includes(name)) : ANSWER_NAMES;
  const heard = names.map((name) => ({
    name,
    worth: worthOf(name),
    fits: bears(listened, name),
  }));
  // Where a laugh is likelier, and must not be, a sigh is no better: then she only listens. Whoever asked something minds that more.
  const barred = isSaidToHer(moment) ? 0 : Math.max(0, ...heard.map(({ worth, fits }) => (fits ? 0 : worth)));
  const sure = heard.flatMap(({ name, worth, fits }) => {
    // Whoever asks for less, or more: a laugh must be as welcome as ever.
    const isLaugh = answerOf(name).mood === "jest";
    const enough = Math.max(least ?? 0, least === undefined || isLaugh ? leastFor(name, moment) : 0);
    if (!fits || worth < Math.max(barred, enough)) return [];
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
