import { singleFlight, withTimeLimit } from "@/core/async";
import { createLog } from "@/core/log";
import { HOUR_MS } from "@/core/time";
import { isWearableAdapter, normalizeBleMac, normalizeUserDeviceId } from "@/features/nights/devices/deviceIds";
import type { UserDevice } from "@/features/nights/devices/types";
import { getUserDevices } from "@/features/nights/devices/userDevices";
import { mayStoreDeviceNight } from "@/features/user/consent/gates";
import { beginAttempt, holdWish } from "../attempts";
import type { DeviceRef } from "../contract/types";
import { isAdapterAllowedByDebugLock, loadDeviceDebugLock } from "../debugLock";
import { deviceManager } from "../deviceManager";
import { getNativeLinkOf } from "../registry";
import { isScanning } from "../scan/scan";
import { isActiveSession } from "../session";
import { getConnectedMac, linkDevice, linkUnderWay } from "./connect";
import { getLastConnectedDevice } from "./lastDevice";
import { ensureDeviceLinkReady } from "./linkReady";
import { isMorningSleepSyncWindow, maybeMorningSleepSync, owesLastNight } from "./morningSync";
import { pullLastData } from "./pulls";
import { ensureSleepMonitoring, isBackgroundSleepSyncInFlight } from "./sleepPulls";
import { isOwnDevice } from "./snapshot";

const PILLOW = "snore-pillow";
const LINK_ANSWER_MS = 4000;
const RETURN_ANSWER_MS = 1500;

const log = createLog("deviceStore");

/** For links that nobody asked for: false once the user looks for a device, links one or wants another one. */
function holdTurn(): () => boolean {
  const isWished = holdWish();
  return () => isWished() && !linkUnderWay() && !isScanning();
}

/** The address that the adapter's SDK is linked to, "" when it can't tell; null without a link. */
async function askLinkedMac(adapterId: string): Promise<string | null> {
  const link = getNativeLinkOf(adapterId);
  if (!link) return null;
  const ask = async () => ((await link.isLinkUp()) ? normalizeBleMac(await link.getLinkedMac()) : null);
  return withTimeLimit(ask(), LINK_ANSWER_MS).catch(() => null);
}

/** The app listens to it, and its adapter knows whom it reads. */
function isInUse(device: DeviceRef): boolean {
  const adapterId = deviceManager.getActiveAdapter()?.id ?? "";
  return isActiveSession(device) && isActiveSession({ adapterId, deviceId: getConnectedMac() });
}

/** Its SDK has kept the link: the app only has to listen again. */
async function takeOver(device: DeviceRef): Promise<void> {
  if (isInUse(device)) return;
  const attempt = beginAttempt(device);
  await attempt.step(deviceManager.switchActiveDevice(device, { isLinked: true, attempt }));
}

interface Way {
  mayGoOn: () => boolean;
  /** Somebody may be lying on the snore pillow: its link is not given up for another one. */
  sparesPillow?: boolean;
  isLast?: boolean;
}

async function reach(device: DeviceRef, { mayGoOn, sparesPillow = false, isLast }: Way): Promise<boolean> {
  const isWorn = isWearableAdapter(device.adapterId);
  const isCoolWear = device.adapterId.startsWith("coolwear");
  const mac = isWorn ? await askLinkedMac(device.adapterId) : null;
  const isLinked = mac === "" || mac === normalizeBleMac(device.deviceId);
  if (!mayGoOn() || (sparesPillow && isWorn && (isCoolWear || !isLinked))) return false;
  await (isLinked ? takeOver(device) : linkDevice(device, { isLast }));
  if (isLinked && isCoolWear) {
    await pullLastData();
    await ensureSleepMonitoring().catch(() => undefined);
  }
  if (isWorn) void maybeMorningSleepSync();
  return true;
}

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

/** The main sleep device first, then the one used last. */
const byUse = (a: UserDevice, b: UserDevice) =>
  Number(b.isPrimary) - Number(a.isPrimary) || b.lastConnectedAt - a.lastConnectedAt;

let triedAt = 0;

/**
 * Who sleeps on the snore pillow may wear a ring too: once the pillow has told its night, the ring's is fetched. The
 * pillow stays the device that the next start brings back.
 */
async function goOnToWearable(): Promise<void> {
  const mayGoOn = holdTurn();
  if (deviceManager.getActiveAdapter()?.id !== PILLOW || isBackgroundSleepSyncInFlight()) return;
  // One that lies in a drawer must not cost the pillow its link at every look at the phone.
  if (Math.abs(Date.now() - triedAt) < HOUR_MS) return;
  const worn = (await getUserDevices()).filter(
    ({ adapterId }) => isWearableAdapter(adapterId) && isAdapterAllowedByDebugLock(adapterId),
  );
  const [device] = worn.sort(byUse);
  if (!device || !mayStoreDeviceNight() || !(await owesLastNight(device)) || !mayGoOn()) return;
  triedAt = Date.now();
  await reach(device, { mayGoOn, isLast: false });
}

/** While the pillow is linked nothing else is brought back, except in the morning, when all shall tell their night. */
async function mayReconnect(): Promise<boolean> {
  if (isMorningSleepSyncWindow() || (await askLinkedMac(PILLOW)) === null) return true;
  return (await getLastConnectedDevice())?.adapterId === PILLOW;
}

/** At the start and at every return: the device that was in use is linked again, and last night fetched. */
export async function resumeDevices(): Promise<void> {
  if (!(await ensureDeviceLinkReady(RETURN_ANSWER_MS)) && (await mayReconnect())) await connectLastDevice();
  await maybeMorningSleepSync();
  await goOnToWearable();
}
