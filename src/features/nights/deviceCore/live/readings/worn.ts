import { asArray, asNumber, asRecord } from "@/core/read";
import { MINUTE_MS } from "@/core/time";
import { ringSleepFingerprint } from "@/features/nights/sleep/ringSleepDate";
import { sanitizeSleepSummaryMinutes } from "@/features/nights/sleep/sleepMinutes";
import type { DeviceSleepNight } from "@/platform/deviceModule.types";
import type { LiveSensorSnapshot, SensorData } from "../../contract/types";
import { readNights } from "../../nights/deviceNights";
import type { MeasuredVitals } from "../receivers";
import { splitExtra } from "../snapshot";

/** Says that the vitals shown were measured in an earlier run. */
export const RESTORED_LABEL = "历史测量";

export const sleepMinutesOf = ({ sleep, extra }: SensorData): number =>
  extra?.sleepSyncStatus === "no_data" ? 0 : sanitizeSleepSummaryMinutes(sleep?.totalMinutes ?? 0, sleep);

/** The nights of the device's memory, where the reading brings them. */
export const historyOf = ({ extra }: SensorData): DeviceSleepNight[] =>
  readNights((asArray(extra?.sleepHistory) ?? []) as DeviceSleepNight[]);

/** Tells the snapshot's night from another one. */
export const nightOf = (snapshot: LiveSensorSnapshot): string =>
  ringSleepFingerprint({
    totalMinutes: snapshot.sleepTotalMinutes ?? 0,
    deepMinutes: snapshot.sleepDeepMinutes ?? 0,
    lightMinutes: snapshot.sleepLightMinutes ?? 0,
    remMinutes: snapshot.sleepRemMinutes ?? 0,
    awakeMinutes: snapshot.sleepAwakeMinutes ?? 0,
  });

/** The reading's night as it stands in the device's memory: with its times, and whole though it is told in pieces. */
function nightInMemory(reading: SensorData, night: string): DeviceSleepNight | undefined {
  const end = asNumber(reading.extra?.sleepEndTimeMs) ?? Number.NaN;
  return historyOf(reading).find(
    (entry) =>
      ringSleepFingerprint(entry) === night || ((entry.startTimeMs ?? end) < end && end <= (entry.endTimeMs ?? 0)),
  );
}

/** Readings repeat their last night without its times: those stand in the device's memory, or are known from before. */
function timesOfNight(told: DeviceSleepNight | undefined, base: LiveSensorSnapshot, night: string) {
  if (!told) return night === nightOf(base) ? splitExtra(base.extra).night : {};
  return { sleepStartTimeMs: told.startTimeMs, sleepEndTimeMs: told.endTimeMs, sleepDayMs: told.sleepDayMs };
}

/** The base with the reading's night, if it tells of one, and with whatever else it carries. */
export function withNight(reading: SensorData, base: LiveSensorSnapshot): LiveSensorSnapshot {
  const { extra } = reading;
  const totalMinutes = sleepMinutesOf(reading);
  if (!totalMinutes) return { ...base, extra: { ...base.extra, ...extra } };
  const night = ringSleepFingerprint({ ...reading.sleep, totalMinutes });
  const told = nightInMemory(reading, night);
  const sleep = told ?? { ...reading.sleep, totalMinutes };
  const times = Object.entries(timesOfNight(told, base, night)).filter(([name]) => told || !extra?.[name]);
  const { sleepSyncStatus: _status, ...rest } = splitExtra(base.extra).rest;
  return {
    ...base,
    sleepTotalMinutes: sleep.totalMinutes ?? null,
    sleepDeepMinutes: sleep.deepMinutes ?? null,
    sleepLightMinutes: sleep.lightMinutes ?? null,
    sleepRemMinutes: sleep.remMinutes ?? null,
    sleepAwakeMinutes: sleep.awakeMinutes ?? null,
    extra: { ...rest, ...extra, ...Object.fromEntries(times) },
  };
}

/** What the reading measured of the body, without what is older than its newest value; null when it measured nothing. */
export function measuredBy({ vitals = {}, extra }: SensorData): MeasuredVitals | null {
  const { heartRate, spo2, hrv, temperature } = vitals;
  const told = { heartRate, spo2, hrv, temperature, stress: asNumber(extra?.stress) };
  const { vitalsAt, vitalTimes } = extra ?? {};
  const times = asRecord(vitalTimes) ?? {};
  const isOld = (name: string) => (asNumber(vitalsAt) ?? 0) - (asNumber(times[name]) ?? Number.NaN) > MINUTE_MS;
  const measured = Object.fromEntries(Object.entries(told).filter(([name]) => !isOld(name)));
  return Object.values(measured).some(Boolean) ? measured : null;
}

/** When the values were measured: devices send what they hold again and again. */
export const measuredAt = ({ extra, timestamp }: SensorData): number => asNumber(extra?.vitalsAt) ?? timestamp;

/** The base with the reading's vitals. The label speaks of them; of the rest only while there are none. */
export function withVitals(reading: SensorData, base: LiveSensorSnapshot, label: string): LiveSensorSnapshot {
  const { heartRate, breathRate, spo2, hrv, temperature } = reading.vitals ?? {};
  const held = [base.heartRate, base.spo2, base.hrv, base.bodyTemp].some((value) => value !== null);
  const isOld = held && !measuredBy(reading);
  return {
    ...base,
    heartRate: heartRate ?? base.heartRate,
    breathRate: breathRate ?? base.breathRate,
    spo2: spo2 ?? base.spo2,
    hrv: hrv ?? base.hrv,
    bodyTemp: temperature ?? base.bodyTemp,
    updatedAt: isOld && base.updatedAt === RESTORED_LABEL ? RESTORED_LABEL : label,
    updatedAtMs: isOld ? base.updatedAtMs : measuredAt(reading),
  };
}
