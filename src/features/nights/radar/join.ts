import type { Feature } from "@/core/feature";
import { radarFamily } from "./family";
import { RadarMacScanner } from "./RadarMacScanner";

export const radar: Feature = {
  deviceFamilies: [radarFamily],
  deviceSetups: [{ kinds: ["radar"], CodeScanner: RadarMacScanner }],
};
