import type { DeviceModule, ModuleLinkEvent } from "./deviceModule.types";

/** Levels, from 1. */
export interface PillowSettings {
  vibrationLevel: number;
  snoreSensitivity: number;
  noiseSensitivity: number;
}

/** What the SDK holds of the linked pillow. Some versions write the levels as texts. */
export interface PillowState extends Partial<Record<keyof PillowSettings, number | string>> {
  mac?: string;
  autoInterventionEnabled?: boolean;
  backgroundKeepAlive?: boolean;
  /** Epoch seconds. */
  deviceTimeSec?: number;
}

/** 1 sends the sensor's curve, 2 keeps the link alive for vibrations. */
export type PillowStreamMode = 1 | 2;

export interface PillowEvents {
  onScanResult: { mac?: string; name?: string; rssi?: number };
  onConnectionStateChange: ModuleLinkEvent;
  onSettings: Partial<Record<keyof PillowSettings, number | string>>;
  /** One packet of the history as the pillow sent it. */
  onHistoryPacket: { bytes?: number[]; bootTimeSec?: number };
  onLiveStatus: {
    inBed?: boolean;
    movement?: number;
    signal?: number;
    alarm?: number;
    s1?: number;
    s2?: number;
    consecutiveCount?: number;
    timestamp?: number;
  };
  onAntiSnoreTriggered: { vibrationLevel?: number; timestamp?: number };
  onWaveformUpdate: { samples?: (number | string)[]; timestamp?: number };
  onDeviceTime: { deviceTimeSec?: number };
}

/** The snore pillow's SDK, which there is on Android alone. Addresses are twelve bare upper-case hex digits. */
export interface PillowModule extends DeviceModule<PillowEvents> {
  getCachedState?(): Promise<PillowState>;
  startScan?(timeoutMs: number): Promise<unknown>;
  /** Scans then tell of these pillows alone; of all when there are none. */
  setScanAllowMacs?(macs: readonly string[]): Promise<unknown>;
  setScanExcludeMacs?(macs: readonly string[]): Promise<unknown>;
  stopScan?(): Promise<unknown>;
  /** Begins the link; it stands with an `onConnectionStateChange`. */
  connect?(mac: string): Promise<unknown>;
  disconnect?(): Promise<unknown>;

  /** Sets the pillow's clock by the phone's. */
  syncTime?(): Promise<unknown>;
  /** Epoch seconds of the pillow's clock. */
  refreshDeviceTime?(): Promise<number>;
  getSettings?(): Promise<PillowEvents["onSettings"]>;
  setVibrationLevel?(level: number): Promise<unknown>;
  setSensitivity?(snore: number, noise: number): Promise<unknown>;
  /** The pillow vibrates once, for some seconds. */
  triggerVibration?(level: number): Promise<unknown>;
  stopDeviceOutput?(): Promise<unknown>;
  setStreamMode?(mode: PillowStreamMode): Promise<number>;
  getStreamMode?(): Promise<number>;
  setAutoInterventionEnabled?(isOn: boolean): Promise<unknown>;
  getAutoInterventionEnabled?(): Promise<boolean>;
  setBackgroundKeepAliveEnabled?(isOn: boolean): Promise<unknown>;
  getBackgroundKeepAliveEnabled?(): Promise<boolean>;

  /** Answers before or after the `onHistoryPacket`s; nothing tells which one is the last. */
  syncHistory?(): Promise<unknown>;
  /** The argument is the SDK's own. */
  clearHistory?(which: number): Promise<unknown>;
}
