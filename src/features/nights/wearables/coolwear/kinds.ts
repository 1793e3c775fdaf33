/*
 * Describes necklace and bracelet as plain data: names, places in lists, and how each shares the
 * radio. Before a scan the `moves` name what is asked of the device families, followed by a wait,
 * such as 400 ms for the necklace but none beside a pillow.
 */
import { OTHERS_LET_GO } from "@/features/nights/deviceCore/scan/ownershipSteps";
import type { DeviceFamilyRecord } from "@/features/nights/devices/deviceKinds";

/**
 * Devices are connected by these ids, so a changed one no longer fits a saved device.
 */
export const NECKLACE = "coolwear-ring";
export const BRACELET = "coolwear-bracelet";

/**
 * `satisfies` checks the record yet keeps its exact keys and literals for those who import it.
 */
export const coolwearKinds = {
  family: "coolwear",
  lockLabel: "仅 CoolWear 戒指/手链",
  buildLabel: "CoolWear 分包",
  kinds: {
    [NECKLACE]: {
      name: "Velmo智能项链",
      noun: "项链",
      sort: "worn",
      icon: "necklace",
      order: { listed: 1, scanned: 2, found: 5 },
      memory: "nights",
      radio: {
        scan: {
          moves: [
            ["crp", "stop"],
            ["coolwear", "drop"],
          ],
          waitMs: 400,
        },
        scanBesidePillow: {
          moves: [
            ["crp", "stop"],
            ["coolwear", "stop"],
          ],
          waitMs: 0,
        },
        connect: OTHERS_LET_GO,
      },
      link: { patience: { attempts: 15, answerMs: 600, pauseMs: 180 }, isRestless: true, hasHrvInSnapshot: true },
      pairing: { way: "nearby" },
    },
    [BRACELET]: {
      name: "Velmo睡眠手链",
      noun: "手链",
      sort: "worn",
      icon: "bracelet",
      order: { listed: 3, scanned: 3, found: 6 },
      memory: "nights",
      syncsAtOnce: true,
      remindAfterMs: [5000, 10_000],
      radio: {
        scan: {
          moves: [
            ["crp", "stop"],
            ["coolwear", "stop"],
          ],
          waitMs: 300,
        },
        connect: OTHERS_LET_GO,
      },
      link: { isRestless: true, hasHrvInSnapshot: true },
      pairing: { way: "nearby" },
    },
  },
} satisfies DeviceFamilyRecord;
