import { isCareful } from "@/core/quiet";
import { pickOne } from "@/core/random";
import { ADVICE } from "./answers/advice";
import { type AnswerName, answerOf } from "./answers/menu";
import type { Listened } from "./listen";
import { A_SOUND, findLikely, weighAll } from "./worth";

/** All that she says while something may be at stake: nothing that agrees, reassures, advises or says good night. */
const HARMLESS: ReadonlySet<AnswerName> = new Set([
  ...(["onlyMm", "sighAlong", "lonely", "cryOk", "thatHurt", "illNews", "answerIt"] as const),
  ...(["imHere", "stayWithMe", "notBusy", "whatDoing", "anAI", "noBody", "neverSleep", "neverEat", "myHeart"] as const),
  ...(["thanked", "greeted", "isBack", "sorryToHer", "takeYourTime", "wrongAnswer", "sayAgain"] as const),
]);

/**
 * Leave to do something, a nod or advice: what he tells may bear it, and never who asks whether he should: "不睡了行不行". He might take a
 * mere "mm" for a yes.
 */
const PERMITS: ReadonlySet<AnswerName> = new Set([
  ...(Object.keys(ADVICE) as AnswerName[]),
  ...(["decided", "cheersOn", "goodRetort", "tellMeThen", "alsoSo", "thatsGood"] as const),
  A_SOUND,
]);

/** A yes of hers, which no question about his health may get. */
const SAYS_YES: ReadonlySet<AnswerName> = new Set(["goAhead", "notAtAll"]);

/** "好，不提。" to "another round, may I?" */
const NODS = /^(?:[好行嗯成]|可以)[，。]/;

/** What hasn't been said of late, else what was said longest ago. */
export function pickFresh(texts: readonly string[], said: readonly string[]): string {
  const saidAt = (text: string) => said.findLastIndex((other) => other.includes(text));
  const least = Math.min(...texts.map(saidAt));
  return pickOne(texts.filter((text) => saidAt(text) === least));
}

const ASKS = /[?？]$/;
/** Whether these words can follow what she has said: no second question in turn, nor what begins as her last words. */
export function goesAfter(said: readonly string[], text: string): boolean {
  const last = said.at(-1) ?? "";
  return text.slice(0, 2) !== last.slice(0, 2) && !(ASKS.test(last) && ASKS.test(text));
}

const APOLOGIES = (["falseAlarm", "gotItNow", "wrongAnswer"] as const).flatMap((name) => answerOf(name).says);
/** Whether one of her answers owns up to a mistake of hers. */
export const isApology = (text: string): boolean => APOLOGIES.includes(text);

/** "然后呢？", "接着说。", "往下讲。": the third time it is worth nothing, in whatever words. */
const WORN = 0.2;
export const wornBy = (said: readonly string[], name: AnswerName): number =>
  WORN * said.slice(-2).filter((text) => answerOf(name).says.includes(text)).length;

/** Of those that are worth nearly as much she takes any: else each evening would have the same first laugh. */
const NEARLY = 0.04;

/** The words worth the most of those that can be said now; null where a mere sound does as well. */
export function pickAnswer(
  listened: Listened,
  { isAsked, isOfHealth }: { isAsked: boolean; isOfHealth: boolean },
  said: readonly string[],
  unfit: readonly AnswerName[] = [],
): string | null {
  const worthOf = weighAll(listened);
  const fitting = [...findLikely(listened)]
    .filter(
      (name) =>
        !unfit.includes(name) &&
        (!isCareful() || HARMLESS.has(name)) &&
        !(isAsked && PERMITS.has(name)) &&
        !(isOfHealth && SAYS_YES.has(name)),
    )
    .flatMap((name) => answerOf(name).says.map((text) => ({ text, worth: worthOf(name, text) - wornBy(said, name) })))
    .filter(({ text }) => !said.includes(text) && goesAfter(said, text) && !(isAsked && NODS.test(text)));
  const most = Math.max(...fitting.map(({ worth }) => worth));
  return most > worthOf(A_SOUND) ? pickOne(fitting.filter(({ worth }) => worth >= most - NEARLY)).text : null;
}
