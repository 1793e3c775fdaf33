import { asFlag, asNumber } from "@/core/read";
import { isOmeRadarAdapter } from "@/features/nights/devices/deviceIds";
import type { SensorData } from "@/features/nights/devices/types";
import { getNightDateFromIso } from "../nightDate";
import { addObservation } from "../observationStore";
import { isoOf } from "./observationKey";

const VITAL_DEDUPE_WINDOW_MS = 120_000;
/** By device: when its vitals were last stored, and which. */
const lastVitals = new Map<string, { at: number; signature: string }>();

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

/** Unchanged vitals are stored every two minutes at most; devices send them every few seconds. */
function admits({ adapterId, deviceId }: SensorData, payload: Record<string, unknown>): boolean {
  const device = `${adapterId}:${deviceId || "unknown"}`;
  const signature = JSON.stringify(payload);
  const last = lastVitals.get(device);
  const now = Date.now();
  if (last?.signature === signature && now - last.at < VITAL_DEDUPE_WINDOW_MS) return false;
  lastVitals.set(device, { at: now, signature });
  return true;
}

function readInBed({ extra }: SensorData): boolean | undefined {
  const numeric = asNumber(extra?.inBed) ?? asNumber(extra?.isBed);
  return asFlag(extra?.inBed) ?? (numeric === 1 ? true : numeric === 0 ? false : undefined);
}

/** One live reading of a connected device: its vitals, and whether somebody lies in bed. */
export async function ingestDeviceSensorSnapshot(reading: SensorData): Promise<void> {
  const { adapterId, deviceId, timestamp } = reading;
  const observedAt = isoOf(timestamp);
  const nightDate = getNightDateFromIso(observedAt);
  const device = { adapterId, ...(deviceId && { deviceId }) };
  const payload = buildVitalPayload(reading);
  const inBed = readInBed(reading);
  if (payload && admits(reading, payload)) {
    const kind = isOmeRadarAdapter(adapterId) ? "device_radar_realtime" : "device_vitals";
    await addObservation({ source: { kind, ...device }, observedAt, type: "vital", nightDate, payload });
  }
  if (inBed !== undefined) {
    const source = { kind: "device_radar_realtime", ...device } as const;
    await addObservation({ source, observedAt, type: "bed_presence", nightDate, payload: { inBed } });
  }
  // TODO(sound): feed the reading to the sleep-sound automation
}
