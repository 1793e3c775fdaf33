import { isInMainland } from "@/core/emergencyCall";
import { CRISIS_NUMBERS } from "@/features/mind/cbti/copy/crisisNumbers";
import type { CompanionSafetyAssessment } from "@/features/talk/safety/types";
import { lastAlarmReason } from "../routing/dangerEar";

const { hotline, ambulance, police } = CRISIS_NUMBERS;

type Lines = readonly [string, ...string[]];

/** What Velmo says after an alarm; the first line is also a greeting. */
function linesFor(reason: CompanionSafetyAssessment["reason"] | undefined, isMainland: boolean): Lines {
  const callHelp = isMainland ? `打 ${ambulance}` : "打当地急救电话";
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
      `我在。还没好的话，现在就${callHelp}，也叫醒身边的人。`,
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
export const CALMED = "那就好，我问一句才放心。";
/** The same, where nothing waits for an answer. */
export const ALL_CLEAR = `${CALMED}你接着说，我听着。`;

let said = 0;

/** What Velmo says by herself to somebody who spoke of danger: she names help again, and stays. Never twice the same in a row. */
export function stayWithWords(): string {
  const lines = linesFor(lastAlarmReason(), isInMainland());
  said += 1;
  return lines[said % lines.length] ?? lines[0];
}

export const greetAfterAlarm = (): string => linesFor(lastAlarmReason(), isInMainland())[0];
