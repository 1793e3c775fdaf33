import { asFlag, asNumber } from "@/core/read";
import { HOUR_MS } from "@/core/time";
import { isOmeRadarAdapter } from "@/features/nights/devices/deviceIds";
import { isPresenceUnknown } from "@/features/nights/devices/radarPresence";
import type { SensorData } from "@/features/nights/devices/types";
import { getNightDateFromIso } from "../nightDate";
import { addObservation, getObservationsByType, loadObservations } from "../observationStore";
import type { NightDate } from "../types";
import { isoOf } from "./observationKey";
import { tellBedEpoch } from "./sensorEpoch";

const VITAL_DEDUPE_WINDOW_MS = 120_000;
/** By device and kind: what was last stored, and when. */
const lastStored = new Map<string, { at: number; text: string }>();

function buildVitalPayload({ vitals = {}, activity, extra }: SensorData): Record<string, unknown> | null {
  const { heartRate, breathRate, spo2, hrv, temperature } = vitals;
  const stress = asNumber(extra?.stress);
  const steps = activity?.steps;
  const measured = [heartRate, breathRate, spo2, hrv, temperature, stress];
  if (measured.every((value) => value === undefined) && !((steps ?? 0) > 0)) return null;
  return {
    heartRate,
    breathRate,
    spo2,
    hrv,
    temperature,
    stress,
    steps,
    fromMonitor: extra?.fromMonitor === true || undefined,
    measured: extra?.measured === true || undefined,
  };
}

function isNews(key: string, text: string, at: number): boolean {
  const last = lastStored.get(key);
  if (last?.text === text && at - last.at < VITAL_DEDUPE_WINDOW_MS) return false;
  lastStored.set(key, { at, text });
  return true;
}

/**
 * What is to be stored of a reading. Unchanged values are every two minutes at most: devices send them every few
 * seconds, and what they hold from before (`vitalsAt`) for days. A count of steps that stands still is no news.
 */
function newsOf({ adapterId, deviceId, extra }: SensorData, payload: Record<string, unknown>) {
  const { steps, ...vitals } = payload;
  const device = `${adapterId}:${deviceId || "unknown"}`;
  const isMeasured = Object.values(vitals).some((value) => typeof value === "number");
  const measuredAt = asNumber(extra?.vitalsAt) ?? Date.now();
  const hasNewVitals = isMeasured && isNews(device, JSON.stringify(vitals), measuredAt);
  const hasNewSteps = Boolean(steps) && isNews(`${device}:steps`, String(steps), 0);
  return hasNewVitals ? payload : hasNewSteps ? { steps } : null;
}

function readInBed({ extra }: SensorData): boolean | undefined {
  if (isPresenceUnknown(extra?.isBed)) return undefined;
  const numeric = asNumber(extra?.inBed) ?? asNumber(extra?.isBed);
  return asFlag(extra?.inBed) ?? (numeric === 1 ? true : numeric === 0 ? false : undefined);
}

/** Whoever lies in bed does so for hours: unchanged presence is stored once an hour, and once for each date. */
async function isPresenceKnown({ adapterId, deviceId }: SensorData, nightDate: NightDate, inBed: boolean) {
  await loadObservations();
  const last = getObservationsByType("bed_presence").find(
    ({ source }) => source.adapterId === adapterId && source.deviceId === (deviceId || undefined),
  );
  const isSame = last?.payload.inBed === inBed && last.nightDate === nightDate;
  return isSame && Math.abs(Date.now() - Date.parse(last.ingestedAt)) < HOUR_MS;
}

/** One live reading of a connected device: its vitals, and whether somebody lies in bed. */
export async function ingestDeviceSensorSnapshot(reading: SensorData): Promise<void> {
  const { adapterId, deviceId, timestamp } = reading;
  const observedAt = isoOf(timestamp);
  const nightDate = getNightDateFromIso(observedAt);
  const device = { adapterId, ...(deviceId && { deviceId }) };
  const told = buildVitalPayload(reading);
  const payload = told && newsOf(reading, told);
  const inBed = readInBed(reading);
  if (inBed !== undefined) tellBedEpoch(reading, inBed);
  if (payload) {
    const kind = isOmeRadarAdapter(adapterId) ? "device_radar_realtime" : "device_vitals";
    await addObservation({ source: { kind, ...device }, observedAt, type: "vital", nightDate, payload });
  }
  if (inBed !== undefined && !(await isPresenceKnown(reading, nightDate, inBed))) {
    const source = { kind: "device_radar_realtime", ...device } as const;
    await addObservation({ source, observedAt, type: "bed_presence", nightDate, payload: { inBed } });
  }
}
