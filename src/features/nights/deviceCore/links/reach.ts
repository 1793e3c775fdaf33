import { withTimeLimit } from "@/core/async";
import { isWearableAdapter, normalizeBleMac } from "@/features/nights/devices/deviceIds";
import { kindOf } from "@/features/nights/devices/deviceKinds";
import { beginAttempt, holdWish } from "../attempts";
import type { DeviceRef } from "../contract/types";
import { deviceManager } from "../deviceManager";
import { maybeMorningSleepSync } from "../nights/morningSync";
import { pullLastData } from "../nights/pulls";
import { ensureSleepMonitoring } from "../nights/sleepPulls";
import { getAdapter, getNativeLinkOf, getNativeLinks } from "../registry";
import { isScanning } from "../scan/scan";
import { linkDevice, linkUnderWay } from "./connect";
import { isInUse } from "./linkReady";
import { isRadioTaken } from "./setupLinks";

const LINK_ANSWER_MS = 4000;

/** For links that nobody asked for: false once the radio is taken, or the user wants another device. */
export function holdTurn(): () => boolean {
  const isWished = holdWish();
  return () => isWished() && !linkUnderWay() && !isScanning() && !isRadioTaken();
}

/** The address that the adapter's SDK is linked to, "" when it can't tell; null without a link. */
export async function askLinkedMac(adapterId: string): Promise<string | null> {
  const link = getNativeLinkOf(adapterId);
  if (!link) return null;
  const ask = async () => ((await link.isLinkUp()) ? normalizeBleMac(await link.getLinkedMac()) : null);
  return withTimeLimit(ask(), LINK_ANSWER_MS).catch(() => null);
}

/**
 * Whether somebody lies on the linked snore pillow, or before the linked radar: a link that he didn't ask for must not cost
 * him theirs. Null where neither is linked. `besides`: the device that is to be linked.
 */
export async function isSomebodyInBed(besides: DeviceRef): Promise<boolean | null> {
  const links = [...getNativeLinks("pillow"), ...getNativeLinks("radar")];
  const asked = links.map(async (link) => {
    if (link === getNativeLinkOf(besides.adapterId) || !(await link.isLinkUp())) return null;
    return (await link.seesSomebody?.()) ?? false;
  });
  const told = await Promise.all(asked.map((answer) => withTimeLimit(answer, LINK_ANSWER_MS).catch(() => null)));
  return told.includes(true) || (told.includes(false) ? false : null);
}

/** Its SDK has kept the link: the app only has to listen again. */
export async function takeOver(device: DeviceRef): Promise<void> {
  if (isInUse(device)) return;
  const attempt = beginAttempt(device);
  await attempt.step(deviceManager.switchActiveDevice(device, { isLinked: true, attempt }));
}

interface Way {
  mayGoOn: () => boolean;
  /** The snore pillow is linked: its link is not given up for another one. */
  sparesPillow?: boolean;
  isLast?: boolean;
}

/** Makes a known device the one in use, though nobody asked for it now. Answers whether it is. */
export async function reach(device: DeviceRef, { mayGoOn, sparesPillow = false, isLast }: Way): Promise<boolean> {
  const isWorn = isWearableAdapter(device.adapterId);
  const mustWatch = kindOf(device.adapterId)?.memory === "nights";
  const mac = isWorn ? await askLinkedMac(device.adapterId) : null;
  const isLinked = mac === "" || mac === normalizeBleMac(device.deviceId);
  const usesRadio = !isLinked && getNativeLinkOf(device.adapterId) !== null;
  if (usesRadio && (await isSomebodyInBed(device))) return false;
  if (!mayGoOn() || (sparesPillow && isWorn && (mustWatch || !isLinked))) return false;
  await (isLinked ? takeOver(device) : linkDevice(device, { isLast }));
  if (isLinked && mustWatch) {
    await pullLastData();
    await ensureSleepMonitoring().catch(() => undefined);
  }
  if (isWorn) void maybeMorningSleepSync();
  return true;
}

/** Links a known device beside the one in use, which stays so. Nobody loses his link by it. Answers whether it was done. */
export async function reachBeside({ adapterId, deviceId }: DeviceRef, mayGoOn: () => boolean): Promise<boolean> {
  const adapter = getAdapter(adapterId);
  if (!adapter || !mayGoOn()) return false;
  await adapter.connect(deviceId);
  return true;
}
