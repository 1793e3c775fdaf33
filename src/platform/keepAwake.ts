import { activateKeepAwakeAsync, deactivateKeepAwake } from "expo-keep-awake";

const TAG = "velmo";

/** Holds off the phone's own sleep while something is watched without being touched. */
export const keepScreenOn = (): Promise<void> => activateKeepAwakeAsync(TAG);
export const letScreenSleep = (): Promise<void> => deactivateKeepAwake(TAG);
