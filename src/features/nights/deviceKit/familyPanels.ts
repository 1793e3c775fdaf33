import { type ComponentType, useEffect, useSyncExternalStore } from "react";
import { createEmitter } from "@/core/emitter";
import { createLog } from "@/core/log";
import type { DeviceCapability } from "@/features/nights/deviceCore/contract/capabilities";
import { adapterDebugFamily } from "@/features/nights/deviceCore/contract/families";
import type { DeviceAdapter, DeviceView } from "@/features/nights/deviceCore/contract/types";
import type { LiveSensorSnapshot } from "@/features/nights/devices/types";
import type { TrendChart } from "./types";

/** What a panel may ask the page to show. */
export interface PanelInputs {
  /** The chart that the trends tab opens first. */
  initialExpandedChart: TrendChart;
  ecgFocused: boolean;
  radarReportVisible: boolean;
  radarLocalNightVisible: boolean;
}

/** What the page of an open device tells its family's panels. What more they need they ask of their own link. */
export interface PanelState extends Readonly<PanelInputs> {
  /** Null for a moment when a link event came first. */
  readonly shownAdapter: DeviceAdapter | null;
  /** The open device as the store sees it: address, battery (0 while unknown), firmware. */
  readonly device: DeviceView;
  readonly capabilities: readonly DeviceCapability[];
  /** The live values of the active device. */
  readonly sensorData: LiveSensorSnapshot;

  /** The open device takes commands. */
  readonly linkReady: boolean;
  /** Why it doesn't, once the check has ended: shown without a spinner, and a tap calls `actions.checkLinkAgain`. */
  readonly linkProblem: string | null;
  readonly dataLoading: boolean;
  readonly sleepSyncing: boolean;
  /** The ring's own sync after its link stands: it can't measure meanwhile. */
  readonly bandSyncing: boolean;
  /** The radar's vital signs have arrived on this link. */
  readonly radarStreaming: boolean;

  /** False while the cloud can't be asked: what shows is what it told before. */
  readonly isReached: boolean;
  /** A cloud bed is being waited for. */
  readonly waitingLive: boolean;
  readonly cloudOnline: boolean;
  readonly provisionHint: string | null;
}

export interface PanelActions {
  set(inputs: Partial<PanelInputs>): void;
  handleRefreshData(): Promise<void>;
  /** Asks which Wi-Fi the open bed is to get. */
  reprovisionQel(): Promise<void>;
}

export interface PanelProps {
  state: PanelState;
  actions: PanelActions;
}

type Panel = ComponentType<PanelProps>;

/** What a family's own feature draws on the page of an open device; without any of it the page is whole. */
export interface DevicePanels {
  /** Instead of the hub that all others share. */
  Page?: Panel;
  /** Instead of last night and the newest values. */
  Overview?: Panel;
  /** Below the newest values. */
  Measures?: Panel;
  Trends?: Panel;
  Workout?: Panel;
  Settings?: Panel;
  /** Windows above the page. */
  Sheets?: Panel;
  /** The line below the newest values. */
  nextStep?: string;
}

type LoadPanels = Readonly<Record<string, () => Promise<DevicePanels>>>;

declare module "@/core/feature" {
  interface Feature {
    /** Loaded when a device of the family is first opened: by its name: `{ crp: () => import("./panels") }`. */
    devicePanels?: LoadPanels;
  }
}

const NONE: DevicePanels = {};
const log = createLog("devicePanels");
const changes = createEmitter();
const loaders = new Map<string, LoadPanels[string]>();
const loaded = new Map<string, DevicePanels>();

export function registerDevicePanels(panels: LoadPanels): void {
  for (const [family, load] of Object.entries(panels)) loaders.set(family, load);
}

async function loadPanels(family: string): Promise<void> {
  const load = loaders.get(family);
  if (!load || loaded.has(family)) return;
  try {
    loaded.set(family, await load());
  } catch (failure) {
    log.warn(family, "could not be loaded", failure);
    loaded.set(family, NONE);
  }
  changes.emit();
}

const panelsOf = (family: string) => loaded.get(family) ?? (loaders.has(family) ? null : NONE);

/** The panels of the device's family. Null while they load; empty where the build has none: the page does without. */
export function useDevicePanels(adapterId: string): DevicePanels | null {
  const family = adapterDebugFamily(adapterId) ?? "";
  useEffect(() => void loadPanels(family), [family]);
  const read = () => panelsOf(family);
  return useSyncExternalStore(changes.subscribe, read, read);
}
