import { activateKeepAwakeAsync, deactivateKeepAwake } from "expo-keep-awake";

const HOLDER = "velmo";

/** Holds off the phone's own sleep while something is watched without being touched, until every holder has let go. */
export const keepScreenOn = (holder = HOLDER): Promise<void> => activateKeepAwakeAsync(holder);
export const letScreenSleep = (holder = HOLDER): Promise<void> => deactivateKeepAwake(holder);
