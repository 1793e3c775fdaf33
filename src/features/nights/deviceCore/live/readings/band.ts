/*
 * Turns a reading into the next live snapshot and hands the same reading on to the stores. The
 * merge lays the night over the base first and the vitals over that, so vitals the reading lacks
 * keep their earlier values. Passing on then starts the storing of nights, vitals and a
 * measurement, each under its own condition and without waiting for the outcome.
 */
import { asNumber, asRecord, asText } from "@/core/read";
import { ingestDeviceSensorSnapshot } from "@/features/nights/sleep/ingest/readings";
import { ringSleepFingerprint } from "@/features/nights/sleep/ringSleepDate";
import { canIngestDeviceHealth, mayStoreDeviceNight } from "@/features/user/consent/gates";
import type { SensorData } from "../../contract/types";
import { hasSessionVital } from "../../contract/vitals";
import { nightReading, storeNightReadings } from "../../nights/deviceNights";
import { rememberVitals } from "../lastVitals";
import { type ReadingBranch, start, storeMeasurement } from "./branch";
import { historyOf, measuredAt, measuredBy, sleepMinutesOf, withNight, withVitals } from "./worn";

function bloodPressureOf({ extra }: SensorData) {
  // The nested record wins over the flat fields, value by value, so each of the two numbers falls
  // back by itself.
  const record = asRecord(extra?.bloodPressure);
  return {
    sbp: asNumber(record?.sbp) ?? asNumber(extra?.sbp),
    dbp: asNumber(record?.dbp) ?? asNumber(extra?.dbp),
  };
}

/** Only the newest night comes with its stages, and that beside the device's memory. */
function storeNightsOf(reading: SensorData): Promise<void> {
  const history = historyOf(reading);
  if (!history.length) return storeNightReadings(reading, [reading]);
  // The fingerprint takes the cleaned total, as withNight does. The night in the history that
  // matches it gets the stages, the others get none.
  const own = ringSleepFingerprint({ ...reading.sleep, totalMinutes: sleepMinutesOf(reading) });
  const stages = { sleepStages: reading.extra?.sleepStages };
  return storeNightReadings(
    reading,
    history.map((night) => nightReading(reading, night, ringSleepFingerprint(night) === own ? stages : {})),
  );
}

/** Necklace, bracelet and band. */
export const bandBranch: ReadingBranch = {
  merge(reading, base) {
    const { activity, sleep, extra } = reading;
    const label = extra?.sleepSyncStatus === "no_data" ? "缓存" : "刚刚";
    return {
      ...withVitals(reading, withNight(reading, base), label),
      anxietyLevel: asText(extra?.anxietyLevel) ?? base.anxietyLevel,
      fatigueLevel: asText(extra?.fatigueLevel) ?? base.fatigueLevel,
      movementScore: activity?.steps ?? base.movementScore,
      snoringDetected: false,
      sleepStage: asText(extra?.sleepStageLabel) ?? sleep?.stage ?? base.sleepStage,
    };
  },

  passOn(reading) {
    const mayStore = canIngestDeviceHealth();
    if (sleepMinutesOf(reading)) {
      start("nights", storeNightsOf(reading));
      if (mayStore) start("vitals", ingestDeviceSensorSnapshot(reading));
    }
    const { vitals = {} } = reading;
    if (mayStoreDeviceNight() && hasSessionVital(vitals)) rememberVitals(reading, vitals);
    // Spreading null adds nothing, so a blood pressure alone still makes a measurement. Zeros and
    // absent values don't count: sbp 120 with no vitals is stored, a heart rate of 0 alone is not.
    const measured = { ...measuredBy(reading), ...bloodPressureOf(reading) };
    if (mayStore && Object.values(measured).some(Boolean)) storeMeasurement(reading, measured, measuredAt(reading));
  },
};
