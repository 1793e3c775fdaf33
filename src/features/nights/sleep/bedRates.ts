import { asNumber } from "@/core/read";
import { isQelMqttAdapter } from "@/features/nights/devices/deviceIds";
import { getObservationsForNight } from "./observationStore";
import type { SleepNight } from "./types";

/**
 * The night with the mean heart and breathing rate that its bed told beside it. Beds only: a ring hands in the rate of the
 * moment at which it is read.
 */
export function withBedRates(night: SleepNight): SleepNight {
  const { adapterId = "", deviceId } = night.fieldSources?.sleepStages ?? {};
  if (!isQelMqttAdapter(adapterId)) return night;
  const told = getObservationsForNight(night.nightDate).find(
    ({ id, source }) => id.startsWith("sleep_vital:") && source.adapterId === adapterId && source.deviceId === deviceId,
  )?.payload;
  if (!told) return night;
  return {
    ...night,
    avgHeartRate: night.avgHeartRate ?? asNumber(told.heartRate),
    avgBreathRate: night.avgBreathRate ?? asNumber(told.breathRate),
    fieldSources: { vitals: { adapterId, deviceId }, ...night.fieldSources },
  };
}
