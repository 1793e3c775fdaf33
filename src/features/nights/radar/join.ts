/*
 * Registers the radar with the app: its device family, panels loaded on demand, the code scanner
 * for the bio-radar alone, and the Bluetooth session's start and end; a web preview starts no
 * session.
 */
import { isWebPreview } from "@/core/buildSettings";
import type { Feature } from "@/core/feature";
import { radarFamily } from "./family";
import { RADAR_BIO_ADAPTER_ID } from "./kinds";
import { RadarMacScanner } from "./RadarMacScanner";
import { flushRadarLocalNights } from "./watch/localNights";
import { disposeRadarBleSession, ensureRadarBleSession } from "./watch/session";

export const radar: Feature = {
  deviceFamilies: [radarFamily],
  devicePanels: { radar: () => import("./panels") },
  deviceSetups: [{ kinds: [RADAR_BIO_ADAPTER_ID], CodeScanner: RadarMacScanner }],
  start: isWebPreview ? [] : ensureRadarBleSession,
  onLeave: flushRadarLocalNights,
  reset: { stop: disposeRadarBleSession },
};
