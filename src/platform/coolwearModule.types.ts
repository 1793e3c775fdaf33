import type { DeviceModule, DeviceSleepNight, ModuleLinkEvent, SleepMinutes } from "./deviceModule.types";

export type CoolWearSleepStage = {
  /** Epoch seconds, from some devices milliseconds. */
  timestamp: number;
  /** 0 awake, 1 light, 2 deep, 3 REM. */
  status: number;
};

export interface CoolWearSleepSummary extends SleepMinutes {
  /** "awake", "light", "deep" or "rem": the last one. */
  stage?: string;
  stages?: CoolWearSleepStage[];
}

export interface CoolWearVitals {
  mac?: string;
  /** Percent; 0 when it wasn't told. */
  battery?: number;
  charging?: boolean;
  heartRate?: number;
  spo2?: number;
  hrv?: number;
  temperature?: number;
  /** Since midnight. */
  steps?: number;
  firmwareVersion?: string;
  fatigue?: number;
  fatigueLevel?: string;
  /** Stress, with a level that says "无效" when there is no result. */
  anxiety?: number;
  anxietyLevel?: string;
  sleep?: CoolWearSleepSummary;
  /** The nights that the device keeps, with their times. */
  sleepHistory?: DeviceSleepNight[];
}

export interface CoolWearEvents {
  onScanResult: {
    deviceId?: string;
    mac?: string;
    name?: string;
    rssi?: number;
    battery?: number;
    isCharging?: boolean;
  };
  /** A hint for the user. */
  onScanHint: { message: string };
  onConnectionStateChange: ModuleLinkEvent;
  onVitalsUpdate: CoolWearVitals;
  onMeasureComplete: CoolWearVitals;
  onBattery: { battery?: number; charging?: boolean };
  onSleepNightBatch: { mac?: string; nights?: DeviceSleepNight[] };
}

/** The necklace's and bracelet's SDK. A scan is answered when its time is over. */
export interface CoolWearModule extends DeviceModule<CoolWearEvents> {
  /** Rings and necklaces. */
  startOpenK6Scan?(timeoutMs: number): Promise<unknown>;
  /** The same scan under its older name. */
  startScan?(timeoutMs: number): Promise<unknown>;
  startOpenBraceletScan?(timeoutMs: number): Promise<unknown>;
  stopScan?(): Promise<unknown>;
  /** Begins the link; it stands with an `onConnectionStateChange`. */
  connect?(mac: string, name: string): Promise<unknown>;
  disconnect?(): Promise<unknown>;
  forceDisconnect?(): Promise<unknown>;

  /** The next two answer at once; what the device says reaches the snapshot a moment later. */
  requestDevInfo?(): Promise<unknown>;
  syncDevData?(): Promise<unknown>;
  getVitalsSnapshot?(): Promise<CoolWearVitals>;
  getCapabilities?(): Promise<{ hasTemperature?: boolean }>;
  /** Asks the device to go on watching sleep. */
  ensureSleepMonitoring?(): Promise<unknown>;
  /** Fails with "未收到睡眠数据" or "SLEEP_SYNC_TIMEOUT" while the device has no record. */
  requestSleepSync?(): Promise<CoolWearVitals>;

  /** Measurements answer what was measured, as far as it was. */
  startMeasure?(mode: "single" | "health"): Promise<CoolWearVitals>;
  requestStressMeasure?(): Promise<CoolWearVitals>;
}
