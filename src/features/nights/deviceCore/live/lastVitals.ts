import { asNumber, asRecord } from "@/core/read";
import { createStoredFamily } from "@/core/storedFamily";
import { kv } from "@/platform/kv";
import type { DeviceRef, SensorData } from "../contract/types";
import { plausibleHeartRate, plausibleHrv, plausibleSpo2, plausibleTemperature } from "../contract/vitals";
import { sensorDeviceKey } from "../session";

type Vitals = NonNullable<SensorData["vitals"]>;

/** What each device measured last, for the next opening of its page. */
const lastVitals = createStoredFamily<Vitals | null>({
  prefix: "lastMeasureVitals:",
  follows: "account",
  storage: kv,
  empty: () => null,
  decode(stored) {
    const vitals = asRecord(stored);
    return (
      vitals && {
        heartRate: plausibleHeartRate(asNumber(vitals.heartRate)),
        spo2: plausibleSpo2(asNumber(vitals.spo2)),
        hrv: plausibleHrv(asNumber(vitals.hrv)),
        temperature: plausibleTemperature(asNumber(vitals.temperature)),
      }
    );
  },
});

/** The values are on screen: a failed write harms nothing. */
export function rememberVitals(device: DeviceRef, vitals: Vitals): void {
  const id = sensorDeviceKey(device);
  // Devices send the same values again every few seconds.
  const isKnown = (last: Vitals | null) => JSON.stringify(last) === JSON.stringify(vitals);
  if (id) void lastVitals(id).change((last) => (isKnown(last) ? last : vitals));
}

export const recallVitals = (device: DeviceRef): Promise<Vitals | null> => lastVitals(sensorDeviceKey(device)).load();
