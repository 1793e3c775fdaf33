import type { DeviceRef } from "../contract/types";

/** What one measurement brought; absent values were not measured. */
export interface MeasuredVitals {
  heartRate?: number;
  breathRate?: number;
  spo2?: number;
  hrv?: number;
  temperature?: number;
  stress?: number;
  sbp?: number;
  dbp?: number;
}

export interface NewMeasureSession extends DeviceRef {
  vitals: MeasuredVitals;
  /** "measure" for what the user measured, "sync" for what devices tell by themselves. */
  source: "measure" | "sync";
  measuredAt: number;
}

/** The feature that keeps measurements stands above this one. */
export interface MeasureStore {
  persistMeasureSession(session: NewMeasureSession): Promise<unknown>;
  /** Newest first. */
  getMeasureHistory(options: { deviceId: string; limit: number }): Promise<readonly { vitals: MeasuredVitals }[]>;
}

let store: MeasureStore | null = null;
export function registerMeasureStore(next: MeasureStore): void {
  store = next;
}
export const getMeasureStore = (): MeasureStore | null => store;
