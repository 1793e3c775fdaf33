import type { Feature } from "@/core/feature";
import { resetLiveSensor } from "./liveSensor";
import { applyUserDevicesFromSync, getUserDevices, getUserDevicesForSync } from "./userDevices";

export const devices: Feature = {
  // Much is decided by the list of devices at a moment that can't wait for it.
  start: getUserDevices,
  domains: {
    device_registry: { collect: getUserDevicesForSync, accepts: Array.isArray, apply: applyUserDevicesFromSync },
  },
  reset: { forget: resetLiveSensor },
};
