import { createSerialQueue, wait, withTimeLimit } from "@/core/async";
import { createLog } from "@/core/log";
import { normalizeBleMac, normalizeUserDeviceId } from "@/features/nights/devices/deviceIds";
import { getUserDevices } from "@/features/nights/devices/userDevices";
import { isSingleSdkBuildFlavor } from "../buildFlavor";
import type { NativeLink } from "../contract/link";
import type { DeviceFamily, DeviceRef } from "../contract/types";
import { shouldSkipCrossSdkDisconnect } from "../debugLock";
import { getNativeLink } from "../registry";
import {
  ALL_LINKS,
  CONNECT_STEPS,
  type OwnershipStep,
  PILLOW_SCAN,
  PILLOW_SCAN_KEEPING_LINK,
  QEL_WIFI_CONNECT,
  QEL_WIFI_SCAN,
  SCAN_STEPS,
  SCAN_STEPS_BESIDE_PILLOW,
} from "./ownershipSteps";

const PILLOW = "snore-pillow";
/** Longer than any SDK takes to drop a link; one that never answers must not end all connecting. */
const CALL_LIMIT_MS = 8000;
const PILLOW_CONNECT_WAIT_MS = 1200;

const log = createLog("ownership");

/** One step at a time: the rest of a scan's step would drop the link that a connect has just made. */
const steps = createSerialQueue();

async function tryCall(family: DeviceFamily, call: () => Promise<void>): Promise<void> {
  try {
    await withTimeLimit(call(), CALL_LIMIT_MS);
  } catch (failure) {
    log.info(family, "went on without an answer", failure);
  }
}

const drop = (link: NativeLink): Promise<void> =>
  link.forceDisconnect ? link.forceDisconnect().catch(() => link.disconnect()) : link.disconnect();

async function hide({ from, devicesOf }: NonNullable<OwnershipStep["hides"]>): Promise<void> {
  const link = getNativeLink(from);
  if (!link?.setScanExcludeMacs) return;
  const saved = (await getUserDevices()).filter(({ adapterId }) => adapterId === devicesOf);
  const macs = saved.map(({ deviceId }) => normalizeUserDeviceId(devicesOf, deviceId));
  await link.setScanExcludeMacs(macs.filter((mac) => mac.length === 12));
}

async function take({ moves, hides, waitMs }: OwnershipStep): Promise<void> {
  for (const [family, ...actions] of moves) {
    const link = getNativeLink(family);
    if (!link) continue;
    for (const action of actions) {
      if (action === "spare" && shouldSkipCrossSdkDisconnect(family)) continue;
      await tryCall(family, () => (action === "stop" ? link.stopScan() : drop(link)));
    }
  }
  if (hides) await tryCall(hides.from, () => hide(hides));
  if (waitMs) await wait(waitMs);
}

async function isPillowLinked(to?: string): Promise<boolean> {
  const link = getNativeLink("pillow");
  if (!link) return false;
  const isLinked = async () =>
    (await link.isLinkUp()) && (to === undefined || normalizeBleMac(await link.getLinkedMac()) === normalizeBleMac(to));
  return withTimeLimit(isLinked(), CALL_LIMIT_MS).catch(() => false);
}

async function takeScanStep(adapterId: string): Promise<void> {
  const beside = SCAN_STEPS_BESIDE_PILLOW[adapterId];
  const step = beside && (await isPillowLinked()) ? beside : SCAN_STEPS[adapterId];
  if (step) await take(step);
}

async function takeConnectStep({ adapterId, deviceId }: DeviceRef): Promise<void> {
  if (adapterId !== PILLOW) {
    const step = CONNECT_STEPS[adapterId];
    if (step && !isSingleSdkBuildFlavor()) await take(step);
    return;
  }
  if (await isPillowLinked(deviceId)) return take(PILLOW_SCAN_KEEPING_LINK);
  await take(PILLOW_SCAN);
  await wait(PILLOW_CONNECT_WAIT_MS);
}

/**
 * The makers' SDKs share the phone's one radio and know nothing of each other: before one of them scans or connects,
 * the others stop or let go. None of these steps fails.
 */
export const prepareBleScanForAdapter = (adapterId: string): Promise<void> => steps.run(() => takeScanStep(adapterId));
export const beforeConnectForAdapter = (device: DeviceRef): Promise<void> => steps.run(() => takeConnectStep(device));

/** Before a cloud bed is looked for, and before it is given the Wi-Fi. */
export const prepareQelWifiScan = (): Promise<void> => steps.run(() => take(QEL_WIFI_SCAN));
export const prepareQelWifiConnect = (): Promise<void> => steps.run(() => take(QEL_WIFI_CONNECT));

/** At an account's end: what is still linked would tell the next user of the former one's nights. */
export const releaseAllLinks = (): Promise<void> =>
  steps.run(async () => {
    await take(ALL_LINKS);
    for (const [family] of ALL_LINKS.moves) getNativeLink(family)?.clearSessionCache();
  });
