import { clockText } from "@/core/time";
import { nightModeWindow, planBedTime } from "./planCalendar";
import { addMinutesHm, isWithinClockRange } from "./planClock";

/** The one value through which the rest of the app sees the six-week plan. */
export interface PlanMode {
  level: "off" | "partial" | "on";
  planId: string | null;
  status: string | null;
  track: "full" | "gentle" | "none" | null;
  planDay: number | null;
  planWeek: number | null;
  wakeAnchor: string | null;
  earliestBedTime: string | null;
  baselineBedTime: string | null;
  nightWindow: { start: string; end: string } | null;
  /** The plan's mode was switched off for this user by the server. */
  killSwitch: boolean;
}

/** What is read of the programme's current state. */
export interface PlanState {
  plan: (Partial<Omit<PlanMode, "level" | "nightWindow" | "killSwitch">> & { modeDisabled?: boolean }) | null;
  flags?: { modeKillSwitch?: boolean } | null;
}

export const PLAN_MODE_OFF: PlanMode = {
  level: "off",
  planId: null,
  status: null,
  track: null,
  planDay: null,
  planWeek: null,
  wakeAnchor: null,
  earliestBedTime: null,
  baselineBedTime: null,
  nightWindow: null,
  killSwitch: false,
};

const KILLED: PlanMode = { ...PLAN_MODE_OFF, killSwitch: true };

const LEVELS: Record<string, PlanMode["level"]> = {
  baseline: "on",
  active: "on",
  paused: "on",
  safety_paused: "on",
  maintenance: "partial",
  completed: "partial",
};

/** What a plan withholds; true where it still does so after the six weeks. */
export const PLAN_FEATURE_RULES = {
  energyEarlyBed: true,
  energyDurationQuality: false,
  earlyBedAchievements: true,
  earlyBedChallenge: true,
  bedtimePrediction: true,
  durationAdviceCopy: false,
  sleepScorePrimary: false,
  bedTimeExperiments: true,
  earlyBedAdvice: false,
  napContent: false,
  nightSchoolDefaultSchedule: false,
  earlyBedPersonaCopy: true,
  weeklyDurationNarrative: false,
  defaultSleepSafetyAdvice: false,
  gapRecallTwoDays: false,
  weekendSleepInAdvice: true,
} as const;
export type PlanFeature = keyof typeof PLAN_FEATURE_RULES;

const hasNights = (status: string | null) => status === "baseline" || status === "active";

export function planModeFromState(current: PlanState | null): PlanMode {
  const plan = current?.plan;
  if (!plan) return PLAN_MODE_OFF;
  if (current.flags?.modeKillSwitch || plan.modeDisabled) return KILLED;
  const { planId = null, planDay = null, planWeek = null, status = null, track = null } = plan;
  const { wakeAnchor = null, earliestBedTime = null, baselineBedTime = null } = plan;
  const level = LEVELS[status ?? ""];
  if (!level) return PLAN_MODE_OFF;
  const times = { status, track, wakeAnchor, earliestBedTime, baselineBedTime };
  const nightWindow = hasNights(status) ? nightModeWindow(times) : null;
  return { level, planId, planDay, planWeek, ...times, nightWindow, killSwitch: false };
}

export function planBlocks(feature: PlanFeature, { level }: PlanMode): boolean {
  return level === "on" || (level === "partial" && (PLAN_FEATURE_RULES[feature] ?? false));
}

export const isPlanModeOn = ({ level }: PlanMode): boolean => level === "on";

/** The plan's hours are those of the phone's clock, wherever its user is. */
export const isInNightWindow = ({ nightWindow }: PlanMode, now = Date.now()): boolean =>
  nightWindow !== null && isWithinClockRange(clockText(now), nightWindow.start, nightWindow.end);

/** Whether the user should be in bed. The night's window opens earlier, for what prepares the night. */
export const isPastBedTime = (mode: PlanMode, now = Date.now()): boolean =>
  isInNightWindow(mode, now) && isWithinClockRange(clockText(now), planBedTime(mode).time, mode.wakeAnchor ?? "");

export function planBedtimeReminderAt(mode: PlanMode): string | null {
  return isPlanModeOn(mode) && hasNights(mode.status) ? addMinutesHm(planBedTime(mode).time, -30) : null;
}
