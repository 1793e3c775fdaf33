import { HOUR_MS, localClock } from "@/core/time";
import { normalizeBleMac } from "@/features/nights/devices/deviceIds";
import type { SensorData } from "@/features/nights/devices/types";
import { findRepeatedNight, nightsToldBy } from "./deviceRingSleep";
import { ingestRingSleepSummary, type RingSleepSummary } from "./ingest/nights";
import { LEAST_NIGHT_MINUTES } from "./lastNight";
import { getNightDateBeforeNow, getNightDateFromDate, getNightDateFromIso, isPlausibleNightDate } from "./nightDate";
import { loadSleepNights } from "./nightStore";
import { loadObservations } from "./observationStore";
import { extraTime, resolveRingSleepObservedAt, ringSleepEnd, toldRingSleepEnd } from "./ringSleepDate";
import { fileSleep } from "./sleepDating";
import {
  computeSleepScore,
  sanitizeSleepStages,
  sanitizeSleepSummaryMinutes,
  stageTimestampToMs,
  withPlausibleStages,
} from "./sleepMinutes";
import { getLastSleepRecordSync } from "./sleepRecords";
import type { SleepRecord, SleepStageEntry } from "./types";

/**
 * A night without its times is only filed where the device told of none yet: it would cost a dated one its start and end.
 * Before five in the morning it would be filed under yesterday, though it may be the one under way.
 */
function isSpare(reading: SensorData, summary: RingSleepSummary): boolean {
  if (findRepeatedNight(reading, summary)) return true;
  const held = nightsToldBy(reading).find(({ nightDate }) => nightDate === summary.nightDate);
  return held !== undefined && (held.sleepEndTimeMs !== undefined || held.nightDate !== getNightDateFromDate());
}

/** Readings repeat the last piece of a night that the device's memory tells whole. */
function isPieceOfKnown(reading: SensorData, { nightDate, ...told }: RingSleepSummary): boolean {
  const known = nightsToldBy(reading).find((night) => night.nightDate === nightDate);
  const { sleepStartTimeMs: start = 0, sleepEndTimeMs: end = 0 } = told;
  const before = start - (known?.sleepStartTimeMs ?? start);
  const after = (known?.sleepEndTimeMs ?? end) - end;
  return Math.min(before, after) >= 0 && Math.max(before, after) > HOUR_MS;
}

const EVENING = 18;

/** Who lies awake after little sleep, or dozed off in the evening, goes on with that night: how, isn't known yet. */
function isUnderWay({ nightDate, totalMinutes = 0, sleepStartTimeMs }: RingSleepSummary): boolean {
  const { date, hour } = localClock(sleepStartTimeMs ?? 0);
  const isOfEvening = date === nightDate && hour >= EVENING;
  return totalMinutes < LEAST_NIGHT_MINUTES && (isOfEvening || (nightDate ?? "") > getNightDateBeforeNow());
}

/** Takes one night of a wearable into the sleep data; answers the newest record, or null when there was no night in it. */
export async function upsertRingSleepRecord(reading: SensorData): Promise<SleepRecord | null> {
  const { sleep = {}, vitals, adapterId, deviceId } = reading;
  const stages = withPlausibleStages({
    deepMinutes: sleep.deepMinutes ?? 0,
    lightMinutes: sleep.lightMinutes ?? 0,
    remMinutes: sleep.remMinutes ?? 0,
    awakeMinutes: sleep.awakeMinutes ?? 0,
  });
  const totalMinutes =
    sleep.totalMinutes && sleep.totalMinutes > 0 ? sanitizeSleepSummaryMinutes(sleep.totalMinutes, stages) : 0;
  if (totalMinutes <= 0) return null;

  const sleepStages = sanitizeSleepStages(reading.extra?.sleepStages as SleepStageEntry[] | undefined);
  const night = { extra: { ...reading.extra, sleepStages } };
  const startMs = stageTimestampToMs(extraTime(night, "sleepStartTimeMs")) ?? undefined;
  const endMs = ringSleepEnd(extraTime(night, "sleepEndTimeMs")) ?? undefined;
  await Promise.all([loadSleepNights(), loadObservations()]);
  const date = resolveRingSleepObservedAt(night);
  const { nightDate, timezone } = fileSleep({ startMs, endMs, minutes: totalMinutes }, getNightDateFromIso(date));
  if (!isPlausibleNightDate(nightDate)) return null;

  const summary: RingSleepSummary = {
    date,
    nightDate,
    timezone,
    totalMinutes,
    ...stages,
    score:
      stages.deepMinutes + stages.lightMinutes + stages.remMinutes > 0
        ? computeSleepScore(totalMinutes, stages.deepMinutes, stages.remMinutes)
        : 0,
    heartRate: vitals?.heartRate,
    breathRate: vitals?.breathRate,
    awakenings: sleepStages?.filter(({ status }) => status === 0).length,
    sleepStartTimeMs: startMs,
    sleepEndTimeMs: endMs,
    sleepStages: sleepStages?.filter(({ status }) => typeof status === "number"),
    adapterId,
    deviceId: normalizeBleMac(deviceId) || deviceId,
  };
  if (isUnderWay(summary)) summary.sessionClosed = false;
  const isDated = toldRingSleepEnd(night) !== null;
  if (!(isDated ? isPieceOfKnown : isSpare)(reading, summary)) await ingestRingSleepSummary(summary);
  return getLastSleepRecordSync();
}
