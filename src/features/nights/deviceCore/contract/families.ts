import type { DeviceFamily } from "./types";

/** Every adapter of the app, in the order in which they are listed and looked for in the cloud. */
const FAMILY_OF_ADAPTER = {
  "coolwear-ring": "coolwear",
  "coolwear-bracelet": "coolwear",
  "crp-smart-ring": "crp",
  "healthwear-band": "healthwear",
  "snore-pillow": "pillow",
  "radar-bio": "radar",
  "br-mattress": "radar",
  "qel-ib": "mqtt",
  "qel-iswb": "mqtt",
  "qel-ip": "mqtt",
} as const satisfies Record<string, DeviceFamily>;

export type AdapterId = keyof typeof FAMILY_OF_ADAPTER;

export const ADAPTER_IDS = Object.keys(FAMILY_OF_ADAPTER) as AdapterId[];

/** "mqtt-iot" is an old name of the cloud mattress that lists may still hold; it has no adapter. */
const families = new Map<string, DeviceFamily>([...Object.entries(FAMILY_OF_ADAPTER), ["mqtt-iot", "mqtt"]]);

export const adapterDebugFamily = (adapterId: string): DeviceFamily | null => families.get(adapterId) ?? null;
