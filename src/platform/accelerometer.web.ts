import { type Acceleration, phone } from "@simulator/phone";

export type { Acceleration } from "@simulator/phone";

export const askForAccelerometer = async (): Promise<boolean> => phone.accelerometer.isAllowed;
export const subscribeAccelerometer = (_intervalMs: number, listener: (reading: Acceleration) => void) =>
  phone.accelerometer.subscribe(listener);
