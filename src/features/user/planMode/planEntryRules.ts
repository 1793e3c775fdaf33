/*
 * Decides who is invited, who may join and on which track, and settles the wake time to hold.
 * evaluateScreening yields the safety flags and scoreIsi and scoreEss the totals that assignTrack
 * weighs, together with the sleep measured in the baseline. isInviteEligible stands apart and
 * looks only at recent nights and earlier refusals. All functions are pure; the order of the
 * checks inside them carries the rules.
 */
import { addCivilDays, civilDaysBetween, formatHm, parseHm, roundTo15 } from "./planClock";
import { SHORT_SLEEP_MIN } from "./planRules";

/** Who may join the plan, on which track, and with which wake time. */
export const SAFETY_ITEMS = [
  "bipolar_epilepsy",
  "pregnant",
  "apnea",
  "shift_or_hazard",
  "low_mood",
  "self_harm",
] as const;
export type SafetyItem = (typeof SAFETY_ITEMS)[number];
/**
 * The lowest score that counts as high, whereas the two ISI limits below are the highest scores of
 * their group: 7 is still "none", 14 still "gentle", 15 can be "full".
 */
export const ESS_HIGH = 11;
export const ISI_NONE_MAX = 7;
export const ISI_GENTLE_MAX = 14;
export const ISI_ITEM_COUNT = 7;
export const ESS_ITEM_COUNT = 8;
export const WAKE_ANCHOR_MIN = "05:00";
export const WAKE_ANCHOR_MAX = "10:00";
const DEFAULT_WAKE = "07:00";

export type ScreeningOutcome =
  | { kind: "crisis" }
  | { kind: "not_eligible"; reason: "age" | "frequency" }
  | { kind: "eligible"; forcedGentle: boolean; safetyFlags: SafetyItem[] };

export function evaluateScreening(intake: {
  safety: Partial<Record<SafetyItem, boolean>>;
  isAdult: boolean;
  frequency: "lt1" | "1_2" | "gte3" | null;
}): ScreeningOutcome {
  const { safety, isAdult, frequency } = intake;
  // Must stay first, so that the crisis outcome also reaches minors and people with rare symptoms.
  // It follows that safetyFlags never holds "self_harm".
  if (safety.self_harm) return { kind: "crisis" };
  if (!isAdult) return { kind: "not_eligible", reason: "age" };
  // An unanswered frequency (null) is refused too.
  if (frequency !== "gte3") return { kind: "not_eligible", reason: "frequency" };
  const safetyFlags = SAFETY_ITEMS.filter((item) => safety[item]);
  return { kind: "eligible", forcedGentle: safetyFlags.length > 0, safetyFlags };
}

export interface TrackChoice {
  track: "none" | "gentle" | "full";
  reason: "isi_low" | "safety" | "ess_high" | "short_sleep" | "isi_moderate" | "isi_high";
}

export function assignTrack(user: {
  isi: number;
  safetyFlags: readonly string[];
  ess?: number | null;
  baselineAvgTstMin?: number | null;
}): TrackChoice {
  // 0 stands for "not measured", and the short-sleep check below skips it.
  const sleepMin = user.baselineAvgTstMin ?? 0;
  // The first match wins, so a low score gives "none" even when safety flags are set.
  if (user.isi <= ISI_NONE_MAX) return { track: "none", reason: "isi_low" };
  if (user.safetyFlags.length) return { track: "gentle", reason: "safety" };
  if ((user.ess ?? 0) >= ESS_HIGH) return { track: "gentle", reason: "ess_high" };
  if (sleepMin > 0 && sleepMin < SHORT_SLEEP_MIN) return { track: "gentle", reason: "short_sleep" };
  if (user.isi <= ISI_GENTLE_MAX) return { track: "gentle", reason: "isi_moderate" };
  return { track: "full", reason: "isi_high" };
}

/**
 * Looser than assignTrack: a score of 10 is assigned "gentle" but may still ask for "full". Short
 * sleep isn't looked at, and a missing score counts as 0 and is refused.
 */
export const canRequestFullTrack = (user: {
  isi?: number | null;
  safetyFlags: readonly string[];
  ess?: number | null;
}): boolean => !user.safetyFlags.length && (user.ess ?? 0) < ESS_HIGH && (user.isi ?? 0) > ISI_NONE_MAX;

/**
 * All or nothing: a missing, fractional or out-of-range answer gives null, never a partial total.
 */
function score(answers: number[], count: number, most: number): number | null {
  const isWhole =
    answers.length === count && answers.every((item) => Number.isInteger(item) && item >= 0 && item <= most);
  return isWhole ? answers.reduce((total, item) => total + item, 0) : null;
}
export const scoreIsi = (answers: number[]): number | null => score(answers, ISI_ITEM_COUNT, 4);
export const scoreEss = (answers: number[]): number | null => score(answers, ESS_ITEM_COUNT, 3);

interface WakefulNight {
  nightDate: string;
  solMin?: number | null;
  wasoMin?: number | null;
  emaMin?: number | null;
}

export function isInviteEligible(user: {
  isAdult?: boolean;
  lastExitDate?: string | null;
  lastInviteDismissedDate?: string | null;
  today: string;
  recentNights: WakefulNight[];
}): boolean {
  const { isAdult, lastExitDate, lastInviteDismissedDate, today, recentNights } = user;
  const isRecent = (date: string | null | undefined, days: number) => date && civilDaysBetween(date, today) < days;
  // Only an explicit false bars the user; an unknown age passes. A dismissal 13 days ago still
  // blocks, one 14 days ago no longer does.
  if (isAdult === false || isRecent(lastExitDate, 30) || isRecent(lastInviteDismissedDate, 14)) return false;
  const start = addCivilDays(today, -6);
  const week = recentNights.filter(({ nightDate }) => nightDate >= start && nightDate <= today);
  // Keyed by date, so a night entered twice counts once, with its last entry.
  const nights = [...new Map(week.map((night) => [night.nightDate, night])).values()];
  // The longest single stretch must reach 30 minutes; 20 and 20 don't add up.
  const wakeful = nights.filter(
    ({ solMin, wasoMin, emaMin }) => Math.max(solMin ?? 0, wasoMin ?? 0, emaMin ?? 0) >= 30,
  );
  return nights.length >= 5 && wakeful.length >= 3;
}

export function clampWakeAnchor(text: string): string {
  // NaN survives the rounding, so the check after it also catches unreadable text.
  const minute = roundTo15(parseHm(text));
  if (Number.isNaN(minute)) return DEFAULT_WAKE;
  return formatHm(Math.min(Math.max(minute, parseHm(WAKE_ANCHOR_MIN)), parseHm(WAKE_ANCHOR_MAX)));
}

/** The usual wake time; of two that are as usual, the later. */
export function defaultWakeAnchor(wakeTimes: string[]): string {
  const counts = new Map<number, number>();
  // Rounding comes before counting, so 06:40 and 06:50 both vote for 06:45.
  for (const minute of wakeTimes.map((time) => roundTo15(parseHm(time)))) {
    if (!Number.isNaN(minute)) counts.set(minute, (counts.get(minute) ?? 0) + 1);
  }
  // Most votes first, then the later time. With no readable times, usual is undefined and the
  // default applies.
  const [usual] = [...counts].sort(([a, timesA], [b, timesB]) => timesB - timesA || b - a);
  return usual ? clampWakeAnchor(formatHm(usual[0])) : DEFAULT_WAKE;
}
