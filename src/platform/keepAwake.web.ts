import { phone } from "@simulator/phone";

const HOLDER = "velmo";

export const keepScreenOn = async (holder = HOLDER): Promise<void> => phone.screen.keepOn(true, holder);
export const letScreenSleep = async (holder = HOLDER): Promise<void> => phone.screen.keepOn(false, holder);
