/*
 * Fetches fresh data from the active device when the user asks for it and says what came.
 * handleRefreshData first makes sure of the link, then takes one of two ways: a band hands over
 * everything in one pull, while other devices give their latest values first. For those, sleep or
 * reports follow as a second step, after the user has been told of the values and only while the
 * view is current.
 */
import type { DeviceAdapter } from "@/features/nights/deviceCore/contract/types";
import { deviceManager } from "@/features/nights/deviceCore/deviceManager";
import { ensureDeviceLinkReady } from "@/features/nights/deviceCore/links/linkReady";
import { pullAllData, pullLastData } from "@/features/nights/deviceCore/nights/pulls";
import { isOmeRadarAdapter, isQelMqttAdapter } from "@/features/nights/devices/deviceIds";
import { kindOf } from "@/features/nights/devices/deviceKinds";
import { getSensorData } from "@/features/nights/devices/liveSensor";
import { runJob } from "../jobs";
import { checkLink } from "../link";
import { getSheet, type Hold, heldState, holdView } from "../sheet";
import { quietly, showStored, syncDeviceSleep } from "../sync";
import { traitsOf } from "../traits";

function refreshedText({ id, name, connectionType }: DeviceAdapter): string {
  if (isQelMqttAdapter(id)) return `${name}数据已更新`;
  if (isOmeRadarAdapter(id)) return `${traitsOf(id).noun}${connectionType === "cloud" ? "数据" : "体征"}已更新`;
  // A battery of 0 or less isn't shown as a level; the text then speaks of the vital signs alone.
  const { battery } = getSheet().device;
  return battery > 0 ? `已更新 · 电量 ${battery}%` : "体征已更新";
}

/** A device whose link breaks meanwhile answers with what was known of it. */
async function assertLinked(): Promise<void> {
  if (!(await ensureDeviceLinkReady())) throw new Error("link lost");
}

async function readValues(adapter: DeviceAdapter, view: Hold): Promise<void> {
  // Taken before the pull, so the stored data shown afterwards are those of the device that was
  // asked.
  const { target } = heldState();
  await runJob({ isLoading: true }, async () => {
    await pullLastData({ scheduleTimingHistory: false });
    // The pull can return old values without throwing, so the link is checked again before
    // anything is called updated.
    await assertLinked();
    // Compared with false on purpose: an adapter without wasReached gives undefined and passes.
    if (adapter.wasReached?.() === false) throw new Error("not reached");
    if (target && adapter.connectionType === "ble") await showStored(target);
  });
  view.say(refreshedText(adapter));
}

async function readBand(view: Hold): Promise<void> {
  const { target } = heldState();
  await runJob({ isLoading: true, isSleepSync: true }, async () => {
    await pullAllData();
    await assertLinked();
    if (target) await showStored(target);
  });
  // An unknown sleep time counts as 0 minutes and gets the text that the band has no new sleep.
  const minutes = getSensorData().sleepTotalMinutes ?? 0;
  view.say(minutes > 0 ? `已同步 · 睡眠 ${minutes} 分钟` : "已同步；手环暂无新睡眠（可能已被原厂 App 清除）");
}

const readReports = () =>
  quietly(
    "reports:",
    runJob({ isLoading: true }, () => pullAllData()),
  );

/** "同步数据": what the device has to tell, at the user's wish. */
export async function handleRefreshData(): Promise<void> {
  const adapter = deviceManager.getActiveAdapter();
  const view = holdView();
  const isCloud = adapter?.connectionType === "cloud";
  // Without an adapter the link isn't tried at all. checkLink follows only for a device that isn't
  // in the cloud.
  if (!adapter || !(await ensureDeviceLinkReady())) {
    view.say("设备未连接");
    if (adapter && !isCloud && view.isCurrent()) void checkLink();
    return;
  }
  view.change({ linkReady: true, linkProblem: null });
  // Chooses the way of reading below, the wording of a failure and whether a second step is
  // needed.
  const isBand = kindOf(adapter.id)?.memory === "all";
  try {
    await (isBand ? readBand(view) : readValues(adapter, view));
  } catch {
    return view.say(isBand ? "同步失败，请确认蓝牙已连接" : `刷新失败，请确认${isCloud ? "网络" : "蓝牙"}已连接`);
  }
  // A band has already given its sleep with pullAllData, so it is finished here.
  if (isBand || !view.isCurrent()) return;
  // Cloud devices other than the QEL beds fetch their reports; the beds and the devices near the
  // phone go through the sleep sync.
  await (isCloud && !isQelMqttAdapter(adapter.id) ? readReports() : syncDeviceSleep(adapter));
}
