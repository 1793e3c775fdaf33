import { useEffect, useState } from "react";
import { createLog } from "@/core/log";
import type { DeviceRef } from "@/features/nights/devices/types";
import { nightsToldBy } from "@/features/nights/sleep/deviceRingSleep";
import { loadSleepNights } from "@/features/nights/sleep/nightStore";
import { loadObservations } from "@/features/nights/sleep/observationStore";
import { subscribeSleepData } from "@/features/nights/sleep/sleepRecords";
import { toldNight } from "@/features/nights/sleep/toldNight";
import type { SleepNight } from "@/features/nights/sleep/types";

const NONE: readonly SleepNight[] = [];
const log = createLog("DeviceSleepPanel");

/**
 * What is stored of this very device's nights, oldest first; null until it is read. Read again with every change of the
 * sleep data, and at a sync's end: a night of a second device changes none of them.
 */
export function useDeviceNights({ adapterId, deviceId }: DeviceRef, isSyncing: boolean): readonly SleepNight[] | null {
  const key = adapterId && deviceId && `${adapterId}:${deviceId}`;
  const [held, setHeld] = useState({ key: "", nights: NONE });
  // biome-ignore lint/correctness/useExhaustiveDependencies: a sync's end is a reason to read again
  useEffect(() => {
    if (!key) return;
    let isHere = true;
    const read = async () => {
      try {
        await Promise.all([loadObservations(), loadSleepNights()]);
      } catch (failure) {
        log.warn("load sleep night:", failure);
      }
      if (isHere) setHeld({ key, nights: nightsToldBy({ adapterId, deviceId }).map(toldNight) });
    };
    void read();
    const release = subscribeSleepData(() => void read());
    return () => {
      isHere = false;
      release();
    };
  }, [key, isSyncing]);
  return held.key === key ? held.nights : null;
}
