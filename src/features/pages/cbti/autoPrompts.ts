import { HOUR_MS, localClock } from "@/core/time";
import { hasNightFacts, isPlanPaused } from "@/features/mind/cbti/copy/builders";
import type { CbtiState } from "@/features/mind/cbti/types";
import { isInNightWindow, isPastBedTime, isPlanModeOn, type PlanMode } from "@/features/user/planMode/planPolicy";

/** Before this hour nobody is asked how the night was. */
const MORNING = 5;

export interface PromptMoment {
  state: Pick<CbtiState, "current" | "diary" | "nightFacts" | "ui">;
  mode: PlanMode;
  now: number;
  /** The night that the user means by "last night". */
  lastNight: string;
  /** The user has put the night screen away: it doesn't come back by itself. */
  hasLeftNight?: boolean;
}

function asksForDiary({ state, now, lastNight }: PromptMoment): boolean {
  const { current, diary, nightFacts, ui } = state;
  const plan = current?.plan;
  const { date, hour } = localClock(now);
  if (!plan || hour < MORNING || ui.diaryPromptedOn === date) return false;
  // Who pauses was promised to be left alone.
  if (isPlanPaused(plan) || lastNight < plan.startDate) return false;
  if (diary.some(({ nightDate }) => nightDate === lastNight)) return false;
  const fact = nightFacts.find(({ nightDate }) => nightDate === lastNight);
  const isDeviceNight = hasNightFacts(plan) && fact?.mode !== "diary";
  return !isDeviceNight;
}

/**
 * What opens by itself when the user comes to the app, if anything: at night the night screen, by day the diary. Who leaves
 * the night screen in its last hour is up, too.
 */
export function duePrompt(moment: PromptMoment): "night" | "diary" | null {
  const { state, mode, now, hasLeftNight } = moment;
  if (!state.current?.plan || !isPlanModeOn(mode)) return null;
  const isDay = !isInNightWindow(mode, hasLeftNight ? now + HOUR_MS : now);
  if (isDay) return asksForDiary(moment) ? "diary" : null;
  return isPastBedTime(mode, now) && !hasLeftNight ? "night" : null;
}
