import { normalizeBleMac } from "@/features/nights/devices/deviceIds";
import type { SensorData } from "@/features/nights/devices/types";
import { ingestRingSleepSummary } from "./ingest/nights";
import { getNightDateFromIso, isPlausibleNightDate } from "./nightDate";
import { loadSleepNights } from "./nightStore";
import { extraTime, isRecentRingSleepEnd, resolveRingSleepObservedAt } from "./ringSleepDate";
import { sleepHistory } from "./sleepHistory";
import {
  computeSleepScore,
  sanitizeSleepStages,
  sanitizeSleepSummaryMinutes,
  stageTimestampToMs,
} from "./sleepMinutes";
import { reloadSleepConsumption } from "./sleepRecords";
import { findNightOfSleep } from "./sleepSpan";
import type { SleepRecord, SleepStageEntry } from "./types";

/** Takes one night of a wearable into the sleep data; answers the newest record, or null when there was no night in it. */
export async function upsertRingSleepRecord(reading: SensorData): Promise<SleepRecord | null> {
  const { sleep = {}, vitals, extra, adapterId, deviceId } = reading;
  const stages = {
    deepMinutes: sleep.deepMinutes ?? 0,
    lightMinutes: sleep.lightMinutes ?? 0,
    remMinutes: sleep.remMinutes ?? 0,
    awakeMinutes: sleep.awakeMinutes ?? 0,
  };
  const totalMinutes =
    sleep.totalMinutes && sleep.totalMinutes > 0 ? sanitizeSleepSummaryMinutes(sleep.totalMinutes, stages) : 0;
  if (totalMinutes <= 0) return null;

  const sleepStages = sanitizeSleepStages(extra?.sleepStages as SleepStageEntry[] | undefined);
  const timeOf = (field: string) => stageTimestampToMs(extraTime(reading, field)) ?? undefined;
  const recent = (at: number | undefined) => (isRecentRingSleepEnd(at) ? at : undefined);
  const [startMs, toldEndMs] = [timeOf("sleepStartTimeMs"), timeOf("sleepEndTimeMs")];
  await loadSleepNights();
  const known = findNightOfSleep(startMs, toldEndMs);
  const endMs = known ? toldEndMs : recent(toldEndMs);
  const endOrDay = endMs ?? recent(timeOf("sleepDayMs"));
  const date = endOrDay
    ? new Date(endOrDay).toISOString()
    : resolveRingSleepObservedAt({ extra: { ...extra, sleepStages } });
  const nightDate = known?.nightDate ?? getNightDateFromIso(date);
  // A night dated by a ring's stale clock would vanish at the next start.
  if (!isPlausibleNightDate(nightDate)) return null;

  await ingestRingSleepSummary({
    date,
    nightDate,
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
  });
  await reloadSleepConsumption();
  return sleepHistory.at(-1) ?? null;
}
