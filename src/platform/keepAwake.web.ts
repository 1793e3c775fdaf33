import { phone } from "@simulator/phone";

export const keepScreenOn = async (): Promise<void> => phone.screen.keepOn(true);
export const letScreenSleep = async (): Promise<void> => phone.screen.keepOn(false);
