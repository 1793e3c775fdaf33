import { isWebPreview } from "@/core/buildSettings";
import { subscribeAccelerometer } from "@/platform/accelerometer";

export interface ShakeDetectorOptions {
  /** The least change between two readings that counts as a jolt, in units of the earth's pull. */
  jerkThreshold?: number;
  requiredJerks?: number;
  /** How long a jolt counts. */
  windowMs?: number;
  cooldownMs?: number;
  updateIntervalMs?: number;
}

/** Answers how to stop listening. */
export function subscribeShake(onShake: () => void, options: ShakeDetectorOptions = {}): () => void {
  const { jerkThreshold = 1.1, requiredJerks = 2, windowMs = 550, cooldownMs = 2800, updateIntervalMs = 80 } = options;
  if (isWebPreview) return () => undefined;
  let magnitude = 1;
  let jolts: number[] = [];
  let shakenAt = 0;
  return subscribeAccelerometer(updateIntervalMs, ({ x, y, z }) => {
    const now = Date.now();
    const before = magnitude;
    magnitude = Math.hypot(x, y, z);
    if (Math.abs(magnitude - before) < jerkThreshold) return;
    jolts = [...jolts, now].filter((at) => now - at <= windowMs);
    if (jolts.length < requiredJerks || now - shakenAt < cooldownMs) return;
    shakenAt = now;
    jolts = [];
    onShake();
  });
}
