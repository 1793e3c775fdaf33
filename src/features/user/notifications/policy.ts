import { clockText, localClock, localMoment, rollCivilDays } from "@/core/time";
import { addMinutesHm, formatHm, isWithinClockRange, parseHm } from "@/features/user/planMode/planClock";
import type { PlanMode } from "@/features/user/planMode/planPolicy";
import type { DecisionContext, NotificationDecision, NotificationKind, PolicyTrigger } from "./types";

/** Notices a day while somebody follows the six-week plan, and how many of them are the plan's own. */
export const DAILY_TOTAL_CAP = 5;
export const DAILY_PLAN_CAP = 3;
export const REPEATING_CAP = DAILY_TOTAL_CAP - DAILY_PLAN_CAP;
const DEFAULT_WAKE_ANCHOR = "07:00";

/** Repeating notices that may stay beside the plan's, the most important first. */
export const EXISTING_REPEATING_PRIORITY: readonly NotificationKind[] = [
  "nightSchoolProphecy",
  "nightSchoolOpen",
  "squadWeekly",
  "nightSchoolNudge",
];
/** The plan's reminders say these things themselves. */
export const PLAN_REPLACED_KINDS: readonly NotificationKind[] = [
  "morningStory",
  "eveningRitual",
  "morningCheckIn",
  "reportChapter",
  "eveningReportNudge",
  "portraitUnlock",
  "gapRecall",
  "trendInflection",
];
/** No plan holds back a warning. */
export const PLAN_EXEMPT_KINDS: readonly NotificationKind[] = ["radarLocalAlerts"];

/** NaN for what is no time of day. */
export const momentAt = (date: string, hm: string): number => localMoment(date, parseHm(hm));

export const inNightWindow = ({ nightWindow }: Pick<PlanMode, "nightWindow">, hm: string): boolean =>
  nightWindow !== null && isWithinClockRange(hm, nightWindow.start, nightWindow.end);

export function nextWakeAnchorAt({ wakeAnchor }: Pick<PlanMode, "wakeAnchor">, at: number): number {
  const anchor = wakeAnchor || DEFAULT_WAKE_ANCHOR;
  const today = localClock(at).date;
  const next = momentAt(today, anchor);
  return next > at ? next : momentAt(rollCivilDays(today, 1), anchor);
}

/** The rank of a repeating notice: the smaller, the more important. */
export function repeatingRank(kind: NotificationKind): number {
  const rank = EXISTING_REPEATING_PRIORITY.indexOf(kind);
  return rank < 0 ? EXISTING_REPEATING_PRIORITY.length : rank;
}

const dailyAt = (hm: string): PolicyTrigger => {
  const minutes = parseHm(hm);
  return { type: "daily", hour: Math.floor(minutes / 60), minute: minutes % 60 };
};

/** How many minutes before the earliest bedtime a notice comes. */
const BEFORE_BED: Partial<Record<NotificationKind, number>> = { nightSchoolOpen: 120, nightSchoolNudge: 90 };

/** The night school keeps to the hours of the plan. */
function retime(kind: NotificationKind, trigger: PolicyTrigger, mode: PlanMode): PolicyTrigger {
  if (trigger.type !== "daily") return trigger;
  const { track, status, earliestBedTime, wakeAnchor } = mode;
  const before = BEFORE_BED[kind];
  if (before && track === "full" && status === "active" && earliestBedTime) {
    return dailyAt(addMinutesHm(earliestBedTime, -before));
  }
  if (kind !== "nightSchoolProphecy" || !wakeAnchor) return trigger;
  const afterWaking = addMinutesHm(wakeAnchor, 60);
  return parseHm(afterWaking) > trigger.hour * 60 + trigger.minute ? dailyAt(afterWaking) : trigger;
}

function decideRepeating(
  trigger: Extract<PolicyTrigger, { hour: number }>,
  mode: PlanMode,
  { higherRepeatingCount }: DecisionContext,
): NotificationDecision {
  const hm = formatHm(trigger.hour * 60 + trigger.minute);
  if (inNightWindow(mode, hm)) return { action: "skip", reason: "night_window" };
  if (higherRepeatingCount >= REPEATING_CAP) return { action: "skip", reason: "daily_cap" };
  return { action: "schedule", trigger };
}

/** What becomes of a notice that is not the plan's own. */
export function decideExistingNotification(
  kind: NotificationKind,
  asked: PolicyTrigger,
  mode: PlanMode,
  context: DecisionContext,
): NotificationDecision {
  if (mode.level !== "on" || PLAN_EXEMPT_KINDS.includes(kind)) return { action: "schedule", trigger: asked };
  if (PLAN_REPLACED_KINDS.includes(kind)) return { action: "skip", reason: "plan_replaced" };
  const trigger = retime(kind, asked, mode);
  if (trigger.type === "daily" || trigger.type === "weekly") return decideRepeating(trigger, mode, context);

  const { now, planCountToday, higherRepeatingCount, immediateSentToday } = context;
  const today = planCountToday + Math.min(higherRepeatingCount, REPEATING_CAP) + immediateSentToday;
  if (today >= DAILY_TOTAL_CAP) return { action: "skip", reason: "daily_cap" };
  const at = trigger.type === "date" ? trigger.at : now;
  if (!inNightWindow(mode, clockText(at))) return { action: "schedule", trigger };
  return { action: "schedule", trigger: { type: "date", at: nextWakeAnchorAt(mode, at) } };
}
