import { once, singleFlight, withTimeLimit } from "@/core/async";
import { createLog } from "@/core/log";
import { HOUR_MS, localClock } from "@/core/time";
import { normalizeUserDeviceId } from "@/features/nights/devices/deviceIds";
import { adapterIdsOf } from "@/features/nights/devices/deviceKinds";
import { getUserDevices } from "@/features/nights/devices/userDevices";
import type { NativeLink } from "../contract/link";
import type { DeviceRef } from "../contract/types";
import { isAdapterAllowedByDebugLock, loadDeviceDebugLock } from "../debugLock";
import { deviceManager } from "../deviceManager";
import { isOwnDevice } from "../live/snapshot";
import { isMorningSleepSyncWindow, maybeMorningSleepSync } from "../nights/morningSync";
import { fetchCountedNight, fetchOwedNight } from "../nights/owedNight";
import { isSleepOrBandSyncInFlight } from "../nights/sleepPulls";
import { getNativeLinkOf, getNativeLinks } from "../registry";
import { linkUnderWay, subscribeReadDevices } from "./connect";
import { getLastConnectedDevice } from "./lastDevice";
import { ensureDeviceLinkReady } from "./linkReady";
import { askLinkedMac, holdTurn, reach, reachBeside, takeOver } from "./reach";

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

const EVENING = 18;
const MORNING = 5;
/** Whether somebody may soon lie down. */
function isNightNear(): boolean {
  const { hour } = localClock();
  return hour >= EVENING || hour < MORNING;
}

/** Another device took the pillow's link, and the pillow hasn't it back yet. */
let isPillowOwed = false;

async function restoreHelp(adapterId: string, mayGoOn: () => boolean): Promise<void> {
  const link = getNativeLinkOf(adapterId);
  const [pillow] = (await getUserDevices())
    .filter((device) => device.adapterId === adapterId && isAdapterAllowedByDebugLock(adapterId))
    .sort((a, b) => b.lastConnectedAt - a.lastConnectedAt);
  if (!pillow || !(await link?.isHelpOn?.())) return;
  const isLinked = (await askLinkedMac(adapterId)) !== null || (await reachBeside(pillow, mayGoOn));
  if (isLinked) isPillowOwed = false;
}

/**
 * A snore pillow helps only while it is linked: who looks at his ring must not end that for who sleeps on it. It is linked
 * beside the device in use.
 */
const restorePillow = singleFlight(async (): Promise<void> => {
  const mayGoOn = holdTurn();
  if (!isPillowOwed && !isNightNear()) return;
  for (const adapterId of adapterIdsOf("pillow")) {
    await restoreHelp(adapterId, mayGoOn).catch((failure) => log.info("pillow not linked again:", failure));
  }
});

/** At the start and at every return: the device that was in use is linked again, and last night fetched. */
export async function resumeDevices(): Promise<void> {
  if (!(await ensureDeviceLinkReady(RETURN_ANSWER_MS)) && (await mayReconnect())) await connectLastDevice();
  await maybeMorningSleepSync();
  await fetchOwedNight();
  // While a device still tells its nights, that comes first.
  if (isSleepOrBandSyncInFlight()) return;
  await restorePillow();
  await fetchCountedNight();
}

let renewedAt = 0;

async function renewLink(link: NativeLink): Promise<void> {
  const adapter = deviceManager.getActiveAdapter();
  // A device that stays mute all the same is left in peace for a while.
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

export const watchForTakenPillows = once(async () => {
  subscribeReadDevices(({ tookPillow }) => {
    isPillowOwed ||= tookPillow;
    void restorePillow();
  });
});
