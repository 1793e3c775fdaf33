/*
 * The static record of this ring family: names, order in lists, scan and link timing, and pairing
 * texts. Other code reads it as plain data, and satisfies checks its shape while keeping the
 * literal types.
 */
import { OTHERS_LET_GO } from "@/features/nights/deviceCore/scan/ownershipSteps";
import type { DeviceFamilyRecord } from "@/features/nights/devices/deviceKinds";

/**
 * Serves as adapter id, session id and key of the kind, so these must stay equal.
 */
export const CRP_RING = "crp-smart-ring";

export const crpKinds = {
  family: "crp",
  lockLabel: "仅 CRP 戒指",
  buildLabel: "CRP 分包",
  kinds: {
    [CRP_RING]: {
      name: "Velmo智能戒指",
      noun: "戒指",
      sort: "worn",
      icon: "ring",
      order: { listed: 2, scanned: 1, found: 8 },
      memory: "curves",
      syncsAtOnce: true,
      radio: { scan: { moves: [["crp", "stop", "drop"]], waitMs: 500 }, connect: OTHERS_LET_GO },
      link: { patience: { attempts: 20, answerMs: 4000, pauseMs: 400 }, pollMs: 30_000, recordsOnly: "hrv" },
      pairing: {
        way: "nearby",
        texts: {
          idle: "请开启蓝牙，将戒指靠近手机并确保已通电",
          missing: "未发现Velmo智能戒指。请靠近手机并通电；项链请选「Velmo智能项链」",
        },
      },
    },
  },
} satisfies DeviceFamilyRecord;
