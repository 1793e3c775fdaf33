import { hasNightFacts, planOn } from "@/features/mind/cbti/copy/builders";
import { diaryToCore } from "@/features/mind/cbti/store/planStore";
import type { CbtiPlan, CbtiState } from "@/features/mind/cbti/types";
import { isValidNight, rollingWindow } from "@/features/user/planMode/diaryRules";
import { addCivilDays } from "@/features/user/planMode/planClock";
import { BASELINE_MAX_DAYS, MIN_VALID_NIGHTS } from "@/features/user/planMode/planRules";

/** Which nights the plan waits for, where it would otherwise stand still without a word. */
export function missingNights(
  plan: CbtiPlan,
  { diary, nightFacts }: Pick<CbtiState, "diary" | "nightFacts">,
  today: string,
): string | null {
  const { status, track, earliestBedTime, planDay } = planOn(plan, today);
  // A long pause takes the window away.
  if (status === "active" && track === "full" && !earliestBedTime) {
    return "停得有点久，先重新记 3 晚，Velmo再给新的窗口。";
  }
  if (status !== "baseline" || planDay < BASELINE_MAX_DAYS) return null;
  const counted = hasNightFacts(plan)
    ? nightFacts.filter(({ state }) => state === "included")
    : diary.filter((entry) => isValidNight(diaryToCore(entry)));
  const { length } = rollingWindow<{ nightDate: string }>(counted, today, BASELINE_MAX_DAYS);
  if (length >= MIN_VALID_NIGHTS) return null;
  const so = length ? `这两周算数的夜晚有 ${length} 晚` : "这两周还没有算数的夜晚";
  return `${so}，满 ${MIN_VALID_NIGHTS} 晚才能往下走。接着记就好，想从头记一周也行。`;
}

/** Nights that the server refused, as long as the diary takes them: older ones could only be read. */
export const refusedNights = ({ outbox }: Pick<CbtiState, "outbox">, lastNight: string): number =>
  outbox.filter(
    (item) => item.type === "diary" && item.permanentFailure && item.nightDate >= addCivilDays(lastNight, -2),
  ).length;
