/*
 * Hands out the simulated phone's Wi-Fi scan, or null without one.
 */
import { phone } from "@simulator/phone";

export const phoneWifiScan = (): (() => Promise<unknown>) | null => phone.wifi.scan;
