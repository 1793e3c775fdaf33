import { registerAlarmMemory } from "@/core/quiet";
import { MINUTE_MS } from "@/core/time";
import type { CompanionSafetyAssessment } from "@/features/talk/safety/types";
import { currentDanger, loadLastAlarm } from "./alarmCard";
import { type Alarm, CARE_MS, gravestOf, isGrave, isRecent, lastAlarm, type Reason } from "./dangerEarMemory";
import { calmedBy, lastPassed, takenBackBy } from "./pastDangers";
import { speaksOfElse } from "./speaksOfElse";
import { isOfPassed, type Passed, wantsAnswer } from "./stillMeant";
import {
  askedSince,
  goesOnAbout,
  isWarnedOfSomebody,
  mayMatterStill,
  type Worry,
  worriesAbout,
  worryOver,
} from "./worry";

function alarmedUntil(): number {
  if (currentDanger()) return Date.now() + CARE_MS;
  return isRecent(lastAlarm.get()) ? lastAlarm.get().at + CARE_MS : 0;
}
const quietUntil = (): number => Math.max(alarmedUntil(), worryOver().needs === "help" ? Date.now() + MINUTE_MS : 0);
const isHelpNeeded = () => isGrave(gravestOf(lastAlarm.get()));

const mayMatter = () => worryOver().is !== "calm";

registerAlarmMemory({ load: loadLastAlarm, quietUntil, isHelpNeeded, mayMatter });

/** The user spoke of danger within the last two hours, or its card still stands. */
export const wasAlarmedLately = (): boolean => alarmedUntil() > 0;
/** The user was asked whether he is in danger, and has not denied it. */
export const wasAskedLately = (): boolean => wasAlarmedLately() && lastAlarm.get().only === "asked";

/** The danger that he has said is over, where there is no other one since. */
export const passedLately = (): Passed | null => (wasAlarmedLately() || worriesAbout() ? null : lastPassed());

/** How things stand with him: the one place that is asked what may be said and done. */
export interface Standing extends Omit<Worry, "is"> {
  /** "alarm": she speaks of help, whatever he says. "asked": there was an alarm or its question, and the talk goes on. */
  is: Worry["is"] | "alarm" | "asked";
}

/** What these words belong to, and the alarm that he hasn't denied. */
export function howThingsStand(said: string): Standing {
  const heard = worryOver(said);
  // Since he was asked about despair he may have spoken of nothing but the rain.
  const hasMovedOn =
    wasAlarmedLately() &&
    lastAlarm.get().reason === "self_harm" &&
    !goesOnAbout(said) &&
    !mayMatterStill() &&
    speaksOfElse(said);
  const worry: Worry = hasMovedOn ? { ...heard, is: "uneasy", needs: "doctor" } : heard;
  const mayBeMeant = worry.is === "worried" || mayMatterStill() || alarmToAnswer().words.length > 1;
  if (isHelpNeeded() || (wasAskedLately() && mayBeMeant)) return { ...worry, is: "alarm" };
  const isAsked = wasAlarmedLately();
  if (wantsAnswer(worry, isAsked, alarmToAnswer().since)) return { ...worry, is: "asked", needs: "help" };
  const over = takenBackBy(said) || calmedBy(said) ? null : passedLately();
  if (over && isOfPassed(said, over)) return { ...worry, is: "asked", needs: "help" };
  return isAsked ? { ...worry, is: "asked" } : worry;
}

/** The alarm whose way to help must be found again though no card shows it: the last grave one, be it taken back or not. */
function alarmInSight() {
  const { takenBack: denied } = lastAlarm.get();
  const last = gravestOf(lastAlarm.get());
  return isGrave(last) ? last : denied && isRecent(denied) ? denied : null;
}
/** What its card said. Where he only was asked and denied nothing, she speaks of help as well, and it must be there to press. */
export function helpAtHand(): CompanionSafetyAssessment | null {
  if (currentDanger()) return null;
  const { reason, only }: Partial<Alarm> =
    alarmInSight() ?? (wasAlarmedLately() ? lastAlarm.get() : (worriesAbout() ?? {}));
  if (!reason) return null;
  const kind = reason === "self_harm" ? "psych" : "physical";
  return { kind, reason, urgency: "urgent", ...(only === "told" && { isOfOther: true }) };
}

/** The user took an alarm back within the last two hours, and there was no other since. */
export const wasTakenBackLately = (): boolean => !wasAlarmedLately() && alarmInSight() !== null;

/** What the last alarm was about, for the way to help; none where that is too long ago. */
export const lastAlarmReason = (): Reason | undefined =>
  wasAlarmedLately() ? lastAlarm.get().reason : alarmInSight()?.reason;

/**
 * Whether somebody who threatens him may hear what she says aloud: she only warns of him or worries about it yet, he takes it back, or it stands, whatever
 * he speaks of now.
 */
export const mayBeOverheard = (): boolean => {
  const reason = lastAlarmReason();
  const wasThreatened = reason !== undefined && lastAlarm.get().isThreatened === true;
  return wasThreatened || isWarnedOfSomebody() || (reason ?? worriesAbout()?.reason) === "violence";
};

/** The alarm that Velmo answers, where she does so by herself, or what she has spoken of without one; who may want to die isn't forgotten over a later question. */
export function alarmToAnswer() {
  const last = lastAlarm.get();
  if (!wasAlarmedLately()) {
    const over = passedLately();
    if (over) return { ...over, at: last.at, before: undefined };
    const reason = worriesAbout()?.reason ?? lastAlarmReason();
    return { at: last.at, since: askedSince() ?? last.at, reason, before: last.before?.reason, words: [] };
  }
  const { at, since = at, held = [] } = last;
  return { at, since, reason: gravestOf(last).reason, before: last.before?.reason, words: held };
}
