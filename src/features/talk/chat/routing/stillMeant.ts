import { plainText } from "@/core/plainText";
import { whichDanger } from "@/features/talk/safety/atStake";
import { readForLearning } from "@/features/talk/safety/classifySafety";
import { readCorrection, withoutRefuted } from "@/features/talk/safety/denialOfKind";
import { quietSignsIn } from "@/features/talk/safety/signs/quietSigns";
import type { CompanionSafetyAssessment } from "@/features/talk/safety/types";
import { findAskedIn } from "../text/dangers/findAsked";
import { dangerSince } from "../text/findDanger";
import { toldWith, type Worry, worriesAbout } from "./worry";

/** "The car has stopped, shall I get out?": whoever asks what he may do now isn't out of it yet. */
const ASKS_ON = new RegExp(
  [
    "(?:能|可以|要|得|该|用|敢)[^，,。！!\\s]{0,12}(?:[吗嘛么不]|不能)[？?\\s]*$",
    "([下去开进走回睡吃喝叫打挪抱])不\\1",
    "是不是(?!你)|会不会|签不签|严重[吗嘛么不]|能不能|可不可以|要不要|该不该|用不用|(?:咋|怎么)[办整]|[干做][啥嘛]|做什么|(?:给|找|打给|问)谁|[去往打]哪",
  ].join("|"),
);
export const asksWhatNext = (said: string): boolean => ASKS_ON.test(plainText(said));

/** "No, I said that it tingles." */
const SAYS_AGAIN = /我(?:是|就)?[说說讲講问問](?!着玩|笑|错|錯|的是)/;

/** "What fire? I said the leak", "nothing burns, I'm only charging it": he denies which danger it is, and not that there is one. */
export function deniesOnlyWhich(said: string): boolean {
  const { is, isNot } = readCorrection(said);
  const lines = [...new Set(toldWith(said))];
  return (
    is.length > 0 ||
    quietSignsIn(SAYS_AGAIN.test(said) ? lines : [withoutRefuted(said)]) > 0 ||
    (isNot.length > 0 && findAskedIn(lines, false).length > 0)
  );
}

/**
 * Whether he asks of a danger what she can answer, though nothing sounds sure yet, or not any more. `isAsked`: a card has asked about it, or
 * she has; `since`: when.
 */
export function wantsAnswer({ is, needs, lines }: Worry, isAsked: boolean, since: number): boolean {
  const isTold = isAsked || worriesAbout() !== null;
  if (!isTold && (is === "calm" || needs !== "help")) return false;
  return findAskedIn(lines, isTold, isTold ? dangerSince(since) : undefined).length > 0;
}

/**
 * "That was my money for the doctor", said of a son who has pushed her: who says little sounds as if he might want to die. It is still the
 * danger that she has spoken of, unless these words alone tell of despair.
 */
export function namedAsBefore(
  danger: CompanionSafetyAssessment,
  said: string,
  before: CompanionSafetyAssessment | null,
): CompanionSafetyAssessment {
  const isOther = before !== null && before.reason !== danger.reason && danger.reason === "self_harm";
  const isVague =
    danger.urgency === "possible" && !readForLearning(said).danger && whichDanger([said]).name === undefined;
  return isOther && isVague ? { ...before, urgency: "possible" } : danger;
}
