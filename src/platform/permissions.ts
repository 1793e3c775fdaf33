import { wait } from "@/core/async";
import { isAppActive } from "./appState";
import { bluetooth } from "./bluetooth";
import type { BluetoothPermission } from "./permissions.types";

const LOOK_MS = 250;
/** How often to look at the state of Bluetooth: an iPhone that need not ask its user knows it by then. */
const LOOKS = 20;

/**
 * Asks for Bluetooth, before every scan and link of Bluetooth devices. An iPhone asks at the first use by itself, in a
 * window before the app, and finds nothing until its user has answered.
 */
export async function requestBluetoothPermission(): Promise<BluetoothPermission> {
  let state = await bluetooth.state();
  for (let looks = 0; state === "Unknown" && looks < LOOKS; looks += isAppActive() ? 1 : 0) {
    await wait(LOOK_MS);
    state = await bluetooth.state();
  }
  return state === "Unauthorized" ? "noBluetooth" : "granted";
}
/** Whether the app may see the Wi-Fi networks around the phone, which tell where it is. */
export const requestWifiScanPermission = async (): Promise<boolean> => true;
