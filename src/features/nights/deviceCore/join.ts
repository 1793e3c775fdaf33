import { wait } from "@/core/async";
import { isWebPreview } from "@/core/buildSettings";
import type { Feature } from "@/core/feature";
import { registerRadarRoute } from "@/features/nights/devices/userDevices";
import { loadDeviceDebugLock } from "./debugLock";
import { deviceManager } from "./deviceManager";
import { getAdapter } from "./registry";
import { releaseAllLinks } from "./scan/ownership";
// These listen from the start on.
import "./nights/afterConsent";
import "./live/applyReading";
import { resumeDevices, watchForSilence, watchForTakenPillows } from "./links/reconnect";
import { holdAccount, resetDeviceState } from "./live/snapshot";
import { startDeviceFeeds, stopDeviceFeeds } from "./nights/sleepFeeds";

/** The start itself has enough to do. */
const START_DELAY_MS = 2500;

async function resumeAfterStart(): Promise<void> {
  const isSameAccount = holdAccount();
  await wait(START_DELAY_MS);
  if (isSameAccount()) await resumeDevices();
}

registerRadarRoute((adapterId) => getAdapter(adapterId)?.connectionType === "cloud");

/** Not waited for: a device out of reach must not hold up a logout. Nothing that it still tells is taken in. */
function leaveDevices(): void {
  stopDeviceFeeds();
  deviceManager.forget();
  resetDeviceState();
  void releaseAllLinks();
}

export const deviceCore: Feature = {
  start: isWebPreview
    ? loadDeviceDebugLock
    : [loadDeviceDebugLock, startDeviceFeeds, watchForSilence, watchForTakenPillows, resumeAfterStart],
  onReturn: resumeDevices,
  reset: { stop: leaveDevices },
};
