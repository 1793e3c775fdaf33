import { once, singleFlight, withTimeLimit } from "@/core/async";
import { createLog } from "@/core/log";
import { HOUR_MS } from "@/core/time";
import { normalizeUserDeviceId } from "@/features/nights/devices/deviceIds";
import { adapterDebugFamily } from "../contract/families";
import type { DeviceFamily, DeviceRef } from "../contract/types";
import { isAdapterAllowedByDebugLock, loadDeviceDebugLock } from "../debugLock";
import { deviceManager } from "../deviceManager";
import { getNativeLink } from "../registry";
import { linkUnderWay } from "./connect";
import { getLastConnectedDevice } from "./lastDevice";
import { ensureDeviceLinkReady } from "./linkReady";
import { isMorningSleepSyncWindow, maybeMorningSleepSync } from "./morningSync";
import { fetchOwedNight } from "./owedNight";
import { askLinkedMac, holdTurn, reach, takeOver } from "./reach";
import { isOwnDevice } from "./snapshot";

const PILLOW = "snore-pillow";
const RETURN_ANSWER_MS = 1500;
const LEAVE_MS = 5000;

const log = createLog("deviceStore");

/** The snore pillow whose link has outlasted the app, under the best known address. */
async function findLinkedPillow(last: DeviceRef | null) {
  const mac = await askLinkedMac(PILLOW);
  const known = mac || (last?.adapterId === PILLOW ? last.deviceId : "");
  return { isLinked: mac !== null, device: { adapterId: PILLOW, deviceId: normalizeUserDeviceId(PILLOW, known) } };
}

/**
 * Brings back the device that was linked last, if it is the present user's; a snore pillow that is still linked goes
 * first. Answers whether a device is linked then.
 */
export const connectLastDevice = singleFlight(async (): Promise<boolean> => {
  const mayGoOn = holdTurn();
  await loadDeviceDebugLock();
  const last = await getLastConnectedDevice();
  if (last && !isAdapterAllowedByDebugLock(last.adapterId)) return false;
  const coming = linkUnderWay();
  if (coming) return coming;

  const pillow = await findLinkedPillow(last);
  if (pillow.isLinked && pillow.device.deviceId && (await isOwnDevice(pillow.device))) {
    if (!mayGoOn()) return false;
    await takeOver(pillow.device);
    return true;
  }
  if (!last || !(await isOwnDevice(last))) return false;
  try {
    return await reach(last, { mayGoOn, sparesPillow: pillow.isLinked });
  } catch (failure) {
    log.info("not reconnected:", failure);
    return false;
  }
});

/** While the pillow is linked nothing else is brought back, except in the morning, when all shall tell their night. */
async function mayReconnect(): Promise<boolean> {
  if (isMorningSleepSyncWindow() || (await askLinkedMac(PILLOW)) === null) return true;
  return (await getLastConnectedDevice())?.adapterId === PILLOW;
}

/** At the start and at every return: the device that was in use is linked again, and last night fetched. */
export async function resumeDevices(): Promise<void> {
  if (!(await ensureDeviceLinkReady(RETURN_ANSWER_MS)) && (await mayReconnect())) await connectLastDevice();
  await maybeMorningSleepSync();
  await fetchOwedNight();
}

let renewedAt = 0;

async function renewLink(family: DeviceFamily): Promise<void> {
  const adapter = deviceManager.getActiveAdapter();
  // One that stays mute all the same is left in peace for a while.
  const isDue = Math.abs(Date.now() - renewedAt) >= HOUR_MS;
  if (!adapter || adapterDebugFamily(adapter.id) !== family || !isDue) return;
  renewedAt = Date.now();
  const device = { adapterId: adapter.id, deviceId: adapter.getMac() };
  const mayGoOn = holdTurn();
  try {
    await withTimeLimit(adapter.disconnect(), LEAVE_MS);
    await reach(device, { mayGoOn, isLast: false });
  } catch (failure) {
    log.info("link not renewed:", failure);
  }
}

/** An SDK may wait for ever for an answer of its device, and refuse all else meanwhile: then the link is renewed. */
export const watchForSilence = once(async () => {
  for (const family of ["crp", "healthwear"] satisfies DeviceFamily[]) {
    getNativeLink(family)?.onSilence?.(() => void renewLink(family));
  }
});
