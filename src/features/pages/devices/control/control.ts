import { subscribeLiveSensor } from "@/features/nights/devices/liveSensor";
import { subscribeUserDevices } from "@/features/nights/devices/userDevices";
import { bindIotBySn, bindPillowByMac, bindRadarByMac, connectScannedDevice } from "./actions/connect";
import { disconnectActiveDevice, removeActiveDevice } from "./actions/leave";
import { runInstantMeasure } from "./actions/measure";
import { handleRefreshData } from "./actions/refresh";
import { startPairingScan, stopPairingScan } from "./actions/scan";
import { provisionWifi, selectWifiDevice, startWifiDeviceScan, stopWifiDeviceScan } from "./actions/wifi";
import { awaitLiveReports } from "./cloudWait";
import { subscribeJobs } from "./jobs";
import { followLinks } from "./linkEvents";
import { checkLinkAgain, showSavedDevices } from "./open";
import { ensureBlePermissions } from "./permission";
import { keepPolling } from "./polling";
import { handleRequest } from "./request";
import { change, closeView, heldState, holdView, openView, redraw } from "./sheet";
import type { ControlActions, DeviceControlIntent } from "./types";

async function reprovisionQel(): Promise<void> {
  const { target } = heldState();
  const view = holdView();
  if (!target) return view.say("未找到要重连的设备");
  if (await ensureBlePermissions()) return awaitLiveReports(target, { isRejoining: true });
  view.alert("缺少蓝牙权限", "重新配网需要蓝牙权限，请在系统设置中授予后重试。");
}

/**
 * The sheet's machine. `sheet.ts` holds what it knows, and gives work that waits a hold on it; `request.ts` and `open.ts`
 * lead from one view to the next, `link.ts` and `linkEvents.ts` follow the open device's link.
 *
 * Answers the closing, after which the device goes on as it was and nothing more is said of it.
 */
export function openSheet(intent: DeviceControlIntent): () => void {
  openView();
  const releases = [
    subscribeLiveSensor(redraw),
    subscribeJobs(redraw),
    subscribeUserDevices(showSavedDevices),
    followLinks(),
    keepPolling(),
  ];
  handleRequest(intent);
  return () => {
    stopPairingScan(holdView());
    stopWifiDeviceScan();
    closeView();
    for (const release of releases) release();
  };
}

export const actions: ControlActions = {
  set: change,
  checkLinkAgain: () => void checkLinkAgain(),
  handleRefreshData,
  runInstantMeasure,
  reprovisionQel,
  disconnectActiveDevice,
  removeActiveDevice,
  startPairingScan,
  stopPairingScan: () => stopPairingScan(holdView()),
  connectScannedDevice,
  bindRadarByMac,
  bindPillowByMac,
  bindIotBySn,
  scanCode: (codeKind) => change({ codeKind }),
  startWifiDeviceScan,
  stopWifiDeviceScan,
  selectWifiDevice,
  provisionWifi,
};
