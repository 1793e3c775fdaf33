/*
 * Asks the user of an Android phone for what scans need, and turns the answers into the app's own
 * terms. The API level, read once at load, decides which permissions are asked for.
 */
import { PermissionsAndroid, Platform } from "react-native";
import type { BluetoothPermission } from "./permissions.types";

const SCAN = "android.permission.BLUETOOTH_SCAN";
const CONNECT = "android.permission.BLUETOOTH_CONNECT";
const LOCATION = "android.permission.ACCESS_FINE_LOCATION";
const NEARBY_WIFI = "android.permission.NEARBY_WIFI_DEVICES";

/**
 * A version that is no number counts as 0, and so as an old Android.
 */
const apiLevel = Number(Platform.Version) || 0;

export async function requestBluetoothPermission(): Promise<BluetoothPermission> {
  // The two Bluetooth permissions exist from API level 31 on. Level 30 asks for the location
  // instead, and a refusal there gives "noLocation".
  if (apiLevel >= 31) {
    const answers = await PermissionsAndroid.requestMultiple([SCAN, CONNECT]);
    return answers[SCAN] === "granted" && answers[CONNECT] === "granted" ? "granted" : "noBluetooth";
  }
  const answer = await PermissionsAndroid.request(LOCATION, {
    title: "位置权限",
    message: "扫描蓝牙设备需要位置权限",
    buttonPositive: "允许",
    buttonNegative: "拒绝",
  });
  return answer === "granted" ? "granted" : "noLocation";
}

/** The place alone decides: what is refused of the newer permission leaves the list readable. */
export async function requestWifiScanPermission(): Promise<boolean> {
  const answers = await PermissionsAndroid.requestMultiple(apiLevel >= 33 ? [LOCATION, NEARBY_WIFI] : [LOCATION]);
  return answers[LOCATION] === "granted";
}
