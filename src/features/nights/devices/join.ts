import type { Feature } from "@/core/feature";
import { resetLiveSensor } from "./liveSensor";
import { applyUserDevicesFromSync, getUserDevicesForSync } from "./userDevices";

export const devices: Feature = {
  domains: {
    device_registry: { collect: getUserDevicesForSync, accepts: Array.isArray, apply: applyUserDevicesFromSync },
  },
  reset: { forget: resetLiveSensor },
};
