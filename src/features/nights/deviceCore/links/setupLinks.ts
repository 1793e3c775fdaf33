import { createSerialQueue, withTimeLimit } from "@/core/async";
import { createLog } from "@/core/log";
import { normalizeBleMac } from "@/features/nights/devices/deviceIds";
import { getUserDevices } from "@/features/nights/devices/userDevices";
import { holdWish } from "../attempts";
import type { DeviceRef } from "../contract/types";
import { deviceManager } from "../deviceManager";
import { getAdapter, getNativeLinkOf } from "../registry";
import { sensorDeviceKey } from "../session";
import { linkDevice, linkUnderWay } from "./connect";

const ANSWER_MS = 3000;
const LINK_MS = 30_000;

const log = createLog("setupLinks");
/** The radio serves one purpose at a time. */
const steps = createSerialQueue();
/** The devices whose links a set-up has ended, until they stand again. */
let ended: readonly DeviceRef[] = [];
let isSettingUp = false;
let isLent = false;

/** A bed is being given its Wi-Fi, or a night is fetched from a device that isn't in use. */
export const isRadioTaken = (): boolean => isSettingUp || isLent;

async function isLinked({ adapterId, deviceId }: DeviceRef): Promise<boolean> {
  const link = getNativeLinkOf(adapterId);
  if (!link) return false;
  const ask = async () =>
    (await link.isLinkUp()) && normalizeBleMac(await link.getLinkedMac()) === normalizeBleMac(deviceId);
  return withTimeLimit(ask(), ANSWER_MS).catch(() => false);
}

const note = (): Promise<void> =>
  steps.run(async () => {
    const devices = await getUserDevices();
    const areLinked = await Promise.all(devices.map(isLinked));
    const activeId = deviceManager.getActiveAdapter()?.id;
    // The device in use first: to link it may cost the others their links.
    const linked = devices
      .filter((_, place) => areLinked[place])
      .sort((a, b) => Number(b.adapterId === activeId) - Number(a.adapterId === activeId));
    const known = new Set(linked.map(sensorDeviceKey));
    ended = [...linked, ...ended.filter((device) => !known.has(sensorDeviceKey(device)))];
  });

async function relink({ adapterId, deviceId }: DeviceRef): Promise<void> {
  const active = deviceManager.getActiveAdapter();
  if (!active || active.id === adapterId) return linkDevice({ adapterId, deviceId }, { isLast: false });
  // The bed stays the device in use.
  await getAdapter(adapterId)?.connect(deviceId);
  getNativeLinkOf(adapterId)?.ensureSession?.();
}

const restore = (): Promise<void> =>
  steps.run(async () => {
    const own = new Set((await getUserDevices()).map(sensorDeviceKey));
    for (const device of ended) {
      // What the user links himself goes first.
      if (linkUnderWay()) break;
      if (!own.has(sensorDeviceKey(device)) || (await isLinked(device))) continue;
      await withTimeLimit(relink(device), LINK_MS).catch((failure: unknown) =>
        log.warn("not linked again", device.adapterId, failure),
      );
    }
    ended = [];
  });

/** Notes the links before a bed gets its Wi-Fi, for which ring, pillow and radar have to let go of the radio. */
export function noteLinks(): Promise<void> {
  isSettingUp = true;
  return note();
}

/**
 * Brings the links back after the set-up, however it ended: without its link a pillow doesn't help and a radar doesn't
 * watch. Never fails.
 */
export async function restoreLinks(): Promise<void> {
  if (!isSettingUp) return;
  isSettingUp = false;
  await restore();
}

/** For work that takes the radio for a moment: what was linked is linked again at once, or after a set-up that began since. */
export async function borrowRadio<T>(work: () => Promise<T>): Promise<T> {
  isLent = true;
  const isWished = holdWish();
  try {
    await note();
    return await work();
  } finally {
    // What the user has linked himself meanwhile keeps the radio.
    const isLinkedSince = !isWished() && deviceManager.getActiveAdapter()?.connectionType === "ble";
    if (isLinkedSince && !isSettingUp) ended = [];
    if (!isSettingUp) await restore();
    isLent = false;
  }
}
