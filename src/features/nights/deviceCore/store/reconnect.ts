import { once, singleFlight, withTimeLimit } from "@/core/async";
import { createLog } from "@/core/log";
import { HOUR_MS } from "@/core/time";
import { normalizeUserDeviceId } from "@/features/nights/devices/deviceIds";
import { adapterIdsOf } from "@/features/nights/devices/deviceKinds";
import type { NativeLink } from "../contract/link";
import type { DeviceRef } from "../contract/types";
import { isAdapterAllowedByDebugLock, loadDeviceDebugLock } from "../debugLock";
import { deviceManager } from "../deviceManager";
import { getNativeLinkOf, getNativeLinks } from "../registry";
import { linkUnderWay } from "./connect";
import { getLastConnectedDevice } from "./lastDevice";
import { ensureDeviceLinkReady } from "./linkReady";
import { isMorningSleepSyncWindow, maybeMorningSleepSync } from "./morningSync";
import { fetchOwedNight } from "./owedNight";
import { askLinkedMac, holdTurn, reach, takeOver } from "./reach";
import { isOwnDevice } from "./snapshot";

const RETURN_ANSWER_MS = 1500;
const LEAVE_MS = 5000;

const log = createLog("deviceStore");

/** The snore pillow whose link has outlasted the app, under the best known address. */
async function findLinkedPillow(last: DeviceRef | null): Promise<DeviceRef | null> {
  for (const adapterId of adapterIdsOf("pillow")) {
    const mac = await askLinkedMac(adapterId);
    if (mac === null) continue;
    const known = mac || (last?.adapterId === adapterId ? last.deviceId : "");
    return { adapterId, deviceId: normalizeUserDeviceId(adapterId, known) };
  }
  return null;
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
  if (pillow?.deviceId && (await isOwnDevice(pillow))) {
    if (!mayGoOn()) return false;
    await takeOver(pillow);
    return true;
  }
  if (!last || !(await isOwnDevice(last))) return false;
  try {
    return await reach(last, { mayGoOn, sparesPillow: pillow !== null });
  } catch (failure) {
    log.info("not reconnected:", failure);
    return false;
  }
});

/** While the pillow is linked nothing else is brought back, except in the morning, when all shall tell their night. */
async function mayReconnect(): Promise<boolean> {
  if (isMorningSleepSyncWindow()) return true;
  const last = await getLastConnectedDevice();
  const pillow = await findLinkedPillow(last);
  return !pillow || pillow.adapterId === last?.adapterId;
}

/** At the start and at every return: the device that was in use is linked again, and last night fetched. */
export async function resumeDevices(): Promise<void> {
  if (!(await ensureDeviceLinkReady(RETURN_ANSWER_MS)) && (await mayReconnect())) await connectLastDevice();
  await maybeMorningSleepSync();
  await fetchOwedNight();
}

let renewedAt = 0;

async function renewLink(link: NativeLink): Promise<void> {
  const adapter = deviceManager.getActiveAdapter();
  // One that stays mute all the same is left in peace for a while.
  const isDue = Math.abs(Date.now() - renewedAt) >= HOUR_MS;
  if (!adapter || getNativeLinkOf(adapter.id) !== link || !isDue) return;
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
  for (const link of getNativeLinks()) link.onSilence?.(() => void renewLink(link));
});
