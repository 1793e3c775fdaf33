import type { DeviceModule, DeviceSleepNight, ModuleLinkEvent, SleepMinutes } from "./deviceModule.types";

export interface CrpVitals {
  mac?: string;
  heartRate?: number;
  spo2?: number;
  hrv?: number;
  stress?: number;
  temperature?: number;
  /** Percent. */
  battery?: number;
  charging?: boolean;
  wearing?: boolean;
  /** The values come from a measurement on demand. */
  measured?: boolean;
  /** They come from the ring's own monitoring. */
  fromMonitor?: boolean;
}

export interface CrpBandData {
  heartRate?: number;
  spo2?: number;
  hrv?: number;
  stress?: number;
  temperature?: number;
  battery?: number;
  wearing?: boolean;
  /** Since midnight. */
  steps?: number;
}

export interface CrpSleepSummary extends SleepMinutes {
  score?: number;
  /** The nights that the ring keeps, with their times. */
  history?: DeviceSleepNight[];
}

/** What the ring needs to know of its wearer to count steps and calories. */
export interface CrpUserInfo {
  height: number;
  weight: number;
  age: number;
  /** 1 for a man. */
  gender: 0 | 1;
  stepsLength: number;
}

export type CrpMonitor = "heartRate" | "bloodOxygen" | "hrv" | "stress" | "temp";
export type CrpTimingMonitorState = Record<CrpMonitor, boolean>;

export type CrpDay = "today" | "yesterday";

/** A day at fixed intervals; 0 where nothing was measured. */
export interface CrpTimingSeries {
  day: CrpDay;
  startTimeMs?: number;
  intervalMinutes?: number;
  values: number[];
}

export interface CrpBattery {
  battery: number;
  charging: boolean;
}

export interface CrpFirmwareUpdateInfo {
  hasUpdate?: boolean;
  currentVersion?: string;
  newVersion?: { version?: string };
}

export interface CrpOtaProgress {
  /** "completed", "error" and "aborted" end the upgrade. */
  phase?: string;
  percent?: number;
  message?: string;
}

/** 1 is a walk, 2 a run. */
export type CrpWorkoutType = number;

export interface CrpWorkoutRecord {
  type?: CrpWorkoutType;
  startTimeMs?: number;
}

export interface CrpWorkoutDetail extends CrpWorkoutRecord {
  validTimeSec?: number;
  /** Metres. */
  distance?: number;
  calories?: number;
}

export interface CrpDailyWorkoutDetail {
  type?: CrpWorkoutType;
  startDateMs?: number;
  steps?: number;
  calories?: number;
}

export interface CrpEvents {
  onScanResult: { mac?: string; name?: string; rssi?: number };
  onConnectionStateChange: ModuleLinkEvent;
  onVitalsUpdate: CrpVitals;
  onStepsUpdate: { steps?: number };
  onSleepData: CrpSleepSummary;
  onSleepNightBatch: { mac?: string; nights?: DeviceSleepNight[] };
  onOtaProgress: CrpOtaProgress;
}

type FetchHistory = (day: CrpDay) => Promise<CrpTimingSeries>;
/** What is measured comes with the answer, or as an `onVitalsUpdate` with `measured` before it. */
type Measure = () => Promise<CrpVitals | null>;

/** The smart ring's SDK. It refuses a read during another one with "BUSY" or "already in progress". */
export interface CrpModule extends DeviceModule<CrpEvents> {
  startScan?(timeoutMs: number): Promise<unknown>;
  stopScan?(): Promise<unknown>;
  /** Begins the link; it stands with an `onConnectionStateChange`. */
  connect?(mac: string): Promise<unknown>;
  disconnect?(): Promise<unknown>;
  setUserInfo?(info: CrpUserInfo): Promise<unknown>;
  queryBattery?(): Promise<CrpBattery>;

  refreshBandData?(): Promise<CrpBandData>;
  syncSleep?(): Promise<CrpSleepSummary>;
  fetchTimingHeartRateHistory?: FetchHistory;
  fetchTimingSpO2History?: FetchHistory;
  fetchTimingHrvHistory?: FetchHistory;
  fetchTimingStressHistory?: FetchHistory;
  fetchTimingTempHistory?: FetchHistory;

  measureHeartRate?: Measure;
  measureSpO2?: Measure;
  measureStress?: Measure;
  measureTemperature?: Measure;
  /** The last argument is the SDK's own. */
  setTimingMonitor?(kind: CrpMonitor, isOn: boolean, mode: number): Promise<unknown>;
  getTimingMonitorState?(): Promise<Partial<CrpTimingMonitorState>>;

  queryFirmwareVersion?(): Promise<{ version?: string }>;
  checkFirmwareUpdate?(): Promise<CrpFirmwareUpdateInfo>;
  /** False when it doesn't begin; its progress comes as `onOtaProgress`, also over a restart of the ring. */
  startFirmwareUpgrade?(): Promise<unknown>;
  abortFirmwareUpgrade?(): Promise<unknown>;

  fetchSupportedWorkoutTypes?(): Promise<{ types?: CrpWorkoutType[] }>;
  fetchWorkoutHistory?(): Promise<{ records?: CrpWorkoutRecord[] }>;
  fetchWorkoutDetail?(index: number): Promise<CrpWorkoutDetail>;
  fetchDailyWorkouts?(): Promise<{ sessions?: unknown[] }>;
  fetchDailyWorkoutDetail?(index: number): Promise<CrpDailyWorkoutDetail>;
  startWorkout?(type: CrpWorkoutType): Promise<unknown>;
  setWorkoutState?(state: string): Promise<unknown>;
}
