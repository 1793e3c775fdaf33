import { asNumber } from "@/core/read";
import { HOUR_MS } from "@/core/time";
import type { LiveSensorSnapshot, SensorData } from "@/features/nights/devices/types";
import { getNightDateFromIso } from "./nightDate";
import { type StageMinutes, stageTimestampToMs } from "./sleepMinutes";
import type { NightDate, SleepNight, SleepStageEntry } from "./types";

const RECENT_HOURS = { ahead: 1, back: 36 };
const WAKING_HOUR = 8;
/** Before this hour a night without a time is still the one before. */
const NEW_DAY_HOUR = 5;

type RingNight = Pick<SensorData, "extra">;

const stagesOf = (night: RingNight): SleepStageEntry[] =>
  Array.isArray(night.extra?.sleepStages) ? (night.extra.sleepStages as SleepStageEntry[]) : [];

/** When the night counts as observed: at its last stage, else at eight in the morning. */
export function resolveRingSleepObservedAt(night: RingNight, now = Date.now()): string {
  const times = stagesOf(night)
    .map((entry) => stageTimestampToMs(entry?.timestamp))
    .filter((at) => at !== null);
  if (times.length) return new Date(times.reduce((a, b) => Math.max(a, b))).toISOString();
  const morning = new Date(now);
  if (morning.getHours() < NEW_DAY_HOUR) morning.setDate(morning.getDate() - 1);
  morning.setHours(WAKING_HOUR, 0, 0, 0);
  return morning.toISOString();
}

export function isRecentRingSleepEnd(sleepEnd?: number | null, sleepDay?: number | null, now = Date.now()): boolean {
  const at = stageTimestampToMs(sleepEnd ?? sleepDay);
  if (at === null) return false;
  const hours = (now - at) / HOUR_MS;
  return hours >= -RECENT_HOURS.ahead && hours <= RECENT_HOURS.back;
}

export const resolveRingSleepNightDate = (night: RingNight, now?: number): NightDate =>
  getNightDateFromIso(resolveRingSleepObservedAt(night, now));

export function formatSleepNightLabel(nightDate: string): string {
  const [, month, day] = nightDate.split("-");
  return month && day ? `${Number(month)}/${Number(day)}` : nightDate;
}

export function formatSleepSyncToast(minutes: number, nightDate: NightDate | null): string {
  const hours = Math.floor(minutes / 60);
  const duration = hours > 0 ? `${hours}h${minutes % 60}m` : `${minutes}m`;
  return ["睡眠已同步", nightDate && formatSleepNightLabel(nightDate), duration].filter(Boolean).join(" · ");
}

export function resolveRingSyncToastNightDate(
  snapshot: LiveSensorSnapshot,
  lastNight: SleepNight | null,
): NightDate | null {
  const total = snapshot.sleepTotalMinutes ?? 0;
  if (!(total > 0)) return null;
  const isStored = lastNight?.primarySource === "device_sleep" && Math.abs(lastNight.durationMinutes - total) < 1;
  return isStored ? lastNight.nightDate : resolveRingSleepNightDate(snapshot);
}

export const sleepStageSum = ({ deepMinutes, lightMinutes, remMinutes, awakeMinutes }: StageMinutes): number =>
  Math.max(
    0,
    [deepMinutes, lightMinutes, remMinutes, awakeMinutes].reduce<number>((sum, part) => sum + (part ?? 0), 0),
  );

export const ringSleepFingerprint = (summary: StageMinutes & { totalMinutes?: number }): string =>
  [summary.totalMinutes, summary.deepMinutes, summary.remMinutes, summary.lightMinutes, summary.awakeMinutes]
    .map((minutes) => minutes ?? 0)
    .join(":");

/** Device times may be texts or missing in what an adapter hands over. */
export const extraTime = (night: RingNight, field: string): number | null => asNumber(night.extra?.[field]) ?? null;
