import { singleFlight, withTimeLimit } from "@/core/async";
import { createLog } from "@/core/log";
import { HOUR_MS, MINUTE_MS } from "@/core/time";
import { isOmeRadarAdapter, isWearableAdapter, normalizeBleMac } from "@/features/nights/devices/deviceIds";
import { kindOf } from "@/features/nights/devices/deviceKinds";
import type { UserDevice } from "@/features/nights/devices/types";
import { getUserDevices } from "@/features/nights/devices/userDevices";
import { canIngestDeviceHealth, mayStoreDeviceNight } from "@/features/user/consent/gates";
import { isAppActive } from "@/platform/appState";
import { openedPages } from "@/ui/pages";
import type { DeviceRef } from "../contract/types";
import { isAdapterAllowedByDebugLock } from "../debugLock";
import { deviceManager } from "../deviceManager";
import { getLastConnectedDevice } from "../links/lastDevice";
import { ensureDeviceLinkReady, isInUse } from "../links/linkReady";
import { askLinkedMac, holdTurn, isSomebodyInBed, reach } from "../links/reach";
import { borrowRadio } from "../links/setupLinks";
import { getAdapter } from "../registry";
import { beforeConnectForAdapter } from "../scan/ownership";
import { isActiveSession, sensorDeviceKey } from "../session";
import { filedNights } from "./deviceNights";
import { owesLastNight, syncNightOf } from "./morningSync";
import { isBackgroundSleepSyncInFlight, pullSleepDataGuarded } from "./sleepPulls";

const LINK_MS = 30_000;
const NIGHT_MS = 60_000;
const LEAVE_MS = 5000;

const log = createLog("deviceStore");

const isNearby = ({ adapterId }: DeviceRef) => getAdapter(adapterId)?.connectionType === "ble";

/** The other devices tell no sleep, or their maker's cloud is asked for it. */
const tellsNights = (device: UserDevice): boolean =>
  isWearableAdapter(device.adapterId) || (device.isPrimary && isOmeRadarAdapter(device.adapterId) && !isNearby(device));

const countsSnoring = ({ adapterId }: UserDevice) => kindOf(adapterId)?.memory === "counts";

/** The main sleep device first, then the one used last. */
const byUse = (a: UserDevice, b: UserDevice) =>
  Number(b.isPrimary) - Number(a.isPrimary) || b.lastConnectedAt - a.lastConnectedAt;

async function findDevice(isWanted: (device: UserDevice) => boolean): Promise<UserDevice | undefined> {
  const devices = (await getUserDevices()).filter(({ adapterId }) => isAdapterAllowedByDebugLock(adapterId));
  return devices.filter(isWanted).sort(byUse)[0];
}

/** Whose night is fetched, whichever device was opened last. */
const findTeller = () => findDevice(tellsNights);

/** Reads a device that isn't the one in use, which stays so. Answers whether it was there. */
async function readBeside(device: UserDevice): Promise<boolean> {
  const adapter = getAdapter(device.adapterId);
  if (!adapter) return false;
  const linked = await askLinkedMac(device.adapterId);
  // A pillow that can't tell its address may be helping a sleeper, and keeps its link.
  if (linked === normalizeBleMac(device.deviceId) || (linked === "" && countsSnoring(device))) {
    adapter.adoptLink?.(device.deviceId);
    await syncNightOf(device);
    return true;
  }
  const read = async () => {
    // A pillow is linked beside the others.
    if (isNearby(device) && !countsSnoring(device)) await beforeConnectForAdapter(device);
    try {
      await withTimeLimit(adapter.connect(device.deviceId), LINK_MS);
    } catch (failure) {
      log.info("not read", device.adapterId, failure);
      return false;
    }
    await withTimeLimit(syncNightOf(device), NIGHT_MS).catch(() => undefined);
    // The user may have opened it meanwhile.
    if (!isInUse(device)) await withTimeLimit(adapter.disconnect(), LEAVE_MS).catch(() => undefined);
    return true;
  };
  return isNearby(device) ? borrowRadio(read) : read();
}

/**
 * Takes a device into use where no other device is, or would be if it were in reach: a snore pillow must be linked
 * again in the evening. Answers whether it was there.
 */
async function ask(device: UserDevice, mayGoOn: () => boolean): Promise<boolean> {
  const last = await getLastConnectedDevice();
  const isAlone = !deviceManager.getActiveAdapter() && (!last || sensorDeviceKey(last) === sensorDeviceKey(device));
  return isAlone ? reach(device, { mayGoOn }).catch(() => false) : readBeside(device);
}

let triedAt = 0;
let nextLook: ReturnType<typeof setTimeout> | undefined;

/** Who lies in bed with the phone in his hand may get up any minute. */
function lookAgain(): void {
  clearTimeout(nextLook);
  nextLook = setTimeout(() => void (isAppActive() && fetchOwedNight()), MINUTE_MS);
}

const isDeviceOpen = () => openedPages().some(({ name, isOpen }) => name === "deviceControl" && isOpen);

/**
 * Fetches last night from the main sleep device, whichever device was used last. While somebody lies in bed it waits, if it
 * would cost him the pillow's help or the radar's watch; afterwards both are linked again at once. Never fails.
 */
export const fetchOwedNight = singleFlight(async (): Promise<void> => {
  const mayGoOn = holdTurn();
  const device = await findTeller();
  if (!device || !mayStoreDeviceNight() || !(await owesLastNight(device).catch(() => false))) return;
  // The device was asked just now, or is out of reach.
  if (isWearableAdapter(device.adapterId) && isActiveSession(device)) return;
  const inUse = deviceManager.getActiveAdapter();
  const isInBed = isNearby(device) ? await isSomebodyInBed(device) : null;
  if (isInBed) return lookAgain();
  if (!mayGoOn() || isBackgroundSleepSyncInFlight()) return;
  if (isNearby(device) && (isInBed !== null || inUse?.connectionType === "ble")) {
    // A device in a drawer must not cost another its link at every look at the phone, nor under the user's eyes.
    if (isDeviceOpen() || Math.abs(Date.now() - triedAt) < HOUR_MS) return;
    triedAt = Date.now();
  }
  await ask(device, mayGoOn);
});

let triedPillowAt = 0;

/**
 * What a snore pillow counted belongs to the night, too, though a ring is in use: it is read beside it, until it has told
 * the night whole. Never fails.
 */
export const fetchCountedNight = singleFlight(async (): Promise<void> => {
  const mayGoOn = holdTurn();
  const pillow = canIngestDeviceHealth() ? await findDevice(countsSnoring) : undefined;
  // The one in use has been asked.
  if (!pillow || isInUse(pillow) || !(await owesLastNight(pillow).catch(() => false))) return;
  const isLinked = (await askLinkedMac(pillow.adapterId)) !== null;
  // One in another room must not be looked for each time that the phone is taken up.
  if (!isLinked && Math.abs(Date.now() - triedPillowAt) < HOUR_MS) return;
  if (!mayGoOn() || isBackgroundSleepSyncInFlight() || isDeviceOpen()) return;
  if (!isLinked) triedPillowAt = Date.now();
  await readBeside(pillow);
});

/**
 * Last night of the main sleep device that the user has just chosen, whatever the hour: so far another one was asked. Who
 * lies in bed keeps the pillow's help.
 */
export async function fetchChosenNight(): Promise<void> {
  const device = await findTeller();
  if (!device?.isPrimary || isActiveSession(device)) return;
  if (!(isNearby(device) && (await isSomebodyInBed(device)))) await fetchNightNow();
}

/** Fetches last night at the user's wish, at any hour. Answers whose night it asked for, and whether that was there. */
export async function fetchNightNow(): Promise<{ device: UserDevice; isThere: boolean } | null> {
  const device = await findTeller();
  if (!device) return null;
  const isThere = (isInUse(device) && (await ensureDeviceLinkReady())) || (await ask(device, () => true));
  if (isThere && isInUse(device)) await pullSleepDataGuarded({ retry: true }).catch(() => undefined);
  await filedNights(device);
  return { device, isThere };
}
