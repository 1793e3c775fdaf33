/*
 * Hands the user's Wi-Fi to a device over Bluetooth, in two ways. A new device is scanned for,
 * selected, given the Wi-Fi and then bound to the account by the id it answers; the open bed is
 * found again by its address and only rewritten. Both take the network from the same sheet fields
 * and call `noteLinks` before they use Bluetooth, with `restoreLinks` as its counterpart once the
 * set-up is over. A hold on the view tells after each wait whether the user is still there.
 */
import { readableFailure } from "@/features/nights/deviceCore/contract/failures";
import type { DeviceRef, ScannedDevice } from "@/features/nights/deviceCore/contract/types";
import { noteLinks, restoreLinks } from "@/features/nights/deviceCore/links/setupLinks";
import { scannedDeviceKey } from "@/features/nights/deviceCore/scan/results";
import { isQelMqttAdapter } from "@/features/nights/devices/deviceIds";
import { accountWayOf } from "../../pairing/accountWays";
import { awaitLiveReports } from "../cloudWait";
import { lacksLogin } from "../login";
import { ensureBlePermissions } from "../permission";
import { type WifiSetup, wifiSetupOf } from "../setups";
import { change, getSheet, type Hold, heldState, holdView, release, takeOver } from "../sheet";
import { quietly } from "../sync";
import type { PairingKind } from "../types";
import { holdWifi, readWifi } from "../wifiCredentials";
import { bindIotBySn } from "./connect";

const WRITING = "正在通过蓝牙写入 Wi‑Fi…";
const NOT_TAKEN = "设备没有收下 Wi‑Fi，请靠近后重试";

/** Fills in the Wi-Fi as the last device took it. */
async function fillInWifi(view: Hold): Promise<void> {
  // The sheet is read after this wait, so what the user typed meanwhile wins. With "Home" kept, an
  // empty form gets "Home" and its password, while a typed "Cafe" gets no password.
  const known = await readWifi();
  const { wifiSsid, wifiPassword } = getSheet();
  const ssid = wifiSsid || known?.ssid || "";
  // Another network has another password.
  const password = ssid === known?.ssid ? known.password : "";
  view.change({ wifiSsid: ssid, wifiPassword: wifiPassword || password });
}

/**
 * How to stop the latest scan. It is kept here because whoever stops it does not know the kind of
 * device.
 */
let stopRunning: (() => Promise<void>) | undefined;

export function stopWifiDeviceScan(): void {
  release("wifi");
  const stop = stopRunning?.();
  stopRunning = undefined;
  if (stop) void quietly("stop Wi-Fi scan:", stop);
  // Written without a hold, as the scan's own one has just been released.
  if (getSheet().wifiScanning) change({ wifiScanning: false });
}

/** Looks for devices near by that can be brought into the Wi-Fi. */
export async function startWifiDeviceScan(kind: PairingKind): Promise<void> {
  const wifi = wifiSetupOf(kind);
  if (!wifi) return;
  const view = holdView();
  if (await lacksLogin(kind)) return view.change({ needsLogin: true });
  if (!(await ensureBlePermissions())) return view.say("请授予蓝牙权限后再配网");
  await fillInWifi(view);
  if (!view.isCurrent()) return;
  // Must come before `takeOver`: it releases "wifi", and would otherwise end the new scan's hold.
  stopWifiDeviceScan();
  const hold = takeOver("wifi");
  stopRunning = () => wifi.stopScan();
  hold.change({ wifiDevices: [], wifiSelected: null, wifiStatus: null, wifiScanning: true });
  const add = (device: ScannedDevice) => {
    const { wifiDevices } = getSheet();
    // The first report of a device stays; later ones with the same key are dropped.
    const isKnown = wifiDevices.some((other) => scannedDeviceKey(other) === scannedDeviceKey(device));
    if (!isKnown) hold.change({ wifiDevices: [...wifiDevices, device] });
  };
  try {
    await noteLinks();
    // Devices come through the callback and again in the answer; `add` keeps them from showing
    // twice.
    (await wifi.scan(add)).forEach(add);
    if (!getSheet().wifiDevices.length) hold.say(accountWayOf(kind).nothingNear);
  } catch (failure) {
    hold.alert("扫描失败", readableFailure(failure, "请确认手机蓝牙已开启，再试一次"));
  }
  hold.change({ wifiScanning: false });
}

export function selectWifiDevice(device: ScannedDevice): void {
  // Ready for the case that the account has to be asked again.
  const iotSnInput = isQelMqttAdapter(device.adapterId) && device.mac ? device.mac : getSheet().iotSnInput;
  change({ wifiSelected: device, iotSnInput });
}

/** Writes the Wi-Fi to the chosen device, and binds it to the account. */
export async function provisionWifi(kind: PairingKind): Promise<void> {
  // Read once, before any wait, so that later typing can't change what is written, kept and bound.
  const { wifiSelected: device, wifiSsid, wifiPassword: password } = getSheet();
  const ssid = wifiSsid.trim();
  const wifi = wifiSetupOf(kind);
  const view = holdView();
  if (!device || !wifi) return view.say("请先扫描并选中设备");
  if (!ssid) return view.say("请填写 Wi‑Fi 名称");
  stopWifiDeviceScan();
  view.change({ wifiProvisioning: true, wifiStatus: WRITING });

  const texts = accountWayOf(kind);
  // Only prepared here: `keep` runs after the device has taken the Wi-Fi, so a mistyped password
  // is not kept when the write fails.
  const keep = holdWifi({ ssid, password });
  let wifiStatus: string | null = null;
  try {
    await noteLinks();
    const id = await wifi.provision(device, { ssid, password }, (text) => view.change({ wifiStatus: text }));
    // The kept Wi-Fi only spares the typing the next time.
    await quietly("Wi-Fi not kept:", keep());
    // Whoever has left the view gets no binding, though the device has its Wi-Fi.
    if (!view.isCurrent()) return void restoreLinks();
    view.change({ wifiStatus: id ? texts.binding : texts.unread, iotSnInput: id ?? "" });
    // Without an id there is nothing to bind. With one, `iotSnInput` already holds it, should the
    // binding fail.
    const isBound = id !== null && (await bindIotBySn(device.adapterId, id));
    if (isBound) {
      change({ wifiPassword: "" });
      return void restoreLinks();
    }
    wifiStatus = id ? texts.unbound(id) : texts.unread;
  } catch (failure) {
    view.alert("配网失败", readableFailure(failure, NOT_TAKEN));
  }
  // While the view is still open the links stay as they are, since the user may try again;
  // `endSetup` restores them on closing.
  if (!view.isCurrent()) void restoreLinks();
  view.change({ wifiProvisioning: false, wifiStatus });
}

/** Opens the form for another Wi-Fi: after a change of router the known one is of no use. */
export async function reprovisionQel(): Promise<void> {
  const { target } = heldState();
  const view = holdView();
  if (!target || !wifiSetupOf(target.adapterId)) return view.say("未找到要重连的设备");
  if (!(await ensureBlePermissions())) {
    return view.alert("缺少蓝牙权限", "重新配网需要蓝牙权限，请在系统设置中授予后重试。");
  }
  await fillInWifi(view);
  view.change({ wifiFormVisible: true });
}

/** Ends the scan as soon as the device is heard. */
async function findNear(wifi: WifiSetup, { adapterId, deviceId }: DeviceRef): Promise<ScannedDevice> {
  const isWanted = (found: ScannedDevice) => found.adapterId === adapterId && found.mac === deviceId;
  // Stopping from within the callback lets `wifi.scan` end early; the device is then picked from
  // its answer. The address must match `deviceId` exactly.
  const near = (await wifi.scan((found) => void (isWanted(found) && wifi.stopScan()))).find(isWanted);
  if (!near) throw new Error("附近没有搜到这台设备。请确认已通电，手机靠近后重试");
  return near;
}

/** Gives the open bed the Wi-Fi that the user has confirmed, and no other. */
export async function rewriteWifi(): Promise<void> {
  const { target } = heldState();
  const { wifiSsid, wifiPassword: password, wifiProvisioning } = getSheet();
  const ssid = wifiSsid.trim();
  const wifi = target && wifiSetupOf(target.adapterId);
  // `wifiProvisioning` keeps a second tap from starting another write.
  if (!wifi || !ssid || wifiProvisioning) return;
  const view = holdView();
  const keep = holdWifi({ ssid, password });
  view.change({ wifiProvisioning: true, wifiStatus: "正在寻找设备，请靠近它…" });
  try {
    await noteLinks();
    const near = await findNear(wifi, target);
    if (!view.isCurrent()) return;
    view.change({ wifiStatus: WRITING });
    await wifi.provision(near, { ssid, password }, (text) => view.change({ wifiStatus: text }));
    await quietly("Wi-Fi not kept:", keep());
    view.change({ wifiFormVisible: false, wifiPassword: "" });
    // Not awaited, so that the form is freed at once while the bed finds its way back.
    // `isRejoining` makes it wait for a report newer than the last one known.
    if (view.isCurrent()) void awaitLiveReports(target, { isRejoining: true });
  } catch (failure) {
    view.alert("配网失败", readableFailure(failure, NOT_TAKEN));
  } finally {
    view.change({ wifiProvisioning: false, wifiStatus: null });
    // Runs on the early return and after a failure as well, unlike in `provisionWifi`.
    void restoreLinks();
  }
}
