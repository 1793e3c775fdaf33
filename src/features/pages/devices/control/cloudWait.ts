import { wait } from "@/core/async";
import { CLOUD_OUT_OF_REACH } from "@/features/nights/deviceCore/contract/failures";
import type { DeviceRef } from "@/features/nights/deviceCore/contract/types";
import { pullLastData } from "@/features/nights/deviceCore/nights/pulls";
import { fetchOnlineStates, getAdapter } from "@/features/nights/deviceCore/registry";
import { isQelMqttAdapter } from "@/features/nights/devices/deviceIds";
import { getSensorData } from "@/features/nights/devices/liveSensor";
import { isAppActive, subscribeAppState } from "@/platform/appState";
import { getSheet, type Hold, takeOver } from "./sheet";
import { quietly } from "./sync";

const BED = { tries: 36, everyMs: 2500 };
const MATTRESS = { tries: 36, everyMs: 5000 };

/** Waits until the user looks: nothing is asked behind his back, and his time does not run out there. */
const untilSeen = (): Promise<void> =>
  new Promise((resolve) => {
    if (isAppActive()) return resolve();
    const release = subscribeAppState((isActive) => {
      if (!isActive) return;
      release();
      resolve();
    });
  });

/** The page itself pulls the reports; here they are only waited for. */
async function awaitReport(hold: Hold, { tries, everyMs }: typeof BED, isThere: () => Promise<boolean>) {
  for (let left = tries; left > 0; left -= 1) {
    await untilSeen();
    if (!hold.isCurrent()) return false;
    if (await isThere()) return true;
    await wait(everyMs);
  }
  return false;
}

/**
 * Tells the page of a cloud bed what it is waiting for, until its reports are fresh. `isRejoining`: it was just given
 * another Wi-Fi, and what it told over the old one proves nothing.
 */
export async function awaitLiveReports(device: DeviceRef, { isRejoining = false } = {}): Promise<void> {
  if (!isQelMqttAdapter(device.adapterId)) return;
  const hold = takeOver("cloud");
  hold.change({ cloudOnline: false, provisionHint: null, waitingLive: false });
  // A bed that has ever reported will do so again by itself.
  if (!isRejoining && getSensorData().updatedAtMs !== null) return;
  hold.change({ waitingLive: true });
  if (isRejoining) await quietly("last report:", pullLastData());
  const known = isRejoining ? getSensorData().extra?.lastUpdated : null;

  const isLive = await awaitReport(hold, BED, async () => {
    const { extra } = getSensorData();
    if (extra?.lastUpdated !== known && getAdapter(device.adapterId)?.isSensorLive?.(extra)) return true;
    const online = await fetchOnlineStates().catch(() => null);
    const cloudOnline = online?.get(device.deviceId.trim().toUpperCase()) ?? false;
    const waiting = cloudOnline ? "账号侧已在线，正在接通实时上报…" : "通电后正在等待设备重新上线…";
    hold.change({ cloudOnline, provisionHint: online && waiting });
    return false;
  });
  const provisionHint = isLive ? null : "还没有等到实时上报。设备通电联网后会自动刷新。";
  hold.change({ waitingLive: false, provisionHint });
}

/** A thin mattress that was just bound sends its first record once it has found its way into the network. */
export async function awaitFirstRecord(): Promise<void> {
  const hold = takeOver("cloud");
  await wait(MATTRESS.everyMs);
  const hasRecord = await awaitReport(hold, MATTRESS, async () => getSensorData().updatedAtMs !== null);
  if (hasRecord) return hold.say("床垫已上线，数据开始同步");
  const text = getSheet().isReached
    ? "床垫已绑定，但 3 分钟内没有收到云端推送。请确认床垫指示灯显示已联网；若一直没有数据，需要厂家把这台床垫的推送地址配置到Velmo服务器。"
    : `床垫已绑定，但 3 分钟内还没有收到数据。${CLOUD_OUT_OF_REACH}；联网后数据会自动出现在这里。`;
  hold.alert("还没收到床垫数据", text);
}
