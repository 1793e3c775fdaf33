import type { Feature } from "@/core/feature";
import { coolwearFamily } from "./coolwear/family";
import { crpFamily } from "./crp/family";
import { healthwearFamily } from "./healthwear/family";

/** What the user wears on finger, wrist or neck: a folder for each maker. */
export const wearables: Feature = {
  deviceFamilies: [coolwearFamily, crpFamily, healthwearFamily],
  devicePanels: { crp: () => import("./crp/panels"), healthwear: () => import("./healthwear/panels") },
};
