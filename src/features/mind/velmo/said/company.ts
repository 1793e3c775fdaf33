import { plainText } from "@/core/plainText";
import { isCareful } from "@/core/quiet";
import { ASKS_IF_ILL } from "../content/whatIsMeant";
import { answerAfterAll } from "./afterAll";
import { answerOf } from "./answers/menu";
import { AWAKE, NO_GOOD_NIGHT, SAD, SHORT, SOFT } from "./answers/sounds";
import { answerByKind } from "./byKind";
import { listen } from "./listen";
import { remindOfThread } from "./lostThread";
import { AN_EVENING, type Moment, shareOf } from "./moment";
import { goesAfter, pickAnswer, pickFresh } from "./pickAnswer";
import { sayBack } from "./sayBack";
import { type Shares, sumOf } from "./takeSides";

/** An answer worth so much does better than what always suits a thing of that kind. */
const SURELY_WELCOME = 0.4;
/** So likely together, answers to a grief tell that he is sad: words for that are needed sooner than others. */
const MAY_BE_SAD = 0.25;
const HARDLY = 0.15;
const FEW_CHARACTERS = 3;
/** From so likely on he says good night. */
const MAY_LEAVE = 0.1;

/** A sound that tells only that she listens, where no answer is worth more. */
function murmur(shares: Shares, moment: Moment, told: readonly string[], said: readonly string[]): string {
  const last = said.at(-1) ?? "";
  const pick = (texts: readonly string[]) => {
    const fit = texts.filter((text) => goesAfter(last, text));
    return pickFresh(fit.length ? fit : texts, said);
  };
  const all = [...shares.values()].reduce((sum, share) => sum + share, 0);
  const isSad = moment.isLoss || (moment.mayBeGrave && sumOf(shares, SAD.of) / Math.max(all, HARDLY) >= MAY_BE_SAD);
  if (isSad) return pick(SAD.says);
  if (isCareful()) return pick(AWAKE);
  const isShort = plainText(told.at(-1) ?? "").length <= FEW_CHARACTERS;
  return pick(moment.isMourning || isShort ? SHORT : SOFT);
}

/**
 * What she answers by herself to somebody who wants nothing but company, clear or not. `told` is what he has said this evening, the
 * newest last, `said` all her own words of late.
 */
export function keepCompany(told: readonly string[], said: readonly string[]): string {
  const lately = said.slice(-AN_EVENING);
  // No "you're fine" and no "not at all" to "am I depressed?".
  if (ASKS_IF_ILL.test(plainText(told.at(-1) ?? ""))) return pickFresh(answerOf("askDoctor").says, lately);
  const heard = listen(told, lately.at(-1));
  if (!heard) return pickFresh(isCareful() ? AWAKE : SHORT, lately);
  const { shares, moment } = heard;
  if (isCareful() && shareOf(moment.heard, ["bye"]) >= MAY_LEAVE) return pickFresh(NO_GOOD_NIGHT, lately);
  const surely = remindOfThread(heard, told) ?? answerAfterAll(told, lately) ?? answerByKind(moment, lately);
  if (surely) return surely;
  const answer = pickAnswer(heard, told.at(-1) ?? "", lately);
  const back = sayBack(heard, told, lately);
  const best = back && (!answer || back.worth > answer.worth) ? back : answer;
  if (best && best.worth >= SURELY_WELCOME) return best.text;
  return answerByKind(moment, lately, true) ?? best?.text ?? murmur(shares, moment, told, lately);
}
