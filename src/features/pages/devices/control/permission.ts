import { createLog } from "@/core/log";
import { requestBluetoothPermission } from "@/platform/permissions";
import { holdView } from "./sheet";

const log = createLog("DeviceControl");

const REFUSALS = {
  noBluetooth: "请在系统设置中授予蓝牙权限",
  noLocation: "请授权位置权限后重试",
};

/** Asks for Bluetooth before every look for devices, and every link that the user wants. Says what is missing. */
export async function ensureBlePermissions(): Promise<boolean> {
  const view = holdView();
  try {
    const answer = await requestBluetoothPermission();
    if (answer === "granted") return true;
    view.say(REFUSALS[answer]);
  } catch (failure) {
    log.warn("权限请求失败:", failure);
    view.say("权限请求失败，请在系统设置中手动授权");
  }
  return false;
}
