/*
 * Reads the device SDK note from the simulated phone.
 */
import { phone } from "@simulator/phone";

export const deviceSdkStack = (): unknown => phone.deviceSdkStack;
