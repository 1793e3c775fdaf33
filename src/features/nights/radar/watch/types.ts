import type { RadarAlarmCode, RadarPresenceCode } from "../types";

/** One reading of a night, as the phone keeps it. */
export interface RadarLocalSample {
  /** Epoch milliseconds. */
  t: number;
  hr?: number;
  br?: number;
  inBed?: RadarPresenceCode;
  signal?: number;
  /** 0 to 255. */
  movement?: number;
  alarm?: RadarAlarmCode;
}

/** What the phone itself heard of a radar over one night. */
export interface RadarLocalNight {
  /** Bare upper-case hex digits. */
  deviceId: string;
  nightDate: string;
  /** The oldest first. */
  samples: readonly RadarLocalSample[];
  /** The time of the newest reading. */
  updatedAt: number;
}

/** A stretch over which the radar told the same. */
export interface RadarLocalSegment {
  start: number;
  end: number;
  inBed: RadarPresenceCode;
  label: string;
}

/** What one night's samples say. Times are epoch milliseconds, durations minutes. */
export interface RadarLocalNightSummary {
  sampleCount: number;
  startAt: number;
  endAt: number;
  inBedMinutes: number;
  outBedMinutes: number;
  outBedCount: number;
  latencyMinutes: number | null;
  restlessCount: number;
  avgHeart?: number;
  minHeart?: number;
  maxHeart?: number;
  avgBreath?: number;
  minBreath?: number;
  maxBreath?: number;
  avgSignal?: number;
  /** 0 to 99. */
  score: number;
  scoreNote: string;
  segments: RadarLocalSegment[];
  heartSeries: number[];
  breathSeries: number[];
  categories: string[];
}

export type RadarAlertKind = "fall" | "vitals" | "stay" | "device" | "off_bed" | "disconnect" | "left";
