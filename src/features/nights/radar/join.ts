import type { Feature } from "@/core/feature";
import { radarFamily } from "./family";
import { RadarMacScanner } from "./RadarMacScanner";
import { flushRadarLocalNights } from "./watch/localNights";
import { disposeRadarBleSession, ensureRadarBleSession } from "./watch/session";

export const radar: Feature = {
  deviceFamilies: [radarFamily],
  devicePanels: { radar: () => import("./panels") },
  deviceSetups: [{ kinds: ["radar"], CodeScanner: RadarMacScanner }],
  start: ensureRadarBleSession,
  onLeave: flushRadarLocalNights,
  reset: { stop: disposeRadarBleSession },
};
