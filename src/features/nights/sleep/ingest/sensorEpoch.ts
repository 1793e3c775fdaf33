/*
 * Turns a live reading into one epoch of the sleeper and hands it to whoever subscribed. The
 * caller has already decided whether somebody lies in bed; the rest is gathered from the vitals,
 * the step count and the optional snapshot in the reading's extras. Nothing is stored here.
 */
import { createEmitter } from "@/core/emitter";
import { asNumber, asRecord, asText } from "@/core/read";
import type { SensorData } from "@/features/nights/devices/types";

/** What a sensor feels of the sleeper at one moment. */
export interface SensorEpoch {
  /** In epoch milliseconds. */
  timestamp: number;
  inBed: boolean;
  /** From 0, still, to 1. */
  motion: number;
  heartRate?: number;
  breathRate?: number;
  snoreDb?: number;
  snoreCount?: number;
  moving?: boolean;
  source?: "pillow_mqtt";
  sn?: string;
}

const epochs = createEmitter<[SensorEpoch]>();
/** Called with every live reading that knows whether somebody lies in bed. */
export const subscribeBedEpochs = epochs.subscribe;

/**
 * Without a snapshot only steps hint at motion: 0.4 with some, else 0.05. With one, steps are
 * ignored: moving 0 or missing gives 0.05, 1 gives 0.55, and 2 or more gives 0.75.
 */
function motionOf(moving: number | undefined, hasSnapshot: boolean, steps = 0): number {
  if (!hasSnapshot) return steps > 0 ? 0.4 : 0.05;
  return !moving || moving < 0 ? 0.05 : moving >= 2 ? 0.75 : 0.55;
}

export function tellBedEpoch({ adapterId, deviceId, timestamp, vitals, activity, extra }: SensorData, inBed: boolean) {
  const snapshot = asRecord(extra?.qelSnapshot);
  const numbers = asRecord(snapshot?.numbers) ?? {};
  const moving = asNumber(numbers.moving);
  epochs.emit({
    timestamp,
    inBed,
    motion: motionOf(moving, snapshot !== undefined, activity?.steps),
    heartRate: vitals?.heartRate,
    breathRate: vitals?.breathRate ?? asNumber(snapshot?.breathRate),
    snoreCount: asNumber(numbers.sleepSnoreCount),
    snoreDb: asNumber(numbers.sleepDb),
    moving: (moving ?? 0) > 0,
    ...(adapterId === "qel-ip" && { source: "pillow_mqtt" }),
    sn: asText(extra?.sn) ?? deviceId,
  });
}
