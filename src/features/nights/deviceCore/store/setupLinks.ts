import { createSerialQueue, withTimeLimit } from "@/core/async";
import { createLog } from "@/core/log";
import { normalizeBleMac } from "@/features/nights/devices/deviceIds";
import { getUserDevices } from "@/features/nights/devices/userDevices";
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
/** Those that a set-up has ended, until they stand again. */
let ended: readonly DeviceRef[] = [];

async function isLinked({ adapterId, deviceId }: DeviceRef): Promise<boolean> {
  const link = getNativeLinkOf(adapterId);
  if (!link) return false;
  const ask = async () =>
    (await link.isLinkUp()) && normalizeBleMac(await link.getLinkedMac()) === normalizeBleMac(deviceId);
  return withTimeLimit(ask(), ANSWER_MS).catch(() => false);
}

/** Before a bed is given its Wi-Fi, for which the ring, the pillow and the radar have to let go of the radio. */
export const noteLinks = (): Promise<void> =>
  steps.run(async () => {
    const devices = await getUserDevices();
    const areLinked = await Promise.all(devices.map(isLinked));
    const activeId = deviceManager.getActiveAdapter()?.id;
    // The one in use first: to link it may cost the others theirs.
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

/** After the set-up, however it ended: without its link a pillow doesn't help and a radar doesn't watch. Never fails. */
export const restoreLinks = (): Promise<void> =>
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
