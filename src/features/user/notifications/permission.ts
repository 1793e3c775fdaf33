import { wait } from "@/core/async";
import { isWebPreview } from "@/core/buildSettings";
import { createEmitter } from "@/core/emitter";
import { willKeepQuiet } from "@/core/quiet";
import { asFlag } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { getSleepInsightScope } from "@/features/user/account/insightScope";
import { hasCompletedQuestionnaire, loadSleepPersona } from "@/features/user/profile/personaStore";
import { kv } from "@/platform/kv";
import { askForNotifications, makeNotificationChannel, readNotificationPermission } from "@/platform/notifications";
import type { NotificationChannel } from "@/platform/notifications.types";
import { openedPages, subscribePages } from "@/ui/pages";
import { REPORT_CHANNEL } from "./channels";

/** A sheet that slides out must be gone before the phone puts its question there. */
const SLIDE_MS = 800;

const wasAsked = createStoredState<boolean>({
  key: "notifications_asked_v1",
  storage: kv,
  follows: "phone",
  empty: () => false,
  decode: asFlag,
});
const granted = createEmitter();
/** Called when the user has just allowed notices. */
export const subscribeNotificationsAllowed = granted.subscribe;

export const mayNotify = async (): Promise<boolean> => (await readNotificationPermission()) === "granted";

/**
 * Asks the user unless he has decided: for something that he has just asked for himself, as a radar's alerts. Android asks
 * only for an app that has a channel.
 */
export async function requestNotificationPermission(channel: NotificationChannel = REPORT_CHANNEL): Promise<boolean> {
  const permission = await readNotificationPermission();
  if (permission !== "askable") return permission === "granted";
  await makeNotificationChannel(channel);
  await wasAsked.change(() => true);
  const isAllowed = await askForNotifications();
  if (isAllowed) granted.emit();
  return isAllowed;
}

/** Asks for the notices that come by themselves: once on this phone, whoever asks. */
export async function askForNotificationsOnce(): Promise<boolean> {
  return (await wasAsked.load()) ? mayNotify() : requestNotificationPermission();
}

const isAsking = () => openedPages().some(({ name, isOpen }) => name === "questionnaire" && isOpen);

/** Resolves when the questionnaire was seen and is closed. */
const questionnaireClosed = () =>
  new Promise<void>((resolve) => {
    let wasOpen = isAsking();
    const release = subscribePages(() => {
      if (isAsking()) wasOpen = true;
      else if (wasOpen) {
        release();
        resolve();
      }
    });
  });

let isWaiting = false;

/** Asks whether Velmo may write to the user, once he has said in the questionnaire who he is. */
export async function askAfterQuestionnaire(): Promise<void> {
  if (isWebPreview || isWaiting || (await wasAsked.load())) return;
  isWaiting = true;
  try {
    if (!hasCompletedQuestionnaire(await loadSleepPersona())) {
      await questionnaireClosed();
      await wait(SLIDE_MS);
      // The questionnaire also closes when the user leaves.
      if (!getSleepInsightScope()) return;
    }
    if (!(await willKeepQuiet())) await askForNotificationsOnce();
  } finally {
    isWaiting = false;
  }
}
