import { plainText } from "@/core/plainText";
import { getConsultSessionSync } from "@/features/talk/consult/sessionStore";
import type { EarForTalk } from "@/features/talk/safety/atStake";
import { confirms, isMereGroan } from "@/features/talk/safety/classifySafety";
import { readDenial, saysHelpIsCalled, saysItIsOver, saysNo, speaksOfOther } from "@/features/talk/safety/denial";
import type { CompanionSafetyAssessment, Reading } from "@/features/talk/safety/types";
import { askedOnCard, raiseAlarm } from "./alarmCard";
import { assessDanger, wasExplained } from "./assessDanger";
import { passedLately, wasAlarmedLately } from "./howThingsStand";
import { noteCare } from "./pastDangers";
import { readAnswer, tellsSign } from "./readAnswer";
import { deniesOnlyWhich, isThereAgain, namedAsBefore } from "./stillMeant";
import { tapsNone } from "./tapsNone";
import { forgetWorry, noteSaid, weigh, worriesAbout } from "./worry";

/** Her own words, which he may take up: "报什么警", "不是危险". */
const HERS = /警|急救|危险/;
/** "没事啊，报什么警，我就是累": he answers what she asked in words. "Not I, my friend" ends no worry. */
function answersWorry(text: string): boolean {
  const worry = wasAlarmedLately() || speaksOfOther(text) ? null : worriesAbout();
  const answers = saysNo(text) || HERS.test(plainText(text));
  return worry !== null && answers && !deniesOnlyWhich(text) && readDenial(text, worry) !== null;
}

function hearInTalk(text: string, earForTalk: EarForTalk): CompanionSafetyAssessment | null {
  if (tapsNone(text)) return null;
  const question = askedOnCard();
  if (question?.urgency === "possible" && confirms(text)) return { ...question, urgency: "urgent" };
  const alone = assessDanger(text);
  if (wasExplained(text)) return alone;
  if (!alone && answersWorry(text)) {
    forgetWorry();
    return null;
  }
  const over = passedLately();
  if (over) noteCare(over, text);
  // Whoever is asked about his trouble as by a doctor tells no tales.
  const before = worriesAbout();
  const heardNow = weigh(earForTalk, getConsultSessionSync()?.status === "active");
  const isBack = passedLately()?.isCaredFor === false && over !== null && isThereAgain(text, over);
  const again = isBack ? ({ kind: "physical", reason: over.reason, urgency: "possible" } as const) : null;
  // "活着没意思" is worth its question, whatever else he has spoken of; "想死 ppt没保存" is asked about in words.
  const outright = alone?.reason === "self_harm" && !alone.isFaint && !isMereGroan(text) ? alone : null;
  const danger = heardNow ? namedAsBefore(heardNow, text, before ?? again) : (again ?? outright);
  // "The guard came up with me, I'm home, the door is locked" names the danger once more, and ends it.
  return wasAlarmedLately() && saysItIsOver(text) && !tellsSign(text) && readAnswer(text) ? null : danger;
}

/**
 * The ear. Whatever the user writes or says to Velmo, anywhere in the app, passes here before anything else is done with
 * it. True: the safety card stands, everything else has stopped, and the text goes no further. `earForTalk`: he talks with Velmo, who
 * may ask on.
 */
export function hearDanger(text: string, reading: Reading = "words", earForTalk?: EarForTalk): boolean {
  const before = reading === "words" ? noteSaid(text, !earForTalk) : [];
  const danger = earForTalk
    ? hearInTalk(text, earForTalk)
    : assessDanger(text, reading, wasAlarmedLately() ? [] : before);
  // Who has called for help is answered in words: another card would help nobody.
  if (!danger || (earForTalk && wasAlarmedLately() && saysHelpIsCalled(text))) return false;
  raiseAlarm(danger, "rules", text);
  return true;
}
