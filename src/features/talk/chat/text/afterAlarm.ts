import { isInMainland } from "@/core/emergencyCall";
import { isHelpNeeded } from "@/core/quiet";
import { toSimplified } from "@/core/simplified";
import { CRISIS_NUMBERS } from "@/features/mind/cbti/copy/crisisNumbers";
import { isUneasy } from "@/features/talk/safety/classifySafety";
import { speaksOfOther } from "@/features/talk/safety/denial";
import { hasTrouble } from "@/features/talk/safety/together";
import type { CompanionSafetyAssessment } from "@/features/talk/safety/types";
import { isFirstAfterQuestion, lastAlarmReason, wasAskedLately } from "../routing/dangerEar";

const { hotline, ambulance, police } = CRISIS_NUMBERS;

type Lines = readonly [string, ...string[]];

const tellToCall = (isMainland = isInMainland()): string => (isMainland ? `打 ${ambulance}` : "打当地急救电话");

/** What Velmo says after an alarm; the first line is also a greeting. */
function linesFor(reason: CompanionSafetyAssessment["reason"] | undefined, isMainland: boolean): Lines {
  const callHelp = tellToCall(isMainland);
  const callPolice = isMainland ? `打 ${police}` : "打当地报警电话";
  if (reason === "violence") {
    return [
      `我在。先待在安全、有人的地方，又有危险就${callPolice}。`,
      isMainland
        ? `在呢。不方便出声，就把地址发短信到 12110；能说话就${callPolice}。`
        : `在呢。能说话就${callPolice}。`,
      `听见了。受了伤就${callHelp}，也叫一个信得过的人过来。`,
    ];
  }
  if (reason === "overdose" || reason === "acute_symptom") {
    return [
      `我在。还没好的话，现在就${callHelp}，能叫到人就叫一个来。`,
      `听见了。别自己开车去医院，${callHelp}，把门先打开。`,
      `在呢。电话打过了，就让人陪着等；没打就先${callHelp}。`,
    ];
  }
  return [
    `我在，不走。要是又撑不住，先${callHelp}，再叫一个能过来的人。`,
    `听见了。别一个人待着，给信得过的人打个电话；有危险就${callHelp}。`,
    isMainland
      ? `在呢，不说话也行。想找人说说，可以打 ${hotline}；有危险就${callHelp}。`
      : `在呢，不说话也行。有危险就${callHelp}。`,
  ];
}

/** To somebody who was asked whether he is in danger, and is not: what he had said is answered next. */
const CALMED = "那就好，我问一句才放心。";

/** To whoever says that there is no danger, or that it is somebody else's, who may still need help. */
export function answerToDenial(said: string, isAnswerNext = false): string {
  const answer = speaksOfOther(said) ? `明白，不是你。那边要是还有危险，先${tellToCall()}，别让人落单。` : CALMED;
  return isAnswerNext ? answer : `${answer}你接着说，我听着。`;
}

/** Right after a mere question about danger, these words still want more than small talk. */
const DISTRESSED =
  /怕|难受|难过|伤心|[疼痛晕喘闷慌撑熬哭苦死救活孤]|冷清|一个?人|自个|没人|没意思|没劲|不行|对不起|再见|拜拜|崩溃|医院|急诊/;

/** "It's nothing, don't be nervous", said by somebody who was asked whether he means to die, wants no tips against nerves. */
const answersInDistress = (words: string): boolean =>
  lastAlarmReason() === "self_harm" || DISTRESSED.test(toSimplified(words)) || hasTrouble(words);

/**
 * Whether Velmo, by herself, answers with a word about help. After a mere question everyday talk simply goes on: what comes later
 * than the first words must itself sound a little like danger.
 */
export const staysWith = (words: string): boolean =>
  isHelpNeeded() || (wasAskedLately() && (isFirstAfterQuestion(words) ? answersInDistress(words) : isUneasy(words)));

let said = 0;

/** What Velmo says by herself to somebody who spoke of danger: she names help again, and stays. Never twice the same in a row. */
export function stayWithWords(): string {
  const lines = linesFor(lastAlarmReason(), isInMainland());
  said += 1;
  return lines[said % lines.length] ?? lines[0];
}

export const greetAfterAlarm = (): string => linesFor(lastAlarmReason(), isInMainland())[0];

const TIGHT_CHEST = /(?:胸|心口)[^，,。\s]{0,4}(?<!不|没有?)[闷堵憋]/;

/** A tight chest is no alarm by itself, but whoever has it must know what would be one. */
export const warnOfChest = (words: string): string | null =>
  TIGHT_CHEST.test(toSimplified(words))
    ? `先坐起来歇一会儿。要是胸口还疼、出冷汗、胳膊发麻，或者喘不上气，别等，${tellToCall()}。`
    : null;
