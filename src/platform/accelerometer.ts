import { Accelerometer } from "expo-sensors";

/** In units of the earth's pull. */
export interface Acceleration {
  x: number;
  y: number;
  z: number;
}

export function subscribeAccelerometer(intervalMs: number, listener: (reading: Acceleration) => void): () => void {
  Accelerometer.setUpdateInterval(intervalMs);
  const subscription = Accelerometer.addListener(({ x, y, z }) => listener({ x, y, z }));
  return () => subscription.remove();
}
