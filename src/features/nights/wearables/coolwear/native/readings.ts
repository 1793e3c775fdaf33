import type { SensorData } from "@/features/nights/deviceCore/contract/types";
import { sanitizeSleepStages } from "@/features/nights/sleep/sleepMinutes";
import type { CoolWearSleepSummary } from "@/platform/coolwearModule.types";
import type { DeviceSleepNight } from "@/platform/deviceModule.types";
import { bodyReading, withExtra } from "../readings";
import { estimateSleepMinutesFromStages, spanOfLastSleep } from "../sleepStages";
import type { HeldValues } from "../wearer";
import { coolwearNative } from "./coolwearNative";

const STAGE_LABELS: Readonly<Record<string, string>> = { awake: "清醒", light: "浅睡", deep: "深睡", rem: "REM" };

/** "" while no device is linked. */
export const getMac = (): string => (coolwearNative.isConnected() ? coolwearNative.getMac() : "");

export const minutesOf = ({ totalMinutes, stages }: CoolWearSleepSummary = {}): number =>
  totalMinutes ?? estimateSleepMinutesFromStages(stages) ?? 0;

const endOf = ({ endTimeMs, sleepDayMs }: DeviceSleepNight) => endTimeMs ?? sleepDayMs ?? 0;

/** The summary is that of the newest night. Its times stand in the device's memory, else its stages tell them. */
function timesOf({ stages }: CoolWearSleepSummary, history: readonly DeviceSleepNight[]) {
  const [first, ...others] = history;
  if (!first) return spanOfLastSleep(stages);
  const { startTimeMs, endTimeMs, sleepDayMs } = others.reduce(
    (latest, night) => (endOf(night) >= endOf(latest) ? night : latest),
    first,
  );
  return { sleepStartTimeMs: startTimeMs, sleepEndTimeMs: endTimeMs, sleepDayMs };
}

/** A reading of these values alone. */
export const readingOf = (adapterId: string, values: HeldValues & { steps?: number }): SensorData =>
  bodyReading(adapterId, { ...coolwearNative.held.getFacts(), mac: getMac() }, values);

/** The reading with the device's last night, if it has told one; `history`: with all that it keeps. */
export function withNight(reading: SensorData, { history = false } = {}): SensorData {
  const { sleep = {}, sleepHistory = [] } = coolwearNative.held.getNight();
  const told = history && sleepHistory.length ? withExtra(reading, { sleepHistory }) : reading;
  const totalMinutes = minutesOf(sleep);
  if (totalMinutes <= 0) return told;
  const { stage = "light", deepMinutes = 0, lightMinutes = 0, remMinutes = 0, awakeMinutes = 0 } = sleep;
  return {
    ...withExtra(told, {
      sleepStageLabel: STAGE_LABELS[stage] ?? stage,
      sleepStages: sanitizeSleepStages(sleep.stages),
      ...timesOf(sleep, sleepHistory),
    }),
    sleep: { stage, deepMinutes, lightMinutes, remMinutes, awakeMinutes, totalMinutes },
  };
}

/** All that is known of the device and its wearer. */
export const wholeReading = (adapterId: string): SensorData =>
  readingOf(adapterId, { ...coolwearNative.held.getBody(), steps: coolwearNative.held.getSteps() });
