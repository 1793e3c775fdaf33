import { type EventSubscription, requireOptionalNativeModule } from "expo";

interface SleepAudioFocus {
  acquire(): Promise<boolean>;
  releaseFocus(): Promise<void>;
  addListener(event: "SleepMediaFocusChanged", listener: (change: unknown) => void): EventSubscription;
}

/** Keeps other apps' sound away for a whole night. Phones without such a module need none. */
export const sleepAudioFocus = (): SleepAudioFocus | null => requireOptionalNativeModule("SleepAudioFocus");
