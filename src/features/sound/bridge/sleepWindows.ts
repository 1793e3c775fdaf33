import { mean } from "@/core/mean";
import { localClock } from "@/core/time";
import type { SensorEpoch } from "./types";

export const BED_PRESENCE_AUTO_PLAY_EPOCHS = 4;
const CALM = 0.15;
const STIRRED = 0.35;
const SNORE_DB = 45;

/** From 21:00 to 09:00 on the phone's clock the sounds follow the sleeper. */
export function isNightSleepWindow(at = Date.now()): boolean {
  const { hour } = localClock(at);
  return hour >= 21 || hour < 9;
}

/** From 22:30 on, whoever lies down means to sleep. */
export function isBedtimeAutoPlayWindow(at = Date.now()): boolean {
  const { hour, minute } = localClock(at);
  return hour > 22 || (hour === 22 && minute >= 30) || hour < 9;
}

interface Part {
  inBed: number;
  motion: number;
}

/** The share in bed and the mean motion of the newest so many; null while there are fewer. */
function measureLast(epochs: readonly SensorEpoch[], count: number): Part | null {
  if (epochs.length < count) return null;
  const last = epochs.slice(-count);
  // Three times 0.35 is a little less than 1.05 to a computer.
  const meanOf = (values: number[]) => Number(mean(values).toFixed(6));
  return { inBed: meanOf(last.map(({ inBed }) => Number(inBed))), motion: meanOf(last.map(({ motion }) => motion)) };
}

export function hasFallenAsleep(epochs: readonly SensorEpoch[]): boolean {
  const last = measureLast(epochs, 15);
  return last !== null && last.inBed >= 0.85 && last.motion < CALM;
}

export function hasWoken(epochs: readonly SensorEpoch[]): boolean {
  const last = measureLast(epochs, 3);
  return last !== null && last.inBed === 1 && last.motion >= STIRRED;
}

export function hasFallenAsleepAgain(epochs: readonly SensorEpoch[]): boolean {
  const last = measureLast(epochs, 6);
  return last !== null && last.inBed === 1 && last.motion < CALM;
}

export const countTrailingInBedEpochs = (epochs: readonly SensorEpoch[]): number =>
  epochs.length - 1 - epochs.findLastIndex(({ inBed }) => !inBed);

export const isSnoring = ({ snoreDb = 0, snoreCount = 0 }: Pick<SensorEpoch, "snoreDb" | "snoreCount">): boolean =>
  snoreDb >= SNORE_DB || snoreCount > 0;

export const isMoving = ({ moving, motion }: SensorEpoch): boolean => moving === true || motion >= STIRRED;
