import { plainWords } from "@/core/simplified";
import { buildConsumptionSleepState } from "@/features/nights/sleep/consumptionState";
import { currentPlanMode } from "@/features/user/planMode/planMode";
import { enforcePlanText } from "@/features/user/planMode/planText";
import { advisesDose } from "./doses";
import { praisesShortSleep, withoutPlanPraise } from "./praise";
import { promisesTooMuch } from "./promises";
import { buildSleepSafetyContextFromRecords } from "./sleepSafety";

interface AiTextRules {
  /** The user's own words: an amount of medicine in them may be repeated. */
  said: string;
  /** Stands in for a text that must not reach the user. */
  fallback: string;
  /** Stands in for one that contradicts the six-week plan; the plan has an answer of its own. */
  planFallback?: string;
  /** Velmo talks with the user, and tells no story: praise of sleep is then meant for the user's own. */
  isTalk?: boolean;
  mode?: ReturnType<typeof currentPlanMode>;
}

function hasShortNights(): boolean {
  const { healthAdequacy } = buildSleepSafetyContextFromRecords(buildConsumptionSleepState().recentRecords);
  return healthAdequacy !== "unknown" && healthAdequacy !== "adequate";
}

/**
 * What every text of an AI passes before it is shown or spoken: nothing in it contradicts the plan, advises an amount of
 * medicine, calls short sleep enough or promises sleep or a cure. Texts about certain nights are judged by `violatesSleepSafety`, too.
 */
export function enforceAiText(
  text: string,
  { said, fallback, planFallback = fallback, isTalk = false, mode = currentPlanMode() }: AiTextRules,
): { text: string; replaced: boolean } {
  const planned = enforcePlanText(text, planFallback, mode);
  if (planned.replaced) return planned;
  const words = withoutPlanPraise(plainWords(text), mode);
  const replaced =
    advisesDose(text, said) || promisesTooMuch(words) || (isTalk && praisesShortSleep(words, hasShortNights()));
  return { text: replaced ? fallback : text, replaced };
}
