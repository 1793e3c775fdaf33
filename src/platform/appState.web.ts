/*
 * Passes app state questions on to the simulated phone.
 */
import { phone } from "@simulator/phone";

export const subscribeAppState = (listener: (isActive: boolean) => void) => phone.appState.subscribe(listener);
export const isAppActive = (): boolean => phone.appState.isActive();
