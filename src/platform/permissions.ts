import type { BluetoothPermission } from "./permissions.types";

/** Before every scan and link of Bluetooth devices. Fails when the phone can't ask. iPhones ask by themselves. */
export const requestBluetoothPermission = async (): Promise<BluetoothPermission> => "granted";
/** Whether the app may see the Wi-Fi networks around the phone, which tell where it is. */
export const requestWifiScanPermission = async (): Promise<boolean> => true;
