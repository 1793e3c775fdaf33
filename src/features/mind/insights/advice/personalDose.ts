/*
 * Works out how many minutes earlier this user could go to bed, and how long before bed the
 * screens should stop. buildPersonalizedDose takes the latest usable night as its anchor and
 * compares it with nights of the same source and timezone, then turns about half of the missing
 * sleep into a dose within fixed bounds. usualMinute finds the usual clock times that the label is
 * worded from.
 */
import {
  getAnalysisSourceKey,
  isUsableAnalysisNight,
  latestNightDate,
  median,
  selectNightWindow,
  sleepClockDifference,
} from "@/features/nights/sleep/nightAnalysis";
import type { SleepNight } from "@/features/nights/sleep/types";
import { DEFAULT_SCREEN_CUTOFF, LEAST_NIGHTS } from "./entries";
import { bedtimeMinute, clockText, durationText, valuesOf, wakeMinute } from "./figures";
import type { DurationAttribution, PersonalizedDose } from "./types";

const WANTED_DURATION = 420;
const WIDEST_SPAN = 180;
/**
 * Minutes; both the smallest shift proposed and the size from which a gap counts.
 */
const LEAST_DOSE = 15;
const GENTLE = { pace: "gentle", most: 45 } as const;
const STANDARD = { pace: "standard", most: 60 } as const;

/** The middle of clock times that lie close together; null where there is no usual time. */
function usualMinute(nights: readonly SleepNight[], minuteOf: typeof bedtimeMinute): number | null {
  const minutes = nights.map(minuteOf).filter((minute) => minute !== null);
  // Distances are taken from the last known time, so nights around midnight stay together. With
  // 00:10 as reference, 23:40 and 23:50 lie at -30 and -20; the median -20 gives 10 - 20 = -10,
  // which is 23:50.
  const reference = minutes.at(-1);
  if (reference === undefined || minutes.length < LEAST_NIGHTS) return null;
  const distances = minutes.map((minute) => sleepClockDifference(minute, reference));
  // Measured between the two extremes, so one stray night can be enough to leave no usual time.
  const span = Math.max(...distances) - Math.min(...distances);
  return span > WIDEST_SPAN ? null : reference + median(distances);
}

function bedtimeLabel(bedtime: number | null, suggested: number | null, wake: number | null, earlierBy: number) {
  if (bedtime === null || suggested === null) return `较个人常态提前约 ${earlierBy} 分钟`;
  const label = `同源记录的入睡时点中位数约 ${clockText(bedtime)}，可试 ${clockText(suggested)}`;
  return wake === null ? label : `${label}。通常结束记录约 ${clockText(wake)}`;
}

/** How much earlier to bed would close a part of the gap; null when nothing is missing or too little is known. */
export function buildPersonalizedDose(
  nights: readonly SleepNight[],
  attribution: DurationAttribution | null,
): PersonalizedDose | null {
  const usable = nights.filter(isUsableAnalysisNight);
  const latest = latestNightDate(usable);
  const anchor = usable.findLast(({ nightDate }) => nightDate === latest);
  const key = anchor && getAnalysisSourceKey(anchor);
  if (!key) return null;
  const alike = selectNightWindow(usable, anchor.nightDate, 7).filter(
    (night) => getAnalysisSourceKey(night) === key && night.timezone === anchor.timezone,
  );
  const durations = valuesOf(alike, "duration");
  if (durations.length < LEAST_NIGHTS) return null;
  const usualDuration = Math.round(median(durations));
  // A gap against the user's own recent nights goes before the general goal of 420 minutes, even
  // when his usual sleep reaches that goal.
  const shortfall = attribution && attribution.totalDeltaMin < -LEAST_DOSE ? -attribution.totalDeltaMin : null;
  const deficit = shortfall ?? Math.max(0, WANTED_DURATION - usualDuration);
  // Without a recent gap, a usual 406 minutes lacks 14 and ends here, while 405 lacks 15 and goes
  // on.
  if (deficit < LEAST_DOSE && usualDuration >= 390) return null;
  const { pace, most } = deficit > 60 ? GENTLE : STANDARD;
  // Half of the gap within the bounds: 100 missing minutes give 50, cut to 45 at the gentle pace;
  // 20 give 10, raised to 15.
  const earlierBy = Math.min(most, Math.max(LEAST_DOSE, Math.round(deficit * 0.5)));
  const [bedtime, wake] = [usualMinute(alike, bedtimeMinute), usualMinute(alike, wakeMinute)];
  const suggested = bedtime === null ? null : bedtime - earlierBy;
  const target = usualDuration + earlierBy;
  return {
    targetDurationMin: target,
    targetDurationLabel: `${durationText(target)}–${durationText(target + 15)}`,
    usualBedtimeMinutes: bedtime,
    usualWakeMinutes: wake,
    adjustBedtimeMin: earlierBy,
    suggestedBedtimeMinutes: suggested,
    suggestedBedtimeLabel: bedtimeLabel(bedtime, suggested, wake, earlierBy),
    pace,
    verificationTarget: `较个人基线（${durationText(usualDuration)}）回升约 ${earlierBy} 分钟`,
  };
}

/** How long before bed the screens stop. */
export function screenCutoffMinutes(attribution: DurationAttribution | null): number {
  const latency = attribution?.latencyContributionMin ?? 0;
  // From 45 extra minutes the cutoff is 45, from 30 to 44 it is 35, and below that, or without an
  // attribution, the default.
  if (latency >= 45) return 45;
  return latency >= 30 ? 35 : DEFAULT_SCREEN_CUTOFF;
}
