import type { DeviceCapability } from "@/features/nights/deviceCore/contract/capabilities";
import type { DeviceAdapter } from "@/features/nights/deviceCore/contract/types";
import { isOmeRadarAdapter, isQelMqttAdapter } from "@/features/nights/devices/deviceIds";
import { kindOf } from "@/features/nights/devices/deviceKinds";

/** How long a device is given to answer over its link. */
export interface LinkPatience {
  attempts: number;
  answerMs: number;
  pauseMs: number;
}

export interface LinkTraits {
  patience: LinkPatience;
  pollMs: number;
  /** The device's link often breaks for some seconds, and may come up long after the device was told to be linked. */
  isRestless?: boolean;
  /** It tells a lost link without an error when it will be back by itself. */
  comesBack?: boolean;
  /** What it records by itself, and can't measure on demand. */
  recordsOnly?: DeviceCapability;
  /** A health snapshot measures the HRV as well. */
  hasHrvInSnapshot?: boolean;
  /** What is said when it can't be opened, near by and in the cloud, where that is more than what is said of all. */
  notOpened?: { nearby: string; cloud: string; toast: string };
}

declare module "@/features/nights/devices/deviceKinds" {
  interface DeviceKind {
    /** How its page deals with its link, where that differs from most. */
    link?: Partial<LinkTraits>;
  }
}

const MOST: LinkTraits = { patience: { attempts: 1, answerMs: 4000, pauseMs: 0 }, pollMs: 8000 };

/** With what the user calls it. */
export function traitsOf(adapterId: string): LinkTraits & { noun: string } {
  const { noun = "设备", link } = kindOf(adapterId) ?? {};
  return { noun, ...MOST, ...link };
}

/** The patience with a restless device whose link wasn't up in time. */
export const LATE_LINK: LinkPatience = { attempts: 20, answerMs: 800, pauseMs: 500 };

interface PolledDevice {
  adapter: DeviceAdapter;
  linkReady: boolean;
  waitingLive: boolean;
}

/** How often the open device is asked for its newest values; null when it isn't, or tells them by itself. */
export function pollPeriod({ adapter, linkReady, waitingLive }: PolledDevice): number | null {
  if (isQelMqttAdapter(adapter.id)) return waitingLive ? 1500 : 2000;
  const isCloud = adapter.connectionType === "cloud";
  if (!linkReady || (isOmeRadarAdapter(adapter.id) && !isCloud)) return null;
  return isOmeRadarAdapter(adapter.id) ? 5000 : traitsOf(adapter.id).pollMs;
}
