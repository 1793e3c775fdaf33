/*
 * Answers both questions about permissions from the simulated phone's settings, read anew at each
 * call.
 */
import { phone } from "@simulator/phone";
import type { BluetoothPermission } from "./permissions.types";

export const requestBluetoothPermission = async (): Promise<BluetoothPermission> => phone.bluetoothPermission;
export const requestWifiScanPermission = async (): Promise<boolean> => phone.wifi.isAllowed;
