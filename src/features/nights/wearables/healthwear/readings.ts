import type { SensorData } from "@/features/nights/deviceCore/contract/types";
import { sessionVitals } from "@/features/nights/deviceCore/contract/vitals";
import type { DeviceSleepNight } from "@/platform/deviceModule.types";
import { healthwearNative } from "./healthwearNative";
import { HEALTHWEAR_BAND } from "./kinds";
import type { HeldVitals } from "./vitals";

/** "" while no band is linked. */
export const getMac = (): string =>
  healthwearNative.isConnectedSync() ? (healthwearNative.getVitals().mac ?? "") : "";

const known = (fields: Record<string, unknown>): Record<string, unknown> =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined));

/** A reading that tells these values and nothing else: what it lacks stays as it was known. */
export function bodyReading({ stress, sbp, dbp, steps, vitalsAt, vitalTimes, ...told }: HeldVitals): SensorData {
  const { battery, charging, firmwareVersion } = healthwearNative.getVitals();
  const mac = getMac();
  return {
    deviceId: mac,
    adapterId: HEALTHWEAR_BAND,
    timestamp: Date.now(),
    vitals: sessionVitals({ ...told, breathRate: told.respiratoryRate }),
    ...(steps !== undefined && { activity: { steps } }),
    device: { battery, charging, mac, firmwareVersion },
    extra: known({
      stress: stress ? Math.round(stress) : undefined,
      ...(sbp && dbp && { bloodPressure: `${sbp}/${dbp}`, sbp, dbp }),
      vitalsAt,
      vitalTimes,
    }),
  };
}

function sleepOf({ startTimeMs, endTimeMs, ...night }: DeviceSleepNight): Pick<SensorData, "sleep" | "extra"> {
  const { totalMinutes = 0, deepMinutes = 0, lightMinutes = 0, remMinutes = 0, awakeMinutes = 0 } = night;
  const stage = deepMinutes >= lightMinutes ? "deep" : "light";
  return {
    sleep: { stage, deepMinutes, lightMinutes, remMinutes, awakeMinutes, totalMinutes },
    extra: known({ sleepStartTimeMs: startTimeMs, sleepEndTimeMs: endTimeMs }),
  };
}

/** `nights`: those of the band's memory, where they were just asked for. */
export function withNight(
  reading: SensorData,
  night: DeviceSleepNight | null,
  nights?: DeviceSleepNight[],
): SensorData {
  if (!night) return reading;
  const { sleep, extra } = sleepOf(night);
  const history = nights?.length ? { sleepHistory: nights } : {};
  return { ...reading, sleep, extra: { ...reading.extra, ...extra, ...history } };
}

/** All that is known of the band and its wearer. */
export function wholeReading(): SensorData {
  const held = healthwearNative.getVitals();
  const body = bodyReading({ ...held, steps: healthwearNative.getSteps() });
  // The band keeps its last blood pressure for weeks: it is shown once its time is known, and only a new one counts as
  // measured.
  const { sbp: _sbp, dbp: _dbp, bloodPressure, ...extra } = body.extra ?? {};
  return { ...body, extra: { ...extra, ...(held.vitalTimes?.sbp && { bloodPressure }) } };
}
