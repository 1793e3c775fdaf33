/*
 * Turns a request to open the device page into a view: a named device, the one used last, or the
 * wizard. Both ways of opening first turn to a restoring view, then bring up the link, then hand
 * their hold to `enterDevice`. When that fails, `leaveDevice` shows the wizard, and the message is
 * given there. A hold that is no longer current means that the user has moved on, and the outcome
 * is dropped.
 */
import { createLog } from "@/core/log";
import { DeviceNotBoundError } from "@/features/nights/deviceCore/contract/failures";
import type { DeviceRef } from "@/features/nights/deviceCore/contract/types";
import { deviceManager } from "@/features/nights/deviceCore/deviceManager";
import { getConnectedMac } from "@/features/nights/deviceCore/links/connect";
import { connectLastDevice } from "@/features/nights/deviceCore/links/reconnect";
import { isConnectedToTargetDevice } from "@/features/nights/deviceCore/live/deviceView";
import { getAdapter, getNativeLinkOf } from "@/features/nights/deviceCore/registry";
import { isQelMqttAdapter } from "@/features/nights/devices/deviceIds";
import { kindOf } from "@/features/nights/devices/deviceKinds";
import { BED_ADVICE, offerToAdd } from "./actions/connect";
import { isLinkUp } from "./link";
import { enterDevice, isSupported, leaveDevice, linkDevice, reasonOf, steer } from "./open";
import { type Hold, turnTo } from "./sheet";
import { traitsOf } from "./traits";
import type { DeviceControlIntent } from "./types";

const log = createLog("DeviceControl");

const NEARBY_ADVICE = `请尝试：
1. 确认设备在身边且已开机
2. 重启手机蓝牙
3. 重新点击设备重试`;

function tellFailure(view: Hold, adapterId: string, reason: string): void {
  const { notOpened } = traitsOf(adapterId);
  if (notOpened) {
    // The hint goes by whether the adapter has a native link, not by its connection type.
    const hint = getNativeLinkOf(adapterId) ? notOpened.nearby : notOpened.cloud;
    view.alert(`未能连接${kindOf(adapterId)?.name}`, `${hint}返回设备列表可重试。`);
    view.say(notOpened.toast);
  } else {
    view.alert("连接失败", `${reason}\n\n${isQelMqttAdapter(adapterId) ? BED_ADVICE : NEARBY_ADVICE}`);
    view.say(`连接失败: ${reason}`);
  }
}

/** Answers false when the phone's owner has to allow something first. */
async function reach(device: DeviceRef): Promise<boolean> {
  const isNearby = getAdapter(device.adapterId)?.connectionType === "ble";
  // The device is made the active one all the same: another device may be on its way since before.
  if (isNearby && (await isConnectedToTargetDevice(device))) {
    // Under `steer` the followers of link events ignore what this switch sets off; the caller
    // enters the device itself.
    await steer(() => deviceManager.switchActiveDevice(device, { isLinked: true }));
    return true;
  }
  return linkDevice(device);
}

async function openDevice(device: DeviceRef): Promise<void> {
  // Turning voids the holds of an earlier opening, so of two quick requests only the later one can
  // still change the page.
  const view = turnTo({ restoring: true, target: device });
  const { adapterId } = device;
  if (!(await isSupported(device))) {
    if (!view.isCurrent()) return;
    // `leaveDevice` turns the view, which voids `view`. The alert has to go through the hold that
    // it returns, or it would stay silent.
    leaveDevice().alert("无法打开这台设备", "当前手机可能不支持该设备类型，记录仍保留在「我的设备」。");
    return;
  }
  try {
    if (await reach(device)) await enterDevice(view, device);
    else if (view.isCurrent()) {
      leaveDevice().alert("缺少蓝牙权限", "连接蓝牙设备需要蓝牙权限，请在系统设置中授予后重试。");
    }
  } catch (failure) {
    const reason = reasonOf(failure);
    log.warn("not opened", adapterId, failure);
    // Checked before `leaveDevice`, which would otherwise throw the user out of whatever he has
    // opened meanwhile.
    if (!view.isCurrent()) return;
    const wizard = leaveDevice();
    // An unbound device gets an offer to add it instead of a failure message. A null reason leads
    // to the wizard without a word.
    if (failure instanceof DeviceNotBoundError) offerToAdd(wizard, device);
    else if (reason !== null) tellFailure(wizard, adapterId, reason);
  }
}

/** The device that is in use, or the one that was used last. */
async function openLast(): Promise<void> {
  const view = turnTo({ restoring: true });
  // The reconnect is tried only when the link isn't up, and its failure counts as no device.
  const isThere = (await isLinkUp()) || (await steer(connectLastDevice).catch(() => false));
  const adapterId = deviceManager.getActiveAdapter()?.id;
  if (isThere && adapterId) await enterDevice(view, { adapterId, deviceId: getConnectedMac() });
  else if (view.isCurrent()) leaveDevice();
}

/**
 * `found` is set after `leaveDevice`, because turning the view resets that list to empty.
 */
export function handleRequest(intent: DeviceControlIntent): void {
  if (intent.mode === "device") void openDevice({ adapterId: intent.adapterId, deviceId: intent.deviceId });
  else if (intent.mode === "auto") void openLast();
  else leaveDevice().change({ found: intent.found ?? [] });
}
