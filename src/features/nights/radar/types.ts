import type { RadarModuleVitals } from "@/platform/radarModule.types";

/** 0 nobody, 1 somebody, 11 still working it out, 21 a fault of the device. */
export type RadarPresenceCode = number;
/** 6 stayed too long, 7 odd vital signs, 14 a fall; anything else is no alarm. */
export type RadarAlarmCode = number;

/** What the linked radar last told, field by field; empty before its first reading. */
export interface RadarVitals extends RadarModuleVitals {
  inBed?: RadarPresenceCode;
  alarmType?: RadarAlarmCode;
}

/** Samples from 0 to 255, the oldest first. */
export interface RadarWaveform {
  mac: string;
  breathWave: number[];
  heartWave: number[];
  /** Epoch milliseconds. */
  timestamp: number;
}

export interface RadarLinkEvent {
  connected: boolean;
  mac?: string;
  /** Why a connect failed or the link was lost. */
  error?: string;
}

export interface RadarScanHit {
  mac: string;
  /** May be empty. */
  name: string;
  rssi?: number;
}

/** One packet of the radar. */
export type RadarBlePacket =
  | {
      kind: "vitals";
      vitals: {
        inBed: RadarPresenceCode;
        /** Absent when the radar has none. */
        breathRate?: number;
        heartRate?: number;
        movement: number;
        signal: number;
        alarmType: RadarAlarmCode;
      };
    }
  | { kind: "wave"; breath: number[]; heart: number[] }
  | { kind: "ignore" };

/** A radar's newest record in the cloud. Its maker may leave out any of it. */
export interface RadarLatest {
  heartRate?: number;
  respiratoryRate?: number;
  isbed?: RadarPresenceCode;
  /** The same under its other name. */
  isBed?: RadarPresenceCode;
  signal?: number;
  alarmType?: RadarAlarmCode;
  /** 1 and 2 are online. */
  online?: number;
  timeStamp?: string | number;
  radarNumber?: unknown;
  deviceModel?: unknown;
  sn?: unknown;
  turn?: unknown;
  stayTime?: unknown;
  breathStatus?: unknown;
  ip?: unknown;
}

/** A radar of the signed-in user. */
export interface RadarMyDevice {
  mac: string;
  /** May be empty. */
  alias: string;
  online: boolean;
  /** Which of the user's radars: 1 or 2. */
  radarNumber: number;
}

export interface RadarAssessResult {
  types?: { type_name?: string }[];
  reason?: { reason_name?: string }[];
  program?: { program_name?: string }[];
}

/** One night as the radar's maker reports it. Times are "YYYY-MM-DD HH:MM:SS" or ISO, durations minutes. */
export interface RadarReport {
  sleep_id?: string | number;
  /** 0 for none. */
  sleep_score?: number;
  sdate?: string;
  edate?: string;
  inbed_time?: number;
  deep_sleeptime?: number;
  light_sleeptime?: number;
  rem_time?: number;
  wake_time?: number;
  heartlist?: (number | string)[];
  resplist?: (number | string)[];
  datelist?: string[];
  assess_result?: RadarAssessResult;
}
