import { Accelerometer } from "expo-sensors";
import type { Acceleration } from "./accelerometer.types";

/** Asks the user where the phone wants that; answers whether the sensor may be read. */
export async function askForAccelerometer(): Promise<boolean> {
  if (!(await Accelerometer.isAvailableAsync())) return false;
  return (await Accelerometer.requestPermissionsAsync()).granted;
}

/** The phone has one interval for all who listen: the newest holds. */
export function subscribeAccelerometer(intervalMs: number, listener: (reading: Acceleration) => void): () => void {
  Accelerometer.setUpdateInterval(intervalMs);
  const subscription = Accelerometer.addListener(({ x, y, z }) => listener({ x, y, z }));
  return () => subscription.remove();
}
