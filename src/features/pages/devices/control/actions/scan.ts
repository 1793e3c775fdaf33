/*
 * Searches for devices of one pairing kind and keeps the sheet told of what turns up or why
 * nothing did. `startPairingScan` takes the "scan" hold, checks the login and starts a seconds
 * counter, then leaves the choice of way to `scan`. Kinds bound to an account go to the cloud, as
 * do the others when Bluetooth permission is refused; the rest search over Bluetooth. Findings
 * reach the sheet through the hold, so releasing it in `stopPairingScan` is what ends their
 * effect.
 */
import { readableFailure } from "@/features/nights/deviceCore/contract/failures";
import type { ScannedDevice } from "@/features/nights/deviceCore/contract/types";
import { isAdapterAllowedByDebugLock } from "@/features/nights/deviceCore/debugLock";
import { deviceManager } from "@/features/nights/deviceCore/deviceManager";
import { fetchOnlineStates, getNativeLinkOf } from "@/features/nights/deviceCore/registry";
import { dedupeScannedDevices } from "@/features/nights/deviceCore/scan/results";
import { SCAN_TIMEOUT_MS, startBleScan, stopBleScan } from "@/features/nights/deviceCore/scan/scan";
import { kindOf } from "@/features/nights/devices/deviceKinds";
import { type PairingType, pairingTypes } from "../../pairing/pairingKinds";
import { lacksLogin } from "../login";
import { NOT_LINKED } from "../open";
import { ensureBlePermissions } from "../permission";
import { getSheet, type Hold, heldState, release, takeOver } from "../sheet";
import { quietly } from "../sync";
import type { PairingKind } from "../types";

/** Failures of a scan: how the phone names them, and what the user is told. */
const SCAN_FAILURES: readonly [string, string][] = [
  ["BLE_NOT_ON", "蓝牙未开启，请在系统设置中打开蓝牙"],
  ["already running", "扫描已在运行中，请稍后重试"],
];

/**
 * Known failures are matched first, so their texts win over the start failure. "SCAN_START_FAIL:
 * 2" is told as "无法启动扫描：2"; a failure without a message falls through to `readableFailure`.
 */
function scanFailure(failure: unknown): string {
  const message = (failure as Error)?.message ?? "";
  const known = SCAN_FAILURES.find(([told]) => message.includes(told));
  if (known) return known[1];
  if (message.includes("SCAN_START_FAIL")) return `无法启动扫描：${message.replace("SCAN_START_FAIL:", "").trim()}`;
  return `扫描出错：${readableFailure(failure, NOT_LINKED)}`;
}

function nothingFound({ adapterId, bluetooth }: PairingType, isPermitted: boolean): string | null {
  if (!bluetooth) {
    if (!isPermitted) return "未发现雷达。请在下方的 MAC 绑定区手动添加，或授权蓝牙以扫描设备";
    return getNativeLinkOf(adapterId)
      ? "未发现雷达 BLE 广播。请确认雷达已通电，或使用下方 MAC 手动绑定（请用蓝牙 MAC，非 WiFi MAC）"
      : "未发现雷达。请在下方的 MAC 绑定区手动添加";
  }
  return isPermitted ? bluetooth.missing : "没有蓝牙权限，无法搜索设备。请在系统设置中授予后重试";
}

/** Null when somebody ended the scan. */
async function look(adapterId: string, isCloud: boolean, hold: Hold): Promise<ScannedDevice[] | null> {
  const onFound = (device: ScannedDevice) =>
    hold.change({ found: dedupeScannedDevices([...heldState().found, device]) });
  if (isCloud) return deviceManager.scanCloud({ onFound, adapterIds: [adapterId] });
  const releaseHints = getNativeLinkOf(adapterId)?.onScanHint?.(({ message }) => {
    // `||` turns an empty text into null, because `scan` falls back with `??`, which would keep an
    // empty string.
    hold.change({ scanError: readableFailure(message, "") || null });
  });
  try {
    return await startBleScan(onFound, SCAN_TIMEOUT_MS, { adapterIds: [adapterId] });
  } finally {
    releaseHints?.();
  }
}

async function scan(kind: PairingKind, hold: Hold): Promise<string | null> {
  const type = pairingTypes().find(({ adapterId }) => adapterId === kind);
  if (!type || !isAdapterAllowedByDebugLock(type.adapterId)) return "当前版本还不支持这款设备";
  const { adapterId } = type;
  // A kind without a known pairing way counts as bound too, and is asked of the cloud.
  const isBound = !["nearby", "radar"].includes(kindOf(adapterId)?.pairing?.way ?? "");
  try {
    const isPermitted = isBound || (await ensureBlePermissions());
    // The user may have ended the scan while the permission was being asked for.
    if (!hold.isCurrent()) return null;
    const found = await look(adapterId, isBound || !isPermitted, hold);
    if (!found) return null;
    // The final list replaces the one gathered device by device.
    hold.change({ found: dedupeScannedDevices(found) });
    const hasAny = getSheet().devices.some((device) => device.adapterId === adapterId);
    // An account that can't be asked looks like an empty one.
    if (isBound && !hasAny) await fetchOnlineStates();
    // What the maker's SDK advised while it looked is worth more.
    return hasAny || isBound ? null : (getSheet().scanError ?? nothingFound(type, isPermitted));
  } catch (failure) {
    return isBound ? `加载已绑定设备失败：${readableFailure(failure, "请检查网络后重试")}` : scanFailure(failure);
  }
}

/** Looks for devices of one kind; those that are bound to the account are asked of their cloud. */
export async function startPairingScan(kind: PairingKind): Promise<void> {
  const hold = takeOver("scan");
  hold.change({ scanning: true, scanElapsed: 0, scanError: null, needsLogin: false, found: [], isLost: false });
  // Must come before the timer starts, since this way out clears none.
  if (await lacksLogin(kind)) return hold.change({ scanning: false, needsLogin: true });
  const timer = setInterval(() => hold.change({ scanElapsed: getSheet().scanElapsed + 1 }), 1000);
  const problem = await scan(kind, hold);
  clearInterval(timer);
  // An SDK hint survives this only because `scan` hands it back when nothing was found; with a
  // device in the list it is wiped.
  hold.change({ scanning: false, scanError: problem });
}

/** Ends the scan: nothing that it still finds counts. */
export function stopPairingScan(hold: Hold): void {
  // Closing the sheet calls this whether or not a scan runs.
  if (!getSheet().scanning) return;
  release("scan");
  // `hold` is the caller's hold on the view, not the "scan" hold that was just released.
  hold.change({ scanning: false, scanError: null });
  void quietly("stop scan:", stopBleScan());
}
