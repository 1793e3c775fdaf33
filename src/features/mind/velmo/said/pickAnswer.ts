import { clausesOf } from "@/core/plainText";
import { isCareful } from "@/core/quiet";
import { pickOne } from "@/core/random";
import { ADVICE } from "./answers/advice";
import { type AnswerName, answerOf } from "./answers/menu";
import { isSaidToHer, type Listened } from "./listen";
import type { Moment } from "./moment";
import { A_SOUND, findLikely, weighAll } from "./worth";

/** All that she says after an alarm, which might be about what he tells now: nothing that agrees, reassures, advises or says good night. */
const AFTER_ALARM: ReadonlySet<AnswerName> = new Set([
  ...(["listen", "onlyMm", "sighAlong", "lonely", "cryOk", "thatHurt", "illNews", "answerIt"] as const),
  ...(["imHere", "stayWithMe", "notBusy", "whatDoing", "anAI", "noBody", "neverSleep", "neverEat", "myHeart"] as const),
  ...(["thanked", "greeted", "isBack", "sorryToHer", "takeYourTime", "wrongAnswer", "sayAgain"] as const),
]);

/** Leave to do something, or advice: what he tells may bear it, and never who asks whether he should: "不睡了行不行". */
const PERMITS: ReadonlySet<AnswerName> = new Set([
  ...(Object.keys(ADVICE) as AnswerName[]),
  ...(["letItBe", "decided", "cheersOn", "keepItQuiet", "clever"] as const),
]);

/** Whether the moment bears such an answer. */
function bears({ isLoss, mayBeGrave, mayBeHeavy }: Moment, name: AnswerName): boolean {
  const { mood } = answerOf(name);
  const isMerry = mood === "glad" || mood === "jest";
  if (isCareful() && !AFTER_ALARM.has(name)) return false;
  if (isLoss) return mood === "heavy" || name === "sighAlong" || name === A_SOUND;
  return !isMerry || !(mayBeGrave || mayBeHeavy);
}

/** What hasn't been said of late, else what was said longest ago. */
export function pickFresh(texts: readonly string[], said: readonly string[]): string {
  const saidAt = (text: string) => said.findLastIndex((other) => other.includes(text));
  const least = Math.min(...texts.map(saidAt));
  return pickOne(texts.filter((text) => saidAt(text) === least));
}

const ASKS = /[?？]$/;
const LATELY = 3;
const endOf = (text: string): string | undefined => clausesOf(text).at(-1);

/**
 * Whether these words can follow what she has said: neither a second question in turn, nor something that begins as her last words, nor
 * "好家伙" once more, whatever stands before it.
 */
export function goesAfter(said: readonly string[], text: string): boolean {
  const last = said.at(-1) ?? "";
  if (text.slice(0, 2) === last.slice(0, 2) || (ASKS.test(last) && ASKS.test(text))) return false;
  return !said.slice(-LATELY).some((other) => endOf(other) === endOf(text));
}

const APOLOGIES = (["falseAlarm", "gotItNow", "wrongAnswer"] as const).flatMap((name) => answerOf(name).says);
/** Whether one of her answers owns up to a mistake of hers. */
export const isApology = (text: string): boolean => APOLOGIES.includes(text);

/** An answer worth hardly more than a sound, which only tells that she listens, does no better. */
const BETTER = 0.2;
/** To who speaks to her a sound is hardly ever an answer: she owns up, or says that she doesn't know. */
const ENOUGH_TO_HER = -2;
const NONE_TO_HER: readonly AnswerName[] = ["oh", "listen", "goOn", "onlyMm"];
/** Worth less by so little, an answer is as good. */
const AS_GOOD = 0.1;

/** The words worth the most that haven't been said this evening; null where a sound does as well. */
export function pickAnswer(listened: Listened, isAsked: boolean, said: readonly string[]): string | null {
  const isToHer = isSaidToHer(listened.moment);
  const isMeant = (name: AnswerName) =>
    !(isToHer && NONE_TO_HER.includes(name)) && !((isToHer || isAsked) && PERMITS.has(name));
  const worthOf = weighAll(listened);
  const enough = isToHer ? ENOUGH_TO_HER : worthOf(A_SOUND) + BETTER;
  const sure = [...findLikely(listened)]
    .filter((name) => bears(listened.moment, name) && isMeant(name))
    .flatMap((name) => answerOf(name).says.map((text) => ({ text, worth: worthOf(name, text) })))
    .filter(({ text, worth }) => worth >= enough && !said.includes(text) && goesAfter(said, text));
  const most = Math.max(...sure.map(({ worth }) => worth));
  return sure.length ? pickOne(sure.filter(({ worth }) => worth >= most - AS_GOOD)).text : null;
}
