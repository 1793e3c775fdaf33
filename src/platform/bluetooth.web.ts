/*
 * Uses the simulated phone's Bluetooth directly as the app's interface.
 */
import { phone } from "@simulator/phone";
import type { Bluetooth } from "./bluetooth.types";

export const bluetooth: Bluetooth = phone.bluetooth;
