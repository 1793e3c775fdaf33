/*
 * Builds the keys and ISO times for storing readings, so that what a device repeats of one night
 * meets the same key.
 */
import { normalizeBleMac } from "@/features/nights/devices/deviceIds";
import type { NightDate } from "../types";

/** A device's id as keys and matches use it. */
export const comparableDeviceId = (deviceId: string | undefined): string => normalizeBleMac(deviceId) || deviceId || "";

export const sleepObservationKey = (
  kind: string,
  adapterId: string,
  deviceId: string | undefined,
  nightDate: NightDate,
): string => `${kind}:${adapterId}:${comparableDeviceId(deviceId) || "unknown"}:${nightDate}`;

/**
 * Zero counts as no time, like undefined, and gives the present moment.
 */
const isoOf = (at: number | undefined) => new Date(at || Date.now()).toISOString();

export { isoOf };
