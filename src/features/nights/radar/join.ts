import type { Feature } from "@/core/feature";
import { radarFamily } from "./family";
import { RadarMacScanner } from "./RadarMacScanner";

// TODO(radar): the night's watch, from the start of the app to an account's end
export const radar: Feature = {
  deviceFamilies: [radarFamily],
  deviceSetups: [{ kinds: ["radar"], CodeScanner: RadarMacScanner }],
};
