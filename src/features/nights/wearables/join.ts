import type { Feature } from "@/core/feature";
import { crpFamily } from "./crp/family";

/** What the user wears on finger, wrist or neck: a folder for each maker. */
export const wearables: Feature = {
  deviceFamilies: [crpFamily],
  devicePanels: { crp: () => import("./crp/panels") },
};
