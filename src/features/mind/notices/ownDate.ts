import { MINUTE_MS, rollCivilDays } from "@/core/time";
import { loadSleepExperiment } from "@/features/mind/insights/experiments/experimentStore";
import { buildRollingWeekTimeline } from "@/features/mind/insights/rollingWeek";
import { buildUserContextSnapshotSync } from "@/features/mind/insights/userContext/userContextService";
import { loadUserFactLedger } from "@/features/mind/memory/facts/userFactLedger";
import { captureMemoryScope } from "@/features/mind/memory/memoryScope";
import { buildConsumptionSleepState } from "@/features/nights/sleep/consumptionState";
import { getAnalysisNightState, isUsableAnalysisNight, watchedMinutes } from "@/features/nights/sleep/nightAnalysis";
import { getLastSleepNight, getSleepNight, getSleepNightsSync } from "@/features/nights/sleep/nightStore";
import { sleepNightToRecord } from "@/features/nights/sleep/sleepRecords";
import { isDaySleep } from "@/features/nights/sleep/sleepSpan";
import type { SleepNight } from "@/features/nights/sleep/types";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import { loadSleepPersona } from "@/features/user/profile/personaStore";
import { loadUserProfile } from "@/features/user/profile/profileStore";
import type { Told } from "./wording";

const RECENT_NIGHTS = 14;
/** Who woke so lately may fall asleep again. */
const AWAKE_MS = 30 * MINUTE_MS;

/** The week's nights that were measured, as of this morning. */
export const countChapters = (nightDate: string): number =>
  buildRollingWeekTimeline(
    getSleepNightsSync()
      .filter((night) => watchedMinutes(night) > 0 && isUsableAnalysisNight(night))
      .map(sleepNightToRecord),
    nightDate,
  ).filter(({ hasData }) => hasData).length;

const isOver = (night: SleepNight, now: number) =>
  getAnalysisNightState(night) === "complete" && now - (night.sleepEndTimeMs ?? now) >= AWAKE_MS;

/** The night that ended on this date, once it is known and surely over. */
export function measuredNight(nightDate: string, now = Date.now()): SleepNight | null {
  const night = getSleepNight(nightDate);
  return night && isOver(night, now) ? night : null;
}

/** Who last slept by day, after a night at work, has just lain down again on the morning of this date. */
export function isAsleepByDay(date: string): boolean {
  const newest = getSleepNightsSync().findLast((night) => watchedMinutes(night) > 0);
  return newest !== undefined && newest.nightDate >= rollCivilDays(date, -2) && isDaySleep(newest);
}

/** Loads all that notices speak of. Null when it can't be read: they then say what is always true. */
export async function loadPicture() {
  try {
    await Promise.all([loadUserFactLedger(captureMemoryScope()), loadSleepExperiment()]);
    const [profile, sleepPersona] = await Promise.all([loadUserProfile(), loadSleepPersona()]);
    const { lastNight, recentNights } = buildConsumptionSleepState();
    return buildUserContextSnapshotSync({
      scene: "notification",
      input: { profile, sleepPersona, lastNight, recentNights: recentNights.slice(-RECENT_NIGHTS) },
    });
  } catch {
    return null;
  }
}

/** The user as he is on this date: what was true of older nights falls silent. */
export function toldOn(date: string, picture: Told, now = Date.now()): Told {
  const newest = getLastSleepNight()?.nightDate ?? "";
  const { streakNights } = picture.behaviors.stress;
  return {
    identity: picture.identity,
    // In the programme the diary counts: a device's length is neither praised nor regretted.
    sleep: { lastNight: planBlocksNow("durationAdviceCopy") ? null : measuredNight(date, now) },
    behaviors: {
      stress: { streakNights: newest >= rollCivilDays(date, -1) ? streakNights : 0 },
      caffeine: { reportedAfter14Recently: getSleepNight(date)?.caffeineAfter14 === true },
    },
    activeCommitments: picture.activeCommitments,
  };
}
