import { asNumber } from "@/core/read";
import { clockText } from "@/core/time";
import { clockText as clockOfMinute } from "@/features/mind/insights/advice/figures";
import type { LiveSensorSnapshot } from "@/features/nights/devices/types";
import { resolveHomeNightPresentation } from "@/features/nights/sleep/homeNight";
import { minuteOfDayInZone } from "@/features/nights/sleep/nightAnalysis";
import { getNightDateFromDate } from "@/features/nights/sleep/nightDate";
import {
  effectiveSleepDurationMinutes,
  sanitizeSleepStages,
  sanitizeSleepSummaryMinutes,
  stageTimestampToMs,
} from "@/features/nights/sleep/sleepMinutes";
import { isDayNap, isOfEvening } from "@/features/nights/sleep/sleepSpan";
import type { NightDate, SleepNight, SleepStageEntry, StageMetric } from "@/features/nights/sleep/types";

/** The newest night of the open device, as its page shows it. */
export interface ShownNight extends Record<StageMetric, number> {
  /** Null while only the device itself tells of it, and not when it was. */
  nightDate: NightDate | null;
  asleepMinutes: number;
  start?: string;
  end?: string;
  stages: readonly SleepStageEntry[];
  /** The zone in which the night was slept. */
  timezone?: string;
}

interface Times {
  startMs: number | null;
  endMs: number | null;
}

/** A time by the clock of where the user slept: the phone may have flown on since. */
export function clockIn(zone: string | undefined, at: number): string {
  const minute = zone ? minuteOfDayInZone(at, zone) : null;
  return minute === null ? clockText(at) : clockOfMinute(minute);
}

const shownTimes = ({ startMs, endMs }: Times, zone?: string) =>
  startMs !== null && endMs !== null ? { start: clockIn(zone, startMs), end: clockIn(zone, endMs) } : {};

/** What the device itself tells: here at once, and also where its nights aren't kept. */
function liveNight(sensor: LiveSensorSnapshot): ShownNight | null {
  const { extra } = sensor;
  const stages = {
    deepMinutes: sensor.sleepDeepMinutes ?? 0,
    lightMinutes: sensor.sleepLightMinutes ?? 0,
    remMinutes: sensor.sleepRemMinutes ?? 0,
    awakeMinutes: sensor.sleepAwakeMinutes ?? 0,
  };
  if (!Object.values(stages).some((minutes) => minutes > 0)) return null;
  const startMs = stageTimestampToMs(asNumber(extra?.sleepStartTimeMs));
  const endMs = stageTimestampToMs(asNumber(extra?.sleepEndTimeMs));
  const asleepMinutes = sanitizeSleepSummaryMinutes(0, stages);
  const nightDate = endMs === null ? null : getNightDateFromDate(endMs);
  const sleep = { startMs: startMs ?? undefined, endMs: endMs ?? undefined, minutes: asleepMinutes };
  if (isDayNap(sleep) || isOfEvening(sleep, nightDate ?? "")) return null;
  return {
    nightDate,
    ...stages,
    asleepMinutes,
    ...shownTimes({ startMs, endMs }),
    stages: sanitizeSleepStages(extra?.sleepStages as SleepStageEntry[] | undefined) ?? [],
  };
}

/** The newest night, as it is stored; one that only the device knows of yet comes before an older one. */
export function resolveShownNight(stored: SleepNight | undefined, sensor: LiveSensorSnapshot): ShownNight | null {
  const live = liveNight(sensor);
  if (!stored?.durationMinutes) return live;
  const { nightDate, deepMinutes = 0, lightMinutes = 0, remMinutes = 0, awakeMinutes = 0, sleepStages = [] } = stored;
  if (live?.nightDate && live.nightDate > nightDate) return live;
  const same = live?.nightDate === nightDate ? live : null;
  return {
    nightDate,
    deepMinutes,
    lightMinutes,
    remMinutes,
    awakeMinutes,
    asleepMinutes: effectiveSleepDurationMinutes(stored),
    start: same?.start,
    end: same?.end,
    ...shownTimes(
      {
        startMs: stageTimestampToMs(stored.sleepStartTimeMs),
        endMs: stageTimestampToMs(stored.sleepEndTimeMs),
      },
      stored.timezone,
    ),
    stages: sleepStages.length ? sleepStages : (same?.stages ?? []),
    timezone: stored.timezone,
  };
}

/** Only last night is called so; an older one bears its date, one without a date neither. */
export function titleOfNight(night: ShownNight | null, subject = "睡眠结构"): string {
  const { kind, dateLabel } = resolveHomeNightPresentation(
    night?.nightDate
      ? { nightDate: night.nightDate, durationMinutes: night.asleepMinutes, primarySource: "device_sleep" }
      : null,
  );
  return `${kind === "last_night" ? "昨夜" : dateLabel}${subject}`;
}
