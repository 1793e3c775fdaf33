import { isInMainland } from "@/core/emergencyCall";
import { isHelpNeeded } from "@/core/quiet";
import { toSimplified } from "@/core/simplified";
import { CRISIS_NUMBERS } from "@/features/mind/cbti/copy/crisisNumbers";
import { isUneasy } from "@/features/talk/safety/classifySafety";
import { isSeenTo, makesNothingOfIt, speaksOfOther } from "@/features/talk/safety/denial";
import { hasTrouble } from "@/features/talk/safety/together";
import type { CompanionSafetyAssessment } from "@/features/talk/safety/types";
import { isFirstAfterQuestion, lastAlarmReason, takenBackBy, wasAskedLately } from "../routing/dangerEar";

const { hotline, ambulance, police } = CRISIS_NUMBERS;

type Lines = readonly [string, ...string[]];

const tellToCall = (isMainland = isInMainland()): string => (isMainland ? `打 ${ambulance}` : "打当地急救电话");
const tellToCallPolice = (isMainland = isInMainland()): string => (isMainland ? `打 ${police}` : "打当地报警电话");

/** What Velmo says after an alarm, each time with the way to help; the first line is also a greeting. */
function linesFor(reason: CompanionSafetyAssessment["reason"] | undefined, isMainland: boolean): Lines {
  const callHelp = tellToCall(isMainland);
  const callPolice = tellToCallPolice(isMainland);
  if (reason === "violence") {
    return [
      `我在。先待在安全、有人的地方，又有危险就${callPolice}。`,
      isMainland ? `不方便出声，就把地址发短信到 12110；能说话就${callPolice}。` : `在呢。能说话就${callPolice}。`,
      `受了伤就${callHelp}，也叫一个信得过的人过来。`,
      `手机调成静音，亮度也调低。又有危险就${callPolice}。`,
      `离门近一点，别待在厨房和卫生间。又有危险就${callPolice}。`,
      `证件和钥匙放在手边，随时能走。又有危险就${callPolice}。`,
      `谁能马上过来，先跟他说一声。又有危险就${callPolice}。`,
    ];
  }
  if (reason === "overdose") {
    return [
      `我在。还没叫人的话，现在就${callHelp}，能叫到人就叫一个来。`,
      `药盒药瓶留在手边，医生要看。还没打电话，就先${callHelp}。`,
      `现在不难受也得去查，有的药要过一阵才发作。${callHelp}，别等。`,
      `把门先打开，坐在离门近的地方。还没打电话，就先${callHelp}。`,
      `别再吃别的，也别自己催吐。${callHelp}，照他们说的做。`,
      `别睡，也别一个人待着。还没打电话，就先${callHelp}。`,
      `电话打过了，就让人陪着等；没打就先${callHelp}。`,
    ];
  }
  if (reason === "acute_symptom") {
    return [
      `我在。还没好的话，现在就${callHelp}，能叫到人就叫一个来。`,
      `别自己开车去医院，${callHelp}，把门先打开。`,
      `电话打过了，就让人陪着等；没打就先${callHelp}。`,
      `好一点了也让医生看看。又厉害起来，别等，${callHelp}。`,
      `别一个人待着，坐在离门近的地方。还没好就${callHelp}。`,
      `几点开始的，记一下，医生会问。还没好就${callHelp}。`,
      `平时吃的药放在手边，医生要看。还没好就${callHelp}。`,
    ];
  }
  return [
    `我在，不走。要是又撑不住，先${callHelp}，再叫一个能过来的人。`,
    `别一个人待着，给信得过的人打个电话；有危险就${callHelp}。`,
    isMainland
      ? `不说话也行。想找人说说，可以打 ${hotline}；有危险就${callHelp}。`
      : `不说话也行。有危险就${callHelp}。`,
    `药和刀先放到够不着的地方，最好交给别人。撑不住就${callHelp}。`,
    `你还在跟我说话，我放心一点。难受又上来，就${callHelp}，别自己扛。`,
    `以后的事今晚不想，先过这一会儿。撑不住就${callHelp}。`,
    `灯开着，门别反锁。能叫来一个人就叫一个；有危险就${callHelp}。`,
  ];
}

const LONGEST_QUOTE = 14;
/** "What time is it?" "I heard you say what time is it." */
const NO_QUOTE = /[?？吗呢么]$|什么|怎么|几|多少|哪|谁|[\n「」]/u;

/** How Velmo takes in what he said, one way after the other: said back as they are, his words are never misread. */
function waysToTakeIn(words: string): readonly string[] {
  if (makesNothingOfIt(words)) return ["我听见了，可我还是不放心。", "好，听见了。话我还是放在这儿。"];
  const quoted = words.trim().replace(/[。.，,！!~～\s]+$/u, "");
  const isQuotable = quoted.length > 2 && quoted.length <= LONGEST_QUOTE && !NO_QUOTE.test(quoted);
  return isQuotable ? [`「${quoted}」，我听见了。`, "", `你说「${quoted}」，我听着呢。`, "嗯。"] : ["听见了。", ""];
}

/** To somebody who was asked whether he is in danger, and is not: what he had said is answered next. */
const CALMED = "那就好，我问一句才放心。";

export const GO_ON = "你接着说，我听着。";

/** What comes before the answer to whoever takes an alarm back; nothing for all others, nor where an earlier one still holds. */
export function ownUp(said: string): string {
  const takenBack = takenBackBy(said);
  if (!takenBack || isHelpNeeded()) return "";
  if (!takenBack.hasPassed) return "是我听岔了。";
  const isOfBody = lastAlarmReason() !== "violence";
  const advice = isOfBody && !isSeenTo(said) ? "不难受了，也尽快让医生看看。" : "";
  return `那就好。${advice}要是又不对劲，别等，先${isOfBody ? tellToCall() : tellToCallPolice()}。`;
}

/** To whoever says that there is no danger, or that it is somebody else's, who may still need help. */
export function answerToDenial(said: string, isAnswerNext = false): string {
  if (takenBackBy(said)) return isHelpNeeded() ? stayWithWords(said) : ownUp(said) + GO_ON;
  const answer = speaksOfOther(said) ? `明白，不是你。那边要是还有危险，先${tellToCall()}，别让人落单。` : CALMED;
  return isAnswerNext ? answer : answer + GO_ON;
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

/** What Velmo says by herself to somebody who spoke of danger: she takes in his words, names help again, and stays. */
export function stayWithWords(words = ""): string {
  const lines = linesFor(lastAlarmReason(), isInMainland());
  const ways = waysToTakeIn(words);
  said += 1;
  return (ways[said % ways.length] ?? "") + (lines[said % lines.length] ?? lines[0]);
}

export const greetAfterAlarm = (): string => linesFor(lastAlarmReason(), isInMainland())[0];

const TIGHT_CHEST = /(?:胸|心口)[^，,。\s]{0,4}(?<!不|没有?)[闷堵憋]/;

/** A tight chest is no alarm by itself, but whoever has it must know what would be one. */
export const warnOfChest = (words: string): string | null =>
  TIGHT_CHEST.test(toSimplified(words))
    ? `先坐起来歇一会儿。要是胸口还疼、出冷汗、胳膊发麻，或者喘不上气，别等，${tellToCall()}。`
    : null;
