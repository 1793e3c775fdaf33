import type { DeviceRef, LiveSensorSnapshot, SensorData } from "@/features/nights/devices/types";
import type { DeviceCapability } from "./capabilities";

export type { DeviceRef, LiveSensorSnapshot, SensorData };

export type ConnectionType = "ble" | "cloud";

/** A maker's SDK or cloud, by the name that its feature gives it: each adapter belongs to one. */
export type DeviceFamily = string;

/** One device that a scan found. */
export interface ScannedDevice extends DeviceRef {
  name: string;
  connectionType: ConnectionType;
  /** The same as `deviceId` once normalised; before that, the address the device advertises. */
  mac: string;
  /** Signal in dBm; fixed nominal values for what wasn't found by radio. */
  rssi?: number;
  /** Percent; 0 when unknown. */
  battery?: number;
  charging?: boolean;
  /** The source's own record, for its producer alone. */
  raw?: unknown;
}

export type InstantMeasureKind =
  "health" | "single" | "heart_rate" | "spo2" | "stress" | "temperature" | "hrv" | "blood_pressure";

export interface DeviceControlCommand {
  capability: DeviceCapability;
  action?: "on" | "off" | "set";
  /** `measureType`, `level`, `snoreSensitivity`, `noiseSensitivity`; for cloud devices `service` and what it takes. */
  params?: Record<string, unknown>;
}

/** What a scan told of a device, for adapters that can use it to connect. */
export type ConnectHint = Pick<ScannedDevice, "mac" | "battery" | "name">;

/**
 * One type of device, with at most one device of it linked. Every operation may fail, with a message that the user may
 * read, unless it answers at once.
 */
export interface DeviceAdapter {
  readonly id: string;
  readonly name: string;
  /** Read anew at every use: the radar is reached through the cloud where its native module is missing. */
  readonly connectionType: ConnectionType;
  readonly capabilities: readonly DeviceCapability[];

  /** Tells each hit as it comes, and again when it changed; answers all of them when the time is over. */
  scan(onFound: (device: ScannedDevice) => void, timeoutMs?: number): Promise<ScannedDevice[]>;
  /** Harmless when no scan runs. */
  stopScan(): Promise<void>;
  /** Links or binds the device and leaves another one of the same type by itself: the latest call has its way. */
  connect(deviceId: string, hint?: ConnectHint): Promise<void>;
  disconnect(): Promise<void>;
  /**
   * The native link to this device stands since before the app's start: from now on the adapter's readings bear its id.
   * An address that the native module itself reports goes first.
   */
  adoptLink?(deviceId: string): void;
  isConnected(): boolean;
  /** The id of the linked or bound device, "" when there is none. */
  getMac(): string;

  /** The newest reading; made of what the adapter holds when the device is out of reach. */
  pullLastData(): Promise<SensorData>;
  /** The newest reading with all that the device stores. */
  pullAllData(): Promise<SensorData>;
  /** False when the last pull reached nobody and brought only what was known before. */
  wasReached?(): boolean;
  /** For devices that keep nights: those alone. Tries again by itself unless `retry` is false. */
  pullSleepDataOnly?(options?: SleepPullOptions): Promise<SensorData>;
  /** Fails when no plausible value arrives. */
  requestMeasurement?(kind?: InstantMeasureKind): Promise<SensorData>;
  sendControl?(command: DeviceControlCommand): Promise<void>;
  /** What the linked device really offers, where that differs from one to the next. */
  getActiveCapabilities?(): readonly DeviceCapability[];
  /** Reads what the linked device really offers, right after a connect. */
  refreshDeviceFeatures?(): Promise<void>;
  /** For devices without a link of their own: whether what the snapshot carries is fresh enough to speak of one. */
  isSensorLive?(extra: LiveSensorSnapshot["extra"]): boolean;
  /** For devices bound to the user's account: frees it there, also when the account doesn't have it any more. */
  unbind?(deviceId: string): Promise<void>;
}

export interface SleepPullOptions {
  retry?: boolean;
}

export type ConnectionChange = "connected" | "disconnected" | "switched";

export interface DeviceEvents {
  dataUpdate: SensorData;
  /** Another device was made the active one without being linked anew; told before the `connectionChange`. */
  sessionChange: DeviceRef;
  connectionChange: ConnectionChange;
}

/** The active device as screens, tasks and the companion see it. */
export interface DeviceView {
  /** The adapter's id; "" without an active device. */
  id: string;
  name: string;
  model: string;
  connected: boolean;
  /** Percent, 0 when unknown. */
  battery: number;
  signalStrength: number;
  firmwareVersion: string;
  lastSyncAt: string;
  mac: string;
}

/** The result of one measurement on demand: only what it brought itself. */
export type MeasurementSnapshot = LiveSensorSnapshot;
