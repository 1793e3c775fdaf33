import { HOUR_MS, localClock, rollCivilDays } from "@/core/time";
import { normalizeBleMac } from "@/features/nights/devices/deviceIds";
import type { SensorData } from "@/features/nights/devices/types";
import { findRepeatedNight, nightsToldBy, noteRetelling } from "./deviceRingSleep";
import { ingestRingSleepSummary, type RingSleepSummary } from "./ingest/nights";
import { LEAST_NIGHT_MINUTES } from "./lastNight";
import { getNightDateBeforeNow, getNightDateFromDate, getNightDateFromIso, isPlausibleNightDate } from "./nightDate";
import { currentNights, loadSleepNights } from "./nightStore";
import { loadObservations } from "./observationStore";
import { extraTime, resolveRingSleepObservedAt, ringSleepEnd, toldRingSleepEnd } from "./ringSleepDate";
import { fileSleep, findNightOfSleep } from "./sleepDating";
import {
  computeSleepScore,
  sanitizeSleepStages,
  sanitizeSleepSummaryMinutes,
  stageTimestampToMs,
  withPlausibleStages,
} from "./sleepMinutes";
import { getLastSleepRecordSync } from "./sleepRecords";
import { isDayNap, isDaySleep, isOfEvening, isWholeNight, sleepOfNight } from "./sleepSpan";
import type { SleepRecord, SleepStageEntry } from "./types";

/** Readings repeat the last piece of a night that the device's memory tells whole. */
function isPieceOfKnown(reading: SensorData, { nightDate, ...told }: RingSleepSummary): boolean {
  const known = nightsToldBy(reading).find((night) => night.nightDate === nightDate);
  const { sleepStartTimeMs: start = 0, sleepEndTimeMs: end = 0 } = told;
  const before = start - (known?.sleepStartTimeMs ?? start);
  const after = (known?.sleepEndTimeMs ?? end) - end;
  return Math.min(before, after) >= 0 && Math.max(before, after) > HOUR_MS;
}

const EVENING = 18;
const EARLIEST_BED_TIME = 20;
const isShort = ({ totalMinutes = 0 }: RingSleepSummary) => totalMinutes < LEAST_NIGHT_MINUTES;

/**
 * A night without its times is only filed where the device told of none yet, or of its first hours: it would cost a dated
 * one its start and end.
 */
function isSpare(reading: SensorData, summary: RingSleepSummary): boolean {
  if (findRepeatedNight(reading, summary)) return true;
  const held = nightsToldBy(reading).find(({ nightDate }) => nightDate === summary.nightDate);
  return held?.sleepEndTimeMs !== undefined && (isShort(summary) || isWholeNight(sleepOfNight(held)));
}

const hasBegunOnly = ({ nightDate, sleepStartTimeMs: startMs, totalMinutes: minutes = 0 }: RingSleepSummary) =>
  isOfEvening({ startMs, endMs: undefined, minutes }, nightDate);

/** Who lies awake after little sleep, or dozed off in the evening, goes on with that night: how, isn't known yet. */
const isUnderWay = (summary: RingSleepSummary): boolean =>
  hasBegunOnly(summary) || (isShort(summary) && summary.nightDate > getNightDateBeforeNow());

/**
 * A night that has just begun bears the date of the day that ends, and would stay there when the night is told whole.
 * Without its times any sleep may be the one under way from the evening until five in the morning, unless it is too
 * long for that: it comes again.
 */
function hasJustBegun(summary: RingSleepSummary, isDated: boolean): boolean {
  const { nightDate, totalMinutes = 0 } = summary;
  if (isDated) return hasBegunOnly(summary) && nightDate >= getNightDateBeforeNow();
  const { hour, minute } = localClock();
  if (nightDate === getNightDateFromDate()) return isShort(summary) && hour >= EVENING;
  return totalMinutes <= (hour + 24 - EARLIEST_BED_TIME) * 60 + minute;
}

const WEEK = 7;
/** Who works at night, and slept half of his week by day, may do so in pieces, which are no naps. */
function worksAtNight(nightDate: string): boolean {
  const week = currentNights()
    .filter((night) => night.nightDate < nightDate && night.sleepStartTimeMs !== undefined)
    .slice(-WEEK);
  return week.length > 0 && week.filter(isDaySleep).length >= week.length / 2;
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
  const span = { startMs, endMs, minutes: totalMinutes };
  const { nightDate, timezone } = fileSleep(span, getNightDateFromIso(date));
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
  const zone = timezone ?? findNightOfSleep(span)?.timezone;
  if (isDayNap(span, zone) && !worksAtNight(nightDate)) {
    await noteRetelling(reading, summary);
    return getLastSleepRecordSync();
  }
  if (isUnderWay(summary)) summary.sessionClosed = false;
  // Who took the ring off before midnight slept the beginning of the coming night.
  if (hasBegunOnly(summary) && nightDate < getNightDateBeforeNow()) summary.nightDate = rollCivilDays(nightDate, 1);
  const isDated = toldRingSleepEnd(night) !== null;
  if (hasJustBegun(summary, isDated)) return getLastSleepRecordSync();
  if (!(isDated ? isPieceOfKnown : isSpare)(reading, summary)) await ingestRingSleepSummary(summary);
  else if (!isDated) await noteRetelling(reading, summary);
  return getLastSleepRecordSync();
}
