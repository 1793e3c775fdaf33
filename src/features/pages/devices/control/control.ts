import { restoreLinks } from "@/features/nights/deviceCore/links/setupLinks";
import { fetchOwedNight } from "@/features/nights/deviceCore/nights/owedNight";
import { subscribeLiveSensor } from "@/features/nights/devices/liveSensor";
import { subscribeUserDevices } from "@/features/nights/devices/userDevices";
import { subscribeAppState } from "@/platform/appState";
import { bindIotBySn, bindPillowByMac, bindRadarByMac, connectScannedDevice } from "./actions/connect";
import { disconnectActiveDevice, removeActiveDevice } from "./actions/leave";
import { runInstantMeasure } from "./actions/measure";
import { handleRefreshData } from "./actions/refresh";
import { startPairingScan, stopPairingScan } from "./actions/scan";
import {
  provisionWifi,
  reprovisionQel,
  rewriteWifi,
  selectWifiDevice,
  startWifiDeviceScan,
  stopWifiDeviceScan,
} from "./actions/wifi";
import { subscribeJobs } from "./jobs";
import { followLinks } from "./linkEvents";
import { checkLinkAgain, showSavedDevices } from "./open";
import { keepPolling } from "./polling";
import { handleRequest } from "./request";
import { change, closeView, getSheet, holdView, openView, redraw } from "./sheet";
import type { ControlActions, DeviceControlIntent } from "./types";

/** Who gives up a set-up, or lays the phone down in the middle of one, sleeps with his devices linked. */
function endSetup(): void {
  if (!getSheet().wifiProvisioning) void restoreLinks();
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
    subscribeAppState((isActive) => isActive || endSetup()),
  ];
  handleRequest(intent);
  return () => {
    stopPairingScan(holdView());
    stopWifiDeviceScan();
    endSetup();
    closeView();
    for (const release of releases) release();
    // The fetch of last night waited, so as not to take the open device's link.
    void fetchOwedNight();
  };
}

export const actions: ControlActions = {
  set: change,
  checkLinkAgain: () => void checkLinkAgain(),
  handleRefreshData,
  runInstantMeasure,
  reprovisionQel,
  rewriteWifi,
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
