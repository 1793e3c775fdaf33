import * as Notifications from "expo-notifications";
import type { NotificationTap, PlannedNotification } from "./notifications.types";

const { DATE, DAILY } = Notifications.SchedulableTriggerInputTypes;

export async function askForNotifications(): Promise<boolean> {
  const known = await Notifications.getPermissionsAsync();
  return known.granted || (known.canAskAgain && (await Notifications.requestPermissionsAsync()).granted);
}

/** Replaces the notification with the same id. */
export async function planNotification({
  id,
  title,
  body,
  data = {},
  channel,
  when,
}: PlannedNotification): Promise<void> {
  await Notifications.scheduleNotificationAsync({
    identifier: id,
    content: { title, body, data },
    trigger:
      "at" in when
        ? { type: DATE, date: when.at, channelId: channel }
        : { type: DAILY, hour: when.hour, minute: when.minute, channelId: channel },
  });
}

export const cancelNotification = (id: string): Promise<void> => Notifications.cancelScheduledNotificationAsync(id);

export const listNotifications = async (): Promise<string[]> =>
  (await Notifications.getAllScheduledNotificationsAsync()).map(({ identifier }) => identifier);

const tapOf = ({ notification }: Notifications.NotificationResponse): NotificationTap => ({
  id: notification.request.identifier,
  data: notification.request.content.data ?? {},
});

/** Called with every tap, the one that opened the app included. */
export function subscribeNotificationTaps(listener: (tap: NotificationTap) => void): () => void {
  const last = Notifications.getLastNotificationResponse();
  if (last) {
    Notifications.clearLastNotificationResponse();
    listener(tapOf(last));
  }
  const subscription = Notifications.addNotificationResponseReceivedListener((response) => listener(tapOf(response)));
  return () => subscription.remove();
}
