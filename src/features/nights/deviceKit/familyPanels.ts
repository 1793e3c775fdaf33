import { type ComponentType, useEffect, useSyncExternalStore } from "react";
import { createEmitter } from "@/core/emitter";
import { createLog } from "@/core/log";
import { adapterDebugFamily } from "@/features/nights/deviceCore/contract/families";
import type { LiveSensorSnapshot } from "@/features/nights/devices/types";
import type { TrendChart } from "./types";

interface Worn {
  connected: boolean;
}
interface WithSteps extends Worn {
  steps: number | null;
}

/**
 * What the families' own features draw on the page of an open device. Each panel gets what the page knows; what more it
 * needs it asks of its own link. Confirmations are the kit's `showToast`.
 */
export interface DevicePanels {
  crp: {
    CrpRingPanel: ComponentType<
      WithSteps & { section?: "all" | "trends" | "monitors"; initialExpandedChart?: TrendChart }
    >;
    CrpWorkoutPanel: ComponentType<WithSteps & { deviceReady?: boolean }>;
    CrpOtaPanel: ComponentType<Worn & { deviceReady?: boolean }>;
  };
  healthwear: {
    HealthWearBandPanel: ComponentType<WithSteps & { section?: "all" | "trends"; initialExpandedChart?: TrendChart }>;
    HealthWearEcgPanel: ComponentType<
      Worn & { syncBusy?: boolean; focused?: boolean; adapterId?: string; deviceId?: string }
    >;
    HealthWearSportPanel: ComponentType<Worn>;
    HealthWearSettingsPanel: ComponentType<Worn>;
    HealthWearOtaPanel: ComponentType<Worn>;
  };
  pillow: {
    SnorePillowPanel: ComponentType<Worn & { linkReady: boolean; macSuffix: string; onRefresh: () => void }>;
  };
  radar: {
    RadarBleLivePanel: ComponentType<{
      mac: string;
      bleConnected: boolean;
      linkReady: boolean;
      onViewLocalNight?: () => void;
    }>;
    RadarStatusPanel: ComponentType<{
      mac: string;
      sensorData: LiveSensorSnapshot;
      /** False while the cloud can't be asked. */
      isReached?: boolean;
      linkMode?: "cloud" | "ble";
      bleConnected?: boolean;
      linkReady?: boolean;
      streaming?: boolean;
      onRefresh: () => void;
      onViewReport: () => void;
    }>;
    RadarLocalNightSheet: ComponentType<{ visible: boolean; deviceId: string; onClose: () => void }>;
    RadarSleepReportSheet: ComponentType<{ visible: boolean; mac: string; onClose: () => void }>;
  };
  mqtt: {
    QelMqttControlPanel: ComponentType<{
      adapterId: string;
      sn: string;
      sensorData: LiveSensorSnapshot;
      /** False while the cloud can't be asked. */
      isReached?: boolean;
      waitingLive?: boolean;
      cloudOnline: boolean;
      provisionHint: string | null;
      onRefresh: () => void;
      /** Left out where the build can't bring the device into a Wi-Fi. */
      onReprovision?: () => void;
    }>;
  };
}

type LoadPanels = { [F in keyof DevicePanels]?: () => Promise<DevicePanels[F]> };

declare module "@/core/feature" {
  interface Feature {
    /** Loaded when a device of the family is first opened: `{ crp: () => import("./panels") }`. */
    devicePanels?: LoadPanels;
  }
}

const NONE: Partial<DevicePanels> = {};
const log = createLog("devicePanels");
const changes = createEmitter();
const loaders = new Map<string, () => Promise<unknown>>();
const loaded = new Map<string, Partial<DevicePanels>>();

export function registerDevicePanels(panels: LoadPanels): void {
  for (const [family, load] of Object.entries(panels)) loaders.set(family, load);
}

async function loadPanels(family: string): Promise<void> {
  const load = loaders.get(family);
  if (!load || loaded.has(family)) return;
  try {
    loaded.set(family, { [family]: await load() });
  } catch (failure) {
    log.warn(family, "could not be loaded", failure);
    loaded.set(family, NONE);
  }
  changes.emit();
}

const panelsOf = (family: string) => loaded.get(family) ?? (loaders.has(family) ? null : NONE);

/** Those of the device's family alone. Null while they load; empty where the build has none: the page does without. */
export function useDevicePanels(adapterId: string): Partial<DevicePanels> | null {
  const family = adapterDebugFamily(adapterId) ?? "";
  useEffect(() => void loadPanels(family), [family]);
  const read = () => panelsOf(family);
  return useSyncExternalStore(changes.subscribe, read, read);
}
