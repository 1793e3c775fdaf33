import { plainText } from "@/core/plainText";
import { keepsQuiet } from "@/core/quiet";
import { asksSomething } from "../content/whatIsMeant";
import { answerAfterAll } from "./afterAll";
import { answerOf } from "./answers/menu";
import { AWAKE, DROLL, HARD, NICE, SAD, SHORT, SOFT, type Sound } from "./answers/sounds";
import { takeUp } from "./answers/takeUp";
import { answerByKind } from "./byKind";
import { lastPart, listen, TO_HER_KINDS } from "./listen";
import { AN_EVENING, isUnhappy, type Moment, shareOf } from "./moment";
import { goesAfter, pickAnswer, pickFresh } from "./pickAnswer";
import { type Shares, sumOf } from "./takeSides";

/** An answer worth so much does better than a part of his own words, which nine of ten like or don't mind. */
const SURELY_WELCOME = 0.4;
/** So much likelier than that he is angry, worn out or sad, joy must be. */
const CLEARER = 0.1;
/** Who may have asked something doesn't want his question back. */
const MAY_ASK = 0.2;
/** "你觉得咧" asks, though no word of it is one that always does. */
const SURELY_ASKS = 0.6;
/** So likely together, answers of a kind tell how it sounded. */
const MOSTLY = 0.35;
/** "Nine days to the exam, how nice": joy must be surer than a sigh, and surest where somebody may be sad. */
const RATHER_GLAD = 0.5;
const SURELY_NICE = 0.6;
/** Words for a grief are needed sooner. */
const MAY_BE_SAD = 0.25;
const STINGS = 0.4;
const FEW_CHARACTERS = 3;
const HARDLY = 0.15;

/** "眼红？有一点。不多。": who goes on after a question has answered it himself. */
const endsOnQuestion = (message: string): boolean => asksSomething(plainText(lastPart(message) ?? message));

/** A sound that tells at least how it was heard, where no answer is likely. */
function murmur(shares: Shares, moment: Moment, told: readonly string[], said: readonly string[]): string {
  const last = said.at(-1) ?? "";
  const { isLoss, isMourning, mayBeGrave } = moment;
  const pick = (texts: readonly string[]) => {
    const fit = texts.filter((text) => goesAfter(last, text));
    return pickFresh(fit.length ? fit : texts, said);
  };
  // "脚趾踢到桌腿，疼死我了" may want advice as well: of all that is talk, most answers are still a sigh.
  const all = [...shares.values()].reduce((sum, share) => sum + share, 0);
  const likelyOf = ({ of }: Sound) => sumOf(shares, of) / Math.max(all, HARDLY);
  const isSad = isLoss || (mayBeGrave && likelyOf(SAD) >= MAY_BE_SAD);
  const mayAsk = shareOf(moment.heard, TO_HER_KINDS) >= MAY_ASK;
  if (keepsQuiet()) return pick(isSad ? SAD.says : AWAKE);
  // On an evening with a loss or a hurt in it, joy must be plain, and nothing is droll.
  const isHeavy = mayBeGrave || moment.mayBeHeavy || isMourning;
  const gladly = Math.max(RATHER_GLAD, isUnhappy(moment) + CLEARER);
  // "I'm listening" is no answer to who asked; nor, to who mourns, that he has stumped her, which sounds like a joke.
  const surelyAsks = shareOf(moment.heard, ["opinion", "knowledge"]) >= SURELY_ASKS;
  if (surelyAsks || (mayAsk && endsOnQuestion(told.at(-1) ?? ""))) {
    const { says, softly = says } = answerOf("stumped");
    return pick(isHeavy ? softly : says);
  }
  if (isSad) return pick(SAD.says);
  if (likelyOf(NICE) >= (isHeavy ? SURELY_NICE : gladly)) return pick(NICE.says);
  if (likelyOf(HARD) >= MOSTLY) return pick(HARD.says);
  // Half a sentence: the rest is still to come.
  if (shareOf(moment.heard, ["goeson"]) >= MOSTLY) return pick(answerOf("goOn").says);
  const isShort = plainText(told.at(-1) ?? "").length <= FEW_CHARACTERS;
  if (!isHeavy && !mayAsk && !isShort && likelyOf(DROLL) >= MOSTLY) return pick(DROLL.says);
  if (isMourning || isShort) return pick(SHORT);
  return pick(SOFT);
}

/** A part of his message. Not to who may ask something, who doesn't want his question back, nor to who mourns or lies awake. */
function sayBack(shares: Shares, moment: Moment, told: readonly string[], said: readonly string[]): string | null {
  const { heard, isLoss, mayBeGrave } = moment;
  const mayAsk = shareOf(heard, TO_HER_KINDS) >= MAY_ASK;
  // "三点零八，又醒了": the hour is the last thing that he wants to hear.
  const liesAwake = shareOf(heard, ["awake"]) >= MAY_ASK;
  // "全校都听见了", "理论记不住": every fourth who tells such a thing hears the sting in it again.
  const isSad = isLoss || isUnhappy(moment) >= STINGS || (mayBeGrave && sumOf(shares, SAD.of) >= MAY_BE_SAD);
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
    answerAfterAll(told, lately) ??
    answerByKind(moment, lately) ??
    pickAnswer(heard, message, lately, SURELY_WELCOME)?.text ??
    sayBack(shares, moment, told, lately) ??
    answerByKind(moment, lately, true) ??
    pickAnswer(heard, message, lately)?.text ??
    murmur(shares, moment, told, lately)
  );
}
