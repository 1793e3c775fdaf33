import { createLog } from "@/core/log";
import { sleepAudioFocus } from "@/platform/sleepAudioFocus";

const log = createLog("sleepAudioFocus");

/** Asks the phone to keep other apps' sound away for long; a phone without such a focus grants it. */
export async function acquireSleepMediaFocus(): Promise<boolean> {
  try {
    const focus = sleepAudioFocus();
    return focus ? Boolean(await focus.acquire()) : true;
  } catch (failure) {
    log.warn("申请长期媒体焦点失败:", failure);
    return false;
  }
}

export function releaseSleepMediaFocus(): void {
  sleepAudioFocus()
    ?.releaseFocus()
    .catch(() => undefined);
}

export function subscribeSleepMediaFocus(listener: (change: unknown) => void): () => void {
  const subscription = sleepAudioFocus()?.addListener("SleepMediaFocusChanged", listener);
  return () => subscription?.remove();
}
