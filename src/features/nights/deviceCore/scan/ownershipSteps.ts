import type { DeviceFamily } from "../contract/types";

/** "spare" drops a link too, but not one that the developer's lock protects. */
type Action = "stop" | "drop" | "spare";

export interface OwnershipStep {
  /** In order: which maker's SDK must do what. "worn": those of all wearables; "others": all but the one that is served. */
  moves: readonly (readonly [DeviceFamily | "worn" | "others", ...Action[]])[];
  /** The SDK that scans next must not report the saved devices of another adapter: they look alike over the air. */
  hides?: { from: DeviceFamily; devicesOf: string };
  /** How long the radio then needs. */
  waitMs: number;
}

/** Before a bed is brought into the Wi-Fi, and before others that need the radio for themselves are looked for. */
export const QUIET_SCAN: OwnershipStep = {
  moves: [
    ["worn", "stop", "drop"],
    ["radar", "stop", "drop"],
  ],
  waitMs: 400,
};

/** What most devices need to be linked. */
export const OTHERS_LET_GO: OwnershipStep = { moves: [["others", "spare"]], waitMs: 0 };

/** The radar may go on watching the sleeper. */
export const QEL_WIFI_CONNECT: OwnershipStep = {
  moves: [
    ["worn", "spare"],
    ["pillow", "spare"],
  ],
  waitMs: 0,
};
