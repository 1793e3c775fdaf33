import type { DeviceFamily } from "../contract/types";

/** "spare" drops a link too, but not one that the developer's lock protects. */
type Action = "stop" | "drop" | "spare";

export interface OwnershipStep {
  /** In order: which maker's SDK must do what. */
  moves: readonly (readonly [DeviceFamily, ...Action[]])[];
  /** The SDK that scans next must not report the saved devices of another adapter: they look alike over the air. */
  hides?: { from: DeviceFamily; devicesOf: string };
  /** How long the radio then needs. */
  waitMs: number;
}

const WEARABLES = [
  ["crp", "stop", "drop"],
  ["coolwear", "stop", "drop"],
  ["healthwear", "stop", "drop"],
] as const;
const PILLOW_HIDES = { from: "pillow", devicesOf: "radar-bio" } as const;

export const QEL_WIFI_SCAN: OwnershipStep = { moves: [...WEARABLES, ["radar", "stop", "drop"]], waitMs: 400 };

export const PILLOW_SCAN: OwnershipStep = {
  moves: [...QEL_WIFI_SCAN.moves, ["pillow", "stop", "drop"]],
  hides: PILLOW_HIDES,
  waitMs: 800,
};

/** While the snore pillow is linked it stays so: somebody may be lying on it. */
export const PILLOW_SCAN_KEEPING_LINK: OwnershipStep = {
  moves: [
    ["crp", "stop", "drop"],
    ["coolwear", "stop"],
    ["healthwear", "stop", "drop"],
    ["radar", "stop", "drop"],
    ["pillow", "stop"],
  ],
  hides: PILLOW_HIDES,
  waitMs: 200,
};

export const SCAN_STEPS: Readonly<Record<string, OwnershipStep>> = {
  "crp-smart-ring": { moves: [["crp", "stop", "drop"]], waitMs: 500 },
  "coolwear-ring": {
    moves: [
      ["crp", "stop"],
      ["coolwear", "drop"],
    ],
    waitMs: 400,
  },
  "coolwear-bracelet": {
    moves: [
      ["crp", "stop"],
      ["coolwear", "stop"],
    ],
    waitMs: 300,
  },
  "healthwear-band": {
    moves: [
      ["crp", "stop", "drop"],
      ["coolwear", "stop", "drop"],
    ],
    waitMs: 400,
  },
  "radar-bio": { ...QEL_WIFI_SCAN, hides: { from: "radar", devicesOf: "snore-pillow" } },
  "snore-pillow": PILLOW_SCAN,
  "qel-ib": QEL_WIFI_SCAN,
  "qel-iswb": QEL_WIFI_SCAN,
  "qel-ip": QEL_WIFI_SCAN,
};

/** Instead of the above while the snore pillow is linked. */
export const SCAN_STEPS_BESIDE_PILLOW: Readonly<Record<string, OwnershipStep>> = {
  "coolwear-ring": {
    moves: [
      ["crp", "stop"],
      ["coolwear", "stop"],
    ],
    waitMs: 0,
  },
  "snore-pillow": PILLOW_SCAN_KEEPING_LINK,
};

export const ALL_LINKS: OwnershipStep = { moves: PILLOW_SCAN.moves, waitMs: 0 };

const sparing = (...families: DeviceFamily[]): OwnershipStep => ({
  moves: families.map((family) => [family, "spare"] as const),
  waitMs: 0,
});

const COOLWEAR_CONNECT = sparing("crp", "healthwear", "radar", "pillow");

/** Builds with one maker's SDK have nobody to keep away. The snore pillow has a road of its own. */
export const CONNECT_STEPS: Readonly<Record<string, OwnershipStep>> = {
  "crp-smart-ring": sparing("coolwear", "healthwear", "radar", "pillow"),
  "coolwear-ring": COOLWEAR_CONNECT,
  "coolwear-bracelet": COOLWEAR_CONNECT,
  "healthwear-band": {
    moves: [
      ["healthwear", "stop", "drop"],
      ["crp", "stop", "drop"],
      ["coolwear", "stop", "drop"],
      ["pillow", "spare"],
    ],
    waitMs: 400,
  },
  "radar-bio": sparing("coolwear", "crp", "healthwear", "pillow"),
};

/** The radar may go on watching the sleeper. */
export const QEL_WIFI_CONNECT = sparing("coolwear", "crp", "healthwear", "pillow");
