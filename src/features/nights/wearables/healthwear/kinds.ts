/*
 * Describes the band as plain data: its texts, its place in lists, and which other radios must
 * yield, and how, before it scans or connects. It imports nothing but a type, so it can be read
 * without loading the native link.
 */
import type { DeviceFamilyRecord } from "@/features/nights/devices/deviceKinds";

/**
 * Also the key under which `healthwearFamily` offers the adapter, so the two must stay the same.
 */
export const HEALTHWEAR_BAND = "healthwear-band";

export const healthwearKinds = {
  family: "healthwear",
  lockLabel: "仅 HealthWear 手环",
  buildLabel: "HealthWear 分包",
  kinds: {
    [HEALTHWEAR_BAND]: {
      name: "Velmo智能手环",
      noun: "手环",
      sort: "worn",
      icon: "watch",
      order: { listed: 4, scanned: 4, found: 7 },
      memory: "all",
      radio: {
        scan: {
          moves: [
            ["crp", "stop", "drop"],
            ["coolwear", "stop", "drop"],
          ],
          waitMs: 400,
        },
        connect: {
          moves: [
            ["healthwear", "stop", "drop"],
            ["crp", "stop", "drop"],
            ["coolwear", "stop", "drop"],
            ["pillow", "spare"],
          ],
          waitMs: 400,
        },
      },
      link: { patience: { attempts: 40, answerMs: 1500, pauseMs: 500 }, pollMs: 60_000 },
      pairing: { way: "nearby" },
    },
  },
} satisfies DeviceFamilyRecord;
