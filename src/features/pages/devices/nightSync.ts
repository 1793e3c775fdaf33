/*
 * Fetches last night's sleep from the main sleep device, either quietly or at the user's wish with
 * toasts on how it went. Both ways fetch only if device nights may be stored, and both look up the
 * device in the primary_sleep role. A Qel MQTT bed is read by its own id through fetchBedNight,
 * while the rest goes through the owedNight functions.
 */
import { createLog } from "@/core/log";
import { fetchBedNight } from "@/features/nights/beds/nights";
import { CLOUD_OUT_OF_REACH } from "@/features/nights/deviceCore/contract/failures";
import { fetchChosenNight, fetchNightNow } from "@/features/nights/deviceCore/nights/owedNight";
import { getAdapter } from "@/features/nights/deviceCore/registry";
import { isQelMqttAdapter } from "@/features/nights/devices/deviceIds";
import type { UserDevice } from "@/features/nights/devices/types";
import { getDeviceForRole } from "@/features/nights/devices/userDevices";
import { nightToldBy } from "@/features/nights/sleep/deviceRingSleep";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { formatSleepSyncToast } from "@/features/nights/sleep/ringSleepDate";
import { mayStoreDeviceNight } from "@/features/user/consent/gates";
import { requestBluetoothPermission } from "@/platform/permissions";
import { showToast } from "@/ui/Toast";

const log = createLog("nightSync");

/**
 * A night that nightToldBy finds decides first, even when isThere is false. Without one, a device
 * that is there is said to hold no sleep yet, unless its wasReached answers exactly false; an
 * adapter without that method counts as reached.
 */
function tell(device: UserDevice, isThere: boolean): void {
  const adapter = getAdapter(device.adapterId);
  const name = device.alias ?? adapter?.name ?? "设备";
  const night = nightToldBy(device, getLastNightDate());
  if (night) showToast(formatSleepSyncToast(night.durationMinutes, night.nightDate));
  else if (isThere && adapter?.wasReached?.() !== false) showToast(`${name}里还没有昨晚的睡眠`);
  else showToast(adapter?.connectionType === "cloud" ? CLOUD_OUT_OF_REACH : `没连上${name}，放到手机旁边再试`);
}

/** Another device is the main one now, and may hold a night that nobody has asked it for. Quietly, whatever the hour. */
export async function fetchMainNight(): Promise<void> {
  const main = await getDeviceForRole("primary_sleep");
  if (!main || !mayStoreDeviceNight()) return;
  const fetching = isQelMqttAdapter(main.adapterId) ? fetchBedNight(main.deviceId) : fetchChosenNight();
  await fetching.catch((failure: unknown) => log.info("night of the new main device:", failure));
}

/** Fetches last night from the main sleep device at the user's wish, and says how that ended. */
export async function syncNightNow(): Promise<void> {
  if (!mayStoreDeviceNight()) return showToast("「设备健康数据」已关闭，新的睡眠不会保存");
  showToast("正在同步昨晚的睡眠…");
  const main = await getDeviceForRole("primary_sleep");
  if (main && isQelMqttAdapter(main.adapterId)) {
    // Both outcomes become a boolean, so a failed read ends in a toast and not in a rejection.
    const isRead = await fetchBedNight(main.deviceId).then(
      () => true,
      () => false,
    );
    return isRead ? tell(main, true) : showToast(CLOUD_OUT_OF_REACH);
  }
  // Without a main device this is false, so the Bluetooth permission is still asked for before
  // fetchNightNow. A request that fails gives null, which counts as not granted.
  const isInCloud = main !== null && getAdapter(main.adapterId)?.connectionType === "cloud";
  if (!isInCloud && (await requestBluetoothPermission().catch(() => null)) !== "granted") {
    return showToast("手机还不能使用蓝牙，请在系统设置中允许");
  }
  const fetched = await fetchNightNow();
  // Only the main sleep device is asked, and some tell no sleep.
  if (!fetched) return showToast("主睡眠设备不记录整夜睡眠，可在「设备」里更换");
  tell(fetched.device, fetched.isThere);
}
