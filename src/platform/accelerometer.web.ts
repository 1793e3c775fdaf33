/*
 * Answers both accelerometer functions from the simulated phone, which is not told the interval
 * asked for.
 */
import { phone } from "@simulator/phone";
import type { Acceleration } from "./accelerometer.types";

export const askForAccelerometer = async (): Promise<boolean> => phone.accelerometer.isAllowed;
export const subscribeAccelerometer = (_intervalMs: number, listener: (reading: Acceleration) => void) =>
  phone.accelerometer.subscribe(listener);
