import type { DeviceFamilyRecord } from "@/features/nights/devices/deviceKinds";
import type { CrpDay, CrpMetric, CrpTimingSeries } from "@/features/nights/sleep/ingest/crpSeries";
import type { DeviceSleepNight } from "@/platform/deviceModule.types";
import type { DeviceAdapter } from "./types";

export interface SleepNightBatch {
  mac?: string;
  nights?: DeviceSleepNight[];
}

export interface LinkEvent {
  connected: boolean;
  mac?: string;
  /** Why a connect failed or the link was lost. */
  error?: string;
}

/** Vitals that the native module holds or pushes. */
export interface LinkVitals {
  mac?: string;
  heartRate?: number;
  spo2?: number;
  hrv?: number;
  stress?: number;
  temperature?: number;
  battery?: number;
  charging?: boolean;
  fromMonitor?: boolean;
  measured?: boolean;
}

type Listen<Event> = (listener: (event: Event) => void) => () => void;

/**
 * A family's hold on the phone's radio: what the core asks of a maker's SDK beside its adapters. Calls may fail unless
 * they answer at once.
 */
export interface NativeLink {
  /** Whether the native module is on this phone; without it the core treats the family as if it had no link. */
  isAvailable(): boolean;
  /** Asks the module whether the link stands. */
  isLinkUp(): Promise<boolean>;
  /** Whether the link stands, as far as is known without asking. */
  isLinkUpSync(): boolean;
  /** True when the module reports every loss, so that a link known to be down needn't be asked for. */
  readonly tellsEveryLoss?: boolean;
  /** The address of the linked device, null when the module can't tell. */
  getLinkedMac(): Promise<string | null>;
  stopScan(): Promise<void>;
  disconnect(): Promise<void>;
  /** A harder way to drop the link, for SDKs that have one. */
  forceDisconnect?(): Promise<void>;
  /** Addresses that belong to another family's devices and look alike over the air. */
  setScanExcludeMacs?(macs: readonly string[]): Promise<void>;
  /** Forgets the held vitals and that the link was up. */
  clearSessionCache(): void;
  getVitals?(): LinkVitals;

  onConnectionStateChange: Listen<LinkEvent>;
  /** The device takes questions and answers none: only a new link helps. */
  onSilence?(listener: () => void): () => void;
  onVitalsUpdate?: Listen<LinkVitals>;
  onStepsUpdate?: Listen<{ steps?: number }>;
  onSleepNightBatch?: Listen<SleepNightBatch>;
  /** What the maker's SDK advises while it scans. */
  onScanHint?: Listen<{ message: string }>;
  /** Asks a linked device to go on watching sleep. */
  ensureSleepMonitoring?(): Promise<void>;
  queryBattery?(): Promise<{ battery: number; charging: boolean }>;
  /** The day's curve of one vital sign, as the device recorded it by itself. */
  fetchTimingHistory?(metric: CrpMetric, day: CrpDay): Promise<CrpTimingSeries>;

  /** For what lies in the bed or watches it: whether somebody is there now. */
  seesSomebody?(): Promise<boolean>;
  /** For what helps a sleeper only while it is linked: whether the user has switched that on. */
  isHelpOn?(): Promise<boolean>;

  /** After the user linked the device: starts what the family records by itself for the rest of the run. */
  ensureSession?(): void;
  /** The coming loss of the link is the user's own wish: no alert. */
  noteUserDisconnect?(): void;
}

/** What a feature brings for one family of devices: the record of its kinds, and what reaches them. */
export interface DeviceFamilySupport extends DeviceFamilyRecord {
  link?: NativeLink;
  /** By adapter id; each is made when it is first needed, and may fail without harm to the others. */
  adapters: Readonly<Record<string, () => DeviceAdapter>>;
  /** Which of the account's devices the family's cloud hears now; none on any failure. */
  fetchOnlineStates?(): Promise<{ deviceId: string; online: boolean }[]>;
}
