/*
 * Describes the snore pillow as plain data for the shared device code: its texts, its place in
 * lists and what happens to other links before the radio is used. An ordinary scan or connection
 * lets go of everything, while a scan beside a linked pillow and a renewed connection keep the
 * pillow's link.
 */
import type { OwnershipStep } from "@/features/nights/deviceCore/scan/ownershipSteps";
import type { DeviceFamilyRecord } from "@/features/nights/devices/deviceKinds";

/**
 * Also the key under which the family offers its adapter.
 */
export const SNORE_PILLOW = "snore-pillow";

/** Over the air a radar looks like a pillow: the scan for pillows leaves out the user's radars. */
const hides = { from: "pillow", devicesOf: "radar-bio" } as const;
/**
 * The connection takes these same moves, but waits 2000 ms in place of 800.
 */
const ALL_LET_GO: OwnershipStep = {
  moves: [
    ["others", "stop", "drop"],
    ["pillow", "stop", "drop"],
  ],
  hides,
  waitMs: 800,
};
/** A linked pillow stays linked: somebody may be lying on it. */
const KEEPING_LINK: OwnershipStep = {
  moves: [
    ["crp", "stop", "drop"],
    ["coolwear", "stop"],
    ["healthwear", "stop", "drop"],
    ["radar", "stop", "drop"],
    ["pillow", "stop"],
  ],
  hides,
  waitMs: 200,
};

/**
 * satisfies checks the record without widening it.
 */
export const pillowKinds = {
  family: "pillow",
  lockLabel: "仅止鼾枕",
  kinds: {
    [SNORE_PILLOW]: {
      name: "Velmo止鼾枕",
      noun: "止鼾枕",
      sort: "pillow",
      icon: "pillow",
      order: { listed: 5, scanned: 6 },
      memory: "counts",
      radio: {
        scan: ALL_LET_GO,
        scanBesidePillow: KEEPING_LINK,
        connect: { ...ALL_LET_GO, waitMs: 2000 },
        connectAgain: KEEPING_LINK,
      },
      link: { patience: { attempts: 1, answerMs: 5000, pauseMs: 0 } },
      pairing: {
        way: "nearby",
        texts: {
          idle: "请开启蓝牙，将枕头通电并贴近手机",
          found: "已配对 / 扫描到的枕头",
          nothing: "点击「开始扫描」搜索附近枕头；枕头需通电并贴近手机",
          missing: "未发现枕头广播。请确认枕头已通电并贴近手机；若列表中有「已配对」项可直接点连接",
        },
      },
    },
  },
} satisfies DeviceFamilyRecord;
