/*
 * Turns a bed snapshot into one sensor epoch, above all into a motion figure from 0.05 to 0.85.
 * Weight and airbags are judged against the previous reading, which is kept in module state, so
 * readings must come in order and from one bed at a time. On a change of bed forgetPillowReadings
 * has to run first, or the next comparison mixes two beds.
 */
import type { QelSnapshot } from "@/features/nights/beds/qel/snapshot";
import { isMoving } from "./sleepWindows";
import type { SensorEpoch } from "./types";

type Pressures = readonly [left: number, right: number];

const STILL = 0.05;
const BAGS = [1, 2, 3, 4, 5, 6, 7, 8].map((number) => `bag${number}`);
const SNORE_FIELDS = ["snoreL", "snoreR", "sleepSnoreL", "sleepSnoreR"];

let lastPressures: Pressures | null = null;
let lastBags: readonly number[] = [];

/** What another bed felt says nothing of this one. */
export function forgetPillowReadings(): void {
  lastPressures = null;
  lastBags = [];
}

/**
 * A summed shift of 150 gives 0.35 + 150 / 500 = 0.65 for the weight, but about 0.54 for the
 * airbags with their divisor of 800. Above 120 the result passes the 0.35 from which isMoving
 * reports movement; 0.25 stays below it.
 */
function motionOfChange(before: readonly number[], now: readonly number[], divisor: number): number {
  const change = now.reduce((sum, value, index) => sum + Math.abs(value - (before[index] ?? value)), 0);
  if (change > 120) return Math.min(0.85, 0.35 + change / divisor);
  return change > 50 ? 0.25 : STILL;
}

/** How much somebody moves: the bed's count of movements, else how the weight has shifted since the last reading. */
export function calculatePillowMotion(
  count: number,
  left: number | undefined,
  right: number | undefined,
  before = lastPressures,
): number {
  const now: Pressures | null = left === undefined || right === undefined ? null : [left, right];
  // The default for before was read on entry, so it still holds the older pair. The new pair is
  // stored even when the count decides.
  if (now) lastPressures = now;
  if (count > 0) return count >= 2 ? 0.75 : 0.55;
  return before && now ? motionOfChange(before, now, 500) : STILL;
}

function airbagMotion(bags: readonly number[]): number {
  const before = lastBags;
  if (bags.length) lastBags = bags;
  // Absent bags are left out of the list, so with another length the same index could mean another
  // bag.
  return bags.length >= 2 && before.length === bags.length ? motionOfChange(before, bags, 800) : STILL;
}

const positive = (value: number | undefined) => (value !== undefined && value > 0 ? value : undefined);

type Felt = Pick<QelSnapshot, "inBed" | "heartRate" | "breathRate" | "numbers">;

export function buildEpochFromPillowSnapshot(sn: string, felt: Felt, timestamp = Date.now()): SensorEpoch {
  const { inBed = false, heartRate, breathRate, numbers } = felt;
  const { moving = 0, movingL = 0, movingR = 0, pressureLeft, pressureRight, sleepSnoreCount, sleepDb } = numbers;
  const count = numbers.moving === undefined ? Number(movingL > 0 || movingR > 0) : moving;
  const bags = BAGS.flatMap((name) => numbers[name] ?? []);
  // Out of bed neither helper runs, so the stored readings stay those of the last time in bed.
  const motion = inBed ? Math.max(calculatePillowMotion(count, pressureLeft, pressureRight), airbagMotion(bags)) : 0.1;
  const epoch: SensorEpoch = {
    timestamp,
    inBed,
    motion,
    heartRate: inBed ? positive(heartRate) : undefined,
    breathRate: inBed ? positive(breathRate) : undefined,
    snoreCount: sleepSnoreCount ?? positive(SNORE_FIELDS.filter((name) => (numbers[name] ?? 0) > 0).length),
    snoreDb: sleepDb,
    source: "pillow_mqtt",
    sn,
  };
  return { ...epoch, moving: inBed && (count > 0 || isMoving(epoch)) };
}
