import { asNumber, asRecord, parseJson } from "@/core/read";
import { kv } from "@/platform/kv";
import type { DeviceRef, SensorData } from "../contract/types";
import { plausibleHeartRate, plausibleHrv, plausibleSpo2, plausibleTemperature } from "../contract/vitals";
import { sensorDeviceKey } from "../session";

type Vitals = NonNullable<SensorData["vitals"]>;

const keyOf = (device: DeviceRef) => `lastMeasureVitals:${sensorDeviceKey(device)}`;

/** What was written last: devices send the same values again every few seconds. */
let written = "";

/** For the next opening of the device's page. The values are on screen: a failed write harms nothing. */
export function rememberVitals(device: DeviceRef, vitals: Vitals): void {
  const text = JSON.stringify(vitals);
  const entry = keyOf(device) + text;
  if (!sensorDeviceKey(device) || entry === written) return;
  written = entry;
  kv.setItem(keyOf(device), text).catch(() => {
    written = "";
  });
}

export async function recallVitals(device: DeviceRef): Promise<Vitals | null> {
  const stored = asRecord(parseJson((await kv.getItem(keyOf(device))) ?? ""));
  if (!stored) return null;
  const { heartRate, spo2, hrv, temperature } = stored;
  return {
    heartRate: plausibleHeartRate(asNumber(heartRate)),
    spo2: plausibleSpo2(asNumber(spo2)),
    hrv: plausibleHrv(asNumber(hrv)),
    temperature: plausibleTemperature(asNumber(temperature)),
  };
}
