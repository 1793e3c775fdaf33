import { VoidedAttemptError } from "@/features/nights/deviceCore/attempts";
import { readableFailure } from "@/features/nights/deviceCore/contract/failures";
import type { DeviceRef } from "@/features/nights/deviceCore/contract/types";
import { isAdapterAllowedByDebugLock, loadDeviceDebugLock } from "@/features/nights/deviceCore/debugLock";
import { deviceManager } from "@/features/nights/deviceCore/deviceManager";
import { connectDevice, type WantedDevice } from "@/features/nights/deviceCore/links/connect";
import { getSavedDevicesAsScanned } from "@/features/nights/deviceCore/links/savedDevices";
import { isConnectedToTargetDevice } from "@/features/nights/deviceCore/live/deviceView";
import { getAdapter } from "@/features/nights/deviceCore/registry";
import { awaitLiveReports } from "./cloudWait";
import { checkLink, checkOpenedLink, linkProblemOf } from "./link";
import { ensureBlePermissions } from "./permission";
import { change, type Hold, heldState, holdView, takeOver, turnTo } from "./sheet";
import { quietly, showStored } from "./sync";

export const NOT_LINKED = "设备没有响应，请靠近后重试";

let steps = 0;
/** While the sheet itself makes or ends a link, it learns of that by the result alone. */
export const isSteering = (): boolean => steps > 0;

export async function steer<T>(work: () => Promise<T>): Promise<T> {
  steps += 1;
  try {
    return await work();
  } finally {
    steps -= 1;
  }
}

/**
 * Answers false when the phone's owner has to allow Bluetooth first, which he was told. Fails with a message for the user,
 * or with a `VoidedAttemptError`.
 */
export async function linkDevice(device: WantedDevice): Promise<boolean> {
  const adapter = getAdapter(device.adapterId);
  if (!adapter) throw new Error("当前版本还不支持这款设备");
  if (adapter.connectionType === "ble" && !(await ensureBlePermissions())) return false;
  await steer(() => connectDevice(device));
  return true;
}

/** Why an attempt failed; null for one that was outdone by the user's own next wish: nothing is to be said. */
export const reasonOf = (failure: unknown): string | null =>
  failure instanceof VoidedAttemptError ? null : readableFailure(failure, NOT_LINKED);

async function loadSaved(): Promise<void> {
  const savedDevices = await getSavedDevicesAsScanned();
  if (holdView().isCurrent()) change({ savedDevices });
}
export const showSavedDevices = (): void => void quietly("saved devices:", loadSaved());

/** Opens the page of the device that is in use now. Null when the user has gone on meanwhile, or it is gone again. */
export async function enterDevice(from: Hold, wanted: DeviceRef): Promise<Hold | null> {
  if (!from.isCurrent()) return null;
  const adapter = deviceManager.getActiveAdapter();
  if (!adapter) {
    leaveDevice();
    return null;
  }
  // A device may answer under another address than the one it was asked by.
  const target = { adapterId: adapter.id, deviceId: adapter.getMac() || wanted.deviceId };
  await showStored(target);
  if (!from.isCurrent()) return null;
  const isCloud = adapter.connectionType === "cloud";
  const view = turnTo({ connected: true, target, linkReady: isCloud });
  if (isCloud) void awaitLiveReports(target);
  else checkOpenedLink(adapter);
  return view;
}

/** Back to the wizard, where the user's devices stand first. */
export function leaveDevice(isLost = false): Hold {
  const { target } = heldState();
  const view = turnTo(isLost ? { target, isLost } : {});
  showSavedDevices();
  return view;
}

/** Checks the link at a tap on what is wrong with it: one that is down is made anew. */
export async function checkLinkAgain(): Promise<void> {
  const { target } = heldState();
  if (!target) return;
  const hold = takeOver("link");
  hold.change({ linkProblem: null });
  const linkProblem = linkProblemOf(target.adapterId);
  try {
    const isLinked = (await isConnectedToTargetDevice(target)) || (await linkDevice(target));
    if (!isLinked) hold.change({ linkProblem });
    else if (hold.isCurrent()) await checkLink({ isOpening: true });
  } catch (failure) {
    if (reasonOf(failure) !== null) hold.change({ linkProblem });
  }
}

/** Why a saved device can't be opened at all on this phone. */
export async function isSupported({ adapterId }: DeviceRef): Promise<boolean> {
  await loadDeviceDebugLock();
  return getAdapter(adapterId) !== null && isAdapterAllowedByDebugLock(adapterId);
}
