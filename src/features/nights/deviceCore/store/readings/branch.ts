import { createLog } from "@/core/log";
import type { LiveSensorSnapshot, SensorData } from "../../contract/types";
import { getMeasureStore, type NewMeasureSession } from "../receivers";

/** How one kind of device enters the snapshot, and who else hears of its readings. */
export interface ReadingBranch {
  merge(reading: SensorData, base: LiveSensorSnapshot): LiveSensorSnapshot;
  /** Called once the snapshot shows the reading; waits for nobody. */
  passOn(reading: SensorData): void;
}

const log = createLog("deviceStore");

/** Starts what nobody waits for. */
export function start(name: string, work: Promise<unknown> | undefined): void {
  work?.catch((failure: unknown) => log.warn(name, failure));
}

export const storeMeasurement = (
  { adapterId, deviceId }: SensorData,
  measurement: Omit<NewMeasureSession, "adapterId" | "deviceId">,
): void => start("measurement", getMeasureStore()?.persistMeasureSession({ adapterId, deviceId, ...measurement }));
