import { asNumber } from "@/core/read";
import { HOUR_MS } from "@/core/time";
import type { LiveSensorSnapshot, SensorData } from "@/features/nights/devices/types";
import { getNightDateFromDate, getNightDateFromIso, isPlausibleNightDate } from "./nightDate";
import { type StageMinutes, stageTimestampToMs } from "./sleepMinutes";
import type { NightDate, SleepNight, SleepStageEntry } from "./types";

/** So far a device's clock may run ahead. */
const MOST_AHEAD_MS = HOUR_MS;
const WAKING_HOUR = 8;
/** Before this hour a night without a time is still the one before. */
const NEW_DAY_HOUR = 5;

type RingNight = Pick<SensorData, "extra">;

const stagesOf = (night: RingNight): SleepStageEntry[] =>
  Array.isArray(night.extra?.sleepStages) ? (night.extra.sleepStages as SleepStageEntry[]) : [];

/** Device times may be texts or missing in what an adapter hands over. */
export const extraTime = (night: RingNight, field: string): number | null => asNumber(night.extra?.[field]) ?? null;

/** A time at which a night can have ended; null for one that only a wrong clock can tell. */
export function ringSleepEnd(time: number | null | undefined, now = Date.now()): number | null {
  const at = stageTimestampToMs(time);
  const isPossible = at !== null && at <= now + MOST_AHEAD_MS && isPlausibleNightDate(getNightDateFromDate(at), now);
  return isPossible ? at : null;
}

/** When the device says that the night ended: by its end, its day or its last stage. However old it is, it is that night. */
export function toldRingSleepEnd(night: RingNight, now = Date.now()): number | null {
  const lastStage = Math.max(0, ...stagesOf(night).map((entry) => stageTimestampToMs(entry?.timestamp) ?? 0));
  const times = [extraTime(night, "sleepEndTimeMs"), extraTime(night, "sleepDayMs"), lastStage];
  return times.map((time) => ringSleepEnd(time, now)).find((at) => at !== null) ?? null;
}

/** When the night counts as observed: at its end, else at eight in the morning. */
export function resolveRingSleepObservedAt(night: RingNight, now = Date.now()): string {
  const end = toldRingSleepEnd(night, now);
  if (end !== null) return new Date(end).toISOString();
  const morning = new Date(now);
  if (morning.getHours() < NEW_DAY_HOUR) morning.setDate(morning.getDate() - 1);
  morning.setHours(WAKING_HOUR, 0, 0, 0);
  return morning.toISOString();
}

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
  const isStored =
    lastNight?.primarySource === "device_sleep" && Math.abs((lastNight.durationMinutes ?? 0) - total) < 1;
  return isStored ? lastNight.nightDate : getNightDateFromIso(resolveRingSleepObservedAt(snapshot));
}

export const sleepStageSum = ({ deepMinutes, lightMinutes, remMinutes, awakeMinutes }: StageMinutes): number =>
  Math.max(
    0,
    [deepMinutes, lightMinutes, remMinutes, awakeMinutes].reduce<number>((sum, part) => sum + (part ?? 0), 0),
  );

export type RingMinutes = StageMinutes & { totalMinutes?: number };

export const ringSleepFingerprint = (summary: RingMinutes): string =>
  [summary.totalMinutes, summary.deepMinutes, summary.remMinutes, summary.lightMinutes, summary.awakeMinutes]
    .map((minutes) => minutes ?? 0)
    .join(":");
