import { createSerialQueue, wait, withTimeLimit } from "@/core/async";
import { createLog } from "@/core/log";
import { normalizeBleMac, normalizeUserDeviceId } from "@/features/nights/devices/deviceIds";
import { kindOf } from "@/features/nights/devices/deviceKinds";
import { getUserDevices } from "@/features/nights/devices/userDevices";
import { isSingleSdkBuildFlavor } from "../buildFlavor";
import { adapterDebugFamily, getFamilies } from "../contract/families";
import type { NativeLink } from "../contract/link";
import type { DeviceFamily, DeviceRef } from "../contract/types";
import { shouldSkipCrossSdkDisconnect } from "../debugLock";
import { getNativeLink, getNativeLinkOf, getNativeLinks } from "../registry";
import { type OwnershipStep, QEL_WIFI_CONNECT, QUIET_SCAN } from "./ownershipSteps";

/** Longer than any SDK takes to drop a link; one that never answers must not end all connecting. */
const CALL_LIMIT_MS = 8000;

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

function familiesOf(who: OwnershipStep["moves"][number][0], served: string): DeviceFamily[] {
  if (who === "others") return getFamilies().filter((family) => family !== adapterDebugFamily(served));
  return who === "worn" ? getFamilies(who) : [who];
}

async function take({ moves, hides, waitMs }: OwnershipStep, served = ""): Promise<void> {
  const calls = moves.flatMap(([who, ...actions]) =>
    familiesOf(who, served).flatMap((family) => actions.map((action) => ({ family, action }))),
  );
  for (const { family, action } of calls) {
    const link = getNativeLink(family);
    if (!link || (action === "spare" && shouldSkipCrossSdkDisconnect(family))) continue;
    await tryCall(family, () => (action === "stop" ? link.stopScan() : drop(link)));
  }
  if (hides) await tryCall(hides.from, () => hide(hides));
  if (waitMs) await wait(waitMs);
}

async function isLinked(link: NativeLink, to?: string): Promise<boolean> {
  const ask = async () =>
    (await link.isLinkUp()) && (to === undefined || normalizeBleMac(await link.getLinkedMac()) === normalizeBleMac(to));
  return withTimeLimit(ask(), CALL_LIMIT_MS).catch(() => false);
}

async function isPillowLinked(): Promise<boolean> {
  const answers = await Promise.all(getNativeLinks("pillow").map((link) => isLinked(link)));
  return answers.includes(true);
}

async function takeScanStep(adapterId: string): Promise<void> {
  const { scan, scanBesidePillow } = kindOf(adapterId)?.radio ?? {};
  const step = scanBesidePillow && (await isPillowLinked()) ? scanBesidePillow : scan;
  if (step) await take(step, adapterId);
}

async function takeConnectStep({ adapterId, deviceId }: DeviceRef): Promise<void> {
  const { connect, connectAgain } = kindOf(adapterId)?.radio ?? {};
  const link = connectAgain && getNativeLinkOf(adapterId);
  if (link && (await isLinked(link, deviceId))) return take(connectAgain, adapterId);
  // Among wearables, a build with one maker's SDK has nobody to keep away.
  if (connect && (connectAgain || !isSingleSdkBuildFlavor())) await take(connect, adapterId);
}

/**
 * The makers' SDKs share the phone's one radio and know nothing of each other: before one of them scans or connects,
 * the others stop or let go. None of these steps fails.
 */
export const prepareBleScanForAdapter = (adapterId: string): Promise<void> => steps.run(() => takeScanStep(adapterId));
export const beforeConnectForAdapter = (device: DeviceRef): Promise<void> => steps.run(() => takeConnectStep(device));

/** Before a cloud bed is looked for, and before it is given the Wi-Fi. */
export const prepareQelWifiScan = (): Promise<void> => steps.run(() => take(QUIET_SCAN));
export const prepareQelWifiConnect = (): Promise<void> => steps.run(() => take(QEL_WIFI_CONNECT));

/** At an account's end: what is still linked would tell the next user of the former one's nights. */
export const releaseAllLinks = (): Promise<void> =>
  steps.run(async () => {
    await take({ moves: [["others", "stop", "drop"]], waitMs: 0 });
    for (const link of getNativeLinks()) link.clearSessionCache();
  });
