/*
 * Both functions are read once, at load, and called without `phone`.
 */
import { phone } from "@simulator/phone";

export const subscribeBackButton = phone.subscribeBack;
export const exitApp = phone.exit;
