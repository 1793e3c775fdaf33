import type { SensorData } from "@/features/nights/deviceCore/contract/types";
import { sessionVitals } from "@/features/nights/deviceCore/contract/vitals";
import type { CrpSleepSummary } from "@/platform/crpModule.types";
import { crpNative } from "./crpNative";
import { getFirmwareVersion } from "./firmware";
import { CRP_RING } from "./kinds";
import type { HeldVitals } from "./vitals";

/** "" while no ring is linked. */
export const getMac = (): string => (crpNative.isConnectedSync() ? (crpNative.getVitals().mac ?? "") : "");

export const hasSleep = ({ totalMinutes = 0, history = [] }: CrpSleepSummary): boolean =>
  totalMinutes > 0 || history.length > 0;

/** The summary is that of the newest night, and only the history knows when that was. */
function timesOf({ history = [] }: CrpSleepSummary): Record<string, number | undefined> {
  const [latest] = [...history].sort((a, b) => (b.endTimeMs ?? 0) - (a.endTimeMs ?? 0));
  return {
    sleepStartTimeMs: latest?.startTimeMs,
    sleepEndTimeMs: latest?.endTimeMs,
    sleepDayMs: latest?.sleepDayMs,
  };
}

function sleepOf(summary: CrpSleepSummary): SensorData["sleep"] {
  const { totalMinutes = 0, deepMinutes = 0, lightMinutes = 0, remMinutes = 0, awakeMinutes = 0, score } = summary;
  const stage = deepMinutes >= lightMinutes ? "deep" : "light";
  return { stage, deepMinutes, lightMinutes, remMinutes, awakeMinutes, totalMinutes, score };
}

/** A reading that tells these values and nothing else: what it lacks stays as it was known. */
export function bodyReading(told: HeldVitals): SensorData {
  const { stress, measured, fromMonitor, vitalsAt, vitalTimes, ...vitals } = told;
  const { battery, charging } = crpNative.getVitals();
  const mac = getMac();
  const extra = { stress: stress || undefined, measured, fromMonitor, vitalsAt, vitalTimes };
  return {
    deviceId: mac,
    adapterId: CRP_RING,
    timestamp: Date.now(),
    vitals: sessionVitals(vitals),
    device: { battery, charging, mac, firmwareVersion: getFirmwareVersion() || undefined },
    extra: Object.fromEntries(Object.entries(extra).filter(([, value]) => value !== undefined)),
  };
}

/** All that is known of the ring, with the last night that it told. */
export function wholeReading(night: CrpSleepSummary): SensorData {
  const body = bodyReading(crpNative.getVitals());
  const steps = crpNative.getSteps();
  return {
    ...body,
    ...(steps !== undefined && { activity: { steps } }),
    ...((night.totalMinutes ?? 0) > 0 && { sleep: sleepOf(night), extra: { ...body.extra, ...timesOf(night) } }),
  };
}
