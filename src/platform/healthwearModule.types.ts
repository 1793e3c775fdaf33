import type { DeviceModule, DeviceSleepNight, ModuleLinkEvent } from "./deviceModule.types";

export interface HealthWearVitals {
  mac?: string;
  heartRate?: number;
  spo2?: number;
  hrv?: number;
  temperature?: number;
  stress?: number;
  /** Blood pressure in mmHg, systolic and diastolic. */
  sbp?: number;
  dbp?: number;
  /** Breaths a minute. */
  respiratoryRate?: number;
  /** Since midnight. */
  steps?: number;
  /** Percent. */
  battery?: number;
  charging?: boolean;
  firmwareVersion?: string;
}

/** What this very band can do beside heart rate, oxygen, steps and sleep. */
export interface HealthWearCapabilityFlags {
  hrv?: boolean;
  temperature?: boolean;
  stress?: boolean;
  bloodPressure?: boolean;
  ecg?: boolean;
  ota?: boolean;
}

/** The newest night, and those that the band keeps. */
export interface HealthWearSleepSummary extends DeviceSleepNight {
  mac?: string;
  sleepHistory?: DeviceSleepNight[];
}

/** Everything that the band has recorded. Values may stand in `latest` instead, and numbers may be texts. */
export type HealthWearRawHistory = Record<string, unknown>;

/** 0 is the left hand. */
export type EcgHand = 0 | 1;

/** What the band concludes from an ECG. */
export interface EcgStopReport {
  /** Raw samples that the band took. */
  sampleCount?: number;
  /** "insufficient" and "partial" are no whole conclusion. */
  aiStatus?: string;
  heartRate?: number;
  /** The heart rate under its other name. */
  heart?: number;
  hrv?: number;
  /** The band's code of the rhythm. */
  qrstype?: number;
  atrialFibrillation?: boolean;
  hrvNorm?: number;
  /** Index of stress. */
  pressure?: number;
  bodyIndex?: number;
  heavyLoad?: number;
  respiratoryRate?: number;
  sympatheticParasympathetic?: number;
}

/** An ECG in the band's memory. Its place in the list is what it is downloaded by. */
export interface EcgBandRecord {
  startTimeMs?: number;
  /** The band's own number of it. */
  collectSN?: number | string;
}

export interface HealthWearEvents {
  onScanResult: { mac?: string; name?: string; rssi?: number; battery?: number };
  onConnectionStateChange: ModuleLinkEvent;
  onVitalsUpdate: HealthWearVitals;
  onSleepData: HealthWearSleepSummary;
  onHealthHistorySync: HealthWearRawHistory;
  onCapabilitiesUpdate: HealthWearCapabilityFlags | null;
  /** A list, or something with a length. */
  onEcgWaveform: { samples?: ArrayLike<number> } | null;
  onEcgContactStatus: { contactOk?: boolean };
  onEcgLiveMetrics: { heartRate?: number };
}

/** The band's SDK. What went wrong stands as a code in the message: "BUSY", "NOT_CONNECTED", "ECG_TIMEOUT". */
export interface HealthWearModule extends DeviceModule<HealthWearEvents> {
  startScan?(timeoutMs: number): Promise<unknown>;
  stopScan?(): Promise<unknown>;
  /** Begins the link; it stands with an `onConnectionStateChange`. */
  connect?(mac: string): Promise<unknown>;
  disconnect?(): Promise<unknown>;
  getDeviceCapabilities?(): Promise<HealthWearCapabilityFlags | null>;

  refreshBandData?(): Promise<HealthWearVitals | null>;
  syncAllHealthData?(): Promise<HealthWearRawHistory | null>;
  runMeasurement?(kind: string): Promise<HealthWearVitals | null>;
  syncSleep?(): Promise<HealthWearSleepSummary | null>;

  setEcgHandWear?(hand: EcgHand): Promise<unknown>;
  /** Answers once the band measures; its samples come as `onEcgWaveform`. */
  startEcg?(): Promise<unknown>;
  stopEcg?(): Promise<EcgStopReport | null>;
  listEcgRecords?(): Promise<{ records?: EcgBandRecord[] } | null>;
}

/** 1 is a walk, 2 a run, 3 a ride. */
export type HealthWearSport = 1 | 2 | 3;

export interface HealthWearExtendedEvents {
  onOtaProgress: { progress?: number };
}

/** The second half of the band's SDK. True from a command means that the band took it. */
export interface HealthWearExtendedModule extends Pick<DeviceModule<HealthWearExtendedEvents>, "addListener"> {
  setHeartMonitor?(isOn: boolean, everyMinutes: number): Promise<boolean>;
  setTemperatureMonitor?(isOn: boolean, everyMinutes: number): Promise<boolean>;
  /** The band warns above so many beats a minute. */
  setHeartAlarm?(isOn: boolean, bpm: number): Promise<boolean>;
  /** The band warns below so many per cent. */
  setSpo2Alarm?(isOn: boolean, percent: number): Promise<boolean>;
  setTemperatureAlarm?(isOn: boolean, celsius: number): Promise<boolean>;
  setStepGoal?(steps: number): Promise<boolean>;
  setSleepGoal?(minutes: number): Promise<boolean>;
  setUserProfile?(profile: object): Promise<boolean>;
  /** The band vibrates, so that it can be found. */
  findDevice?(): Promise<boolean>;
  getMeasurementFunction?(): Promise<{ code?: number; bytes?: number[] } | null>;
  startBloodMeasurement?(options: object): Promise<unknown>;

  /** The first argument is the SDK's own: 1 begins. */
  appRunMode?(start: 1, sport: HealthWearSport): Promise<boolean>;
  appRunModeEnd?(sport: HealthWearSport): Promise<boolean>;

  /** The band demands new firmware. */
  isForceOta?(): Promise<boolean>;
  setOtaMode?(isOn: boolean): Promise<unknown>;
  /**
   * Upgrades the band with a file on the phone; answers when the upgrade is done, and may never answer once the band
   * has restarted.
   */
  startOtaUpgrade?(path: string): Promise<unknown>;

  downloadEcgRecord?(index: number): Promise<{ samples?: number[]; sampleCount?: number } | null>;
  /** The diagnosis of the record that was downloaded last. */
  getEcgAiDiagnosis?(): Promise<EcgStopReport | null>;
  deleteEcgRecord?(record: number | string): Promise<boolean>;
}
