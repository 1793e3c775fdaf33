/*
 * Builds the reading of a device from the values it told: the body values pass through
 * sessionVitals, steps become an activity, and whatever else was given lands in extra. More extra
 * fields can be laid over a finished reading later, which gives a new object and leaves the old
 * one as it was.
 */
import type { SensorData } from "@/features/nights/deviceCore/contract/types";
import { sessionVitals } from "@/features/nights/deviceCore/contract/vitals";
import type { HeldValues } from "./wearer";

interface Told extends HeldValues {
  /** Since midnight. */
  steps?: number;
}

const known = (fields: Record<string, unknown>): Record<string, unknown> =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined));

/** A reading that tells these values and nothing else: what it lacks stays as it was known. */
export function bodyReading(
  adapterId: string,
  device: NonNullable<SensorData["device"]> & { mac: string },
  { steps, heartRate, spo2, hrv, temperature, ...extra }: Told,
): SensorData {
  return {
    deviceId: device.mac,
    adapterId,
    timestamp: Date.now(),
    vitals: sessionVitals({ heartRate, spo2, hrv, temperature }),
    ...(steps !== undefined && { activity: { steps } }),
    device,
    extra: known(extra),
  };
}

/**
 * On equal names the second argument wins, but its undefined fields are dropped first, so they
 * can't erase what the reading holds.
 */
export function withExtra(reading: SensorData, extra: Record<string, unknown>): SensorData {
  return { ...reading, extra: { ...reading.extra, ...known(extra) } };
}
