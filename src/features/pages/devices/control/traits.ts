import { DeviceCapability } from "@/features/nights/deviceCore/contract/capabilities";
import type { DeviceAdapter } from "@/features/nights/deviceCore/contract/types";
import { isOmeRadarAdapter, isQelMqttAdapter } from "@/features/nights/devices/deviceIds";

/** How long a device is given to answer over its link. */
export interface LinkPatience {
  attempts: number;
  answerMs: number;
  pauseMs: number;
}

export interface LinkTraits {
  /** What the user calls it. */
  noun: string;
  patience: LinkPatience;
  pollMs: number;
  /** Its link often breaks for some seconds, and may come up long after the device was told to be linked. */
  isRestless?: boolean;
  /** What it records by itself, and can't measure on demand. */
  recordsOnly?: DeviceCapability;
}

const ONCE: LinkPatience = { attempts: 1, answerMs: 4000, pauseMs: 0 };
const OTHERS: LinkTraits = { noun: "设备", patience: ONCE, pollMs: 8000 };

const TRAITS: Readonly<Record<string, LinkTraits>> = {
  "crp-smart-ring": {
    noun: "戒指",
    patience: { attempts: 20, answerMs: 4000, pauseMs: 400 },
    pollMs: 30_000,
    recordsOnly: DeviceCapability.HRV,
  },
  "healthwear-band": { noun: "手环", patience: { attempts: 40, answerMs: 1500, pauseMs: 500 }, pollMs: 60_000 },
  "coolwear-ring": {
    noun: "项链",
    patience: { attempts: 15, answerMs: 600, pauseMs: 180 },
    pollMs: 8000,
    isRestless: true,
  },
  "coolwear-bracelet": { noun: "手链", patience: ONCE, pollMs: 8000, isRestless: true },
  "snore-pillow": { noun: "止鼾枕", patience: { ...ONCE, answerMs: 5000 }, pollMs: 8000 },
  "radar-bio": { ...OTHERS, noun: "雷达" },
};

export const traitsOf = (adapterId: string): LinkTraits => TRAITS[adapterId] ?? OTHERS;

/** For a restless device whose link wasn't up in time. */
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
  if (!linkReady || (adapter.id === "radar-bio" && !isCloud)) return null;
  return isOmeRadarAdapter(adapter.id) ? 5000 : traitsOf(adapter.id).pollMs;
}
