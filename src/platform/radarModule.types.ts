import type { DeviceModule, ModuleLinkEvent } from "./deviceModule.types";

/** What the radar measures; a reading may carry any part of it. */
export interface RadarModuleVitals {
  /** Twelve bare upper-case hex digits. */
  mac?: string;
  /** Beats a minute. */
  heartRate?: number;
  /** Breaths a minute. */
  breathRate?: number;
  /** 0 nobody, 1 somebody, 11 still working it out, 21 a fault of the device. */
  inBed?: number;
  inBedBool?: boolean;
  signal?: number;
  alarmType?: number;
  /** 0 to 255. */
  movement?: number;
  /** Epoch milliseconds. */
  timestamp?: number;
}

export interface RadarEvents {
  onScanResult: { mac?: string; name?: string; rssi?: number };
  onConnectionStateChange: ModuleLinkEvent;
  onVitalsUpdate: RadarModuleVitals;
  onWaveformUpdate: { mac?: string; breathWave?: number[]; heartWave?: number[]; timestamp?: number };
}

/** The app's own hold on the bio-radar, which there is on Android alone. */
export interface RadarModule extends DeviceModule<RadarEvents> {
  startScan?(durationMs: number): Promise<unknown>;
  stopScan?(): Promise<unknown>;
  /** Scans then tell of none of these devices. */
  setScanExcludeMacs?(macs: readonly string[]): Promise<unknown>;
  /** Begins the link; it stands with an `onConnectionStateChange`. */
  connect?(mac: string): Promise<unknown>;
  disconnect?(): Promise<unknown>;
  getVitals?(): Promise<RadarModuleVitals>;
}
