import { createLog } from "@/core/log";
import type { LiveSensorSnapshot, SensorData } from "../../contract/types";
import { getMeasureStore, type MeasuredVitals } from "../receivers";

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

/** No device takes a blood pressure unasked. */
const sourceOf = ({ isAsked }: SensorData, { sbp }: MeasuredVitals) => (isAsked || sbp ? "measure" : "sync");

export function storeMeasurement(reading: SensorData, vitals: MeasuredVitals, measuredAt: number): void {
  const { adapterId, deviceId } = reading;
  const session = { adapterId, deviceId, vitals, source: sourceOf(reading, vitals), measuredAt } as const;
  start("measurement", getMeasureStore()?.persistMeasureSession(session));
}
