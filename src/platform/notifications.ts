import * as Notifications from "expo-notifications";
import type {
  NotificationChannel,
  NotificationPermission,
  NotificationTime,
  PlannedNotification,
  ShownNotification,
} from "./notifications.types";

const { DATE, DAILY, WEEKLY, TIME_INTERVAL } = Notifications.SchedulableTriggerInputTypes;
const { AndroidImportance, AndroidNotificationVisibility } = Notifications;
const IMPORTANCE = {
  none: AndroidImportance.NONE,
  min: AndroidImportance.MIN,
  low: AndroidImportance.LOW,
  default: AndroidImportance.DEFAULT,
  high: AndroidImportance.HIGH,
  max: AndroidImportance.MAX,
};

/** The field of the data that says whether a notice sounds: nothing else of a plan comes back on every phone. */
const LOUD = "isLoud";

// A notice that comes while the app is open is shown too, quietly unless it warns.
Notifications.setNotificationHandler({
  handleNotification: async ({ request }) => ({
    shouldShowBanner: true,
    shouldShowList: true,
    shouldPlaySound: request.content.data?.[LOUD] === true,
    shouldSetBadge: false,
  }),
});

export async function readNotificationPermission(): Promise<NotificationPermission> {
  const { granted, canAskAgain } = await Notifications.getPermissionsAsync();
  return granted ? "granted" : canAskAgain ? "askable" : "refused";
}

export const askForNotifications = async (): Promise<boolean> =>
  (await Notifications.requestPermissionsAsync()).granted;

/** Makes the channel or renames it; the rest of an existing one belongs to the user. Only Android has channels. */
export async function makeNotificationChannel(channel: NotificationChannel): Promise<void> {
  await Notifications.setNotificationChannelAsync(channel.id, {
    name: channel.name,
    importance: IMPORTANCE[channel.importance],
    ...(channel.isSilent && { sound: null }),
    ...(channel.vibration && { vibrationPattern: channel.vibration }),
    ...(channel.vibrates !== undefined && { enableVibrate: channel.vibrates }),
    ...(channel.isPrivate && { lockscreenVisibility: AndroidNotificationVisibility.PRIVATE }),
  });
}

/** The channel as the user has set it. */
export async function readNotificationChannel(id: string): Promise<NotificationChannel | null> {
  const channel = await Notifications.getNotificationChannelAsync(id);
  if (!channel) return null;
  const levels = Object.keys(IMPORTANCE) as (keyof typeof IMPORTANCE)[];
  return {
    id,
    name: channel.name ?? "",
    importance: levels.find((level) => IMPORTANCE[level] === channel.importance) ?? "default",
    isSilent: channel.sound === null,
    vibrates: channel.enableVibrate,
    vibration: channel.vibrationPattern ?? undefined,
    isPrivate: channel.lockscreenVisibility === AndroidNotificationVisibility.PRIVATE,
  };
}

function trigger(when: NotificationTime | undefined, channelId: string | undefined) {
  if (!when) return channelId ? { channelId } : null;
  if ("at" in when) return { type: DATE, date: when.at, channelId } as const;
  if ("inSeconds" in when) return { type: TIME_INTERVAL, seconds: when.inSeconds, channelId } as const;
  const { hour, minute, weekday } = when;
  return weekday === undefined
    ? ({ type: DAILY, hour, minute, channelId } as const)
    : ({ type: WEEKLY, weekday, hour, minute, channelId } as const);
}

/** Answers the notification's id. Rejects when the phone takes no more. */
export const planNotification = (planned: PlannedNotification): Promise<string> =>
  Notifications.scheduleNotificationAsync({
    identifier: planned.id,
    content: {
      title: planned.title,
      body: planned.body,
      data: { ...planned.data, ...(planned.isLoud && { [LOUD]: true }) },
      ...(planned.isLoud && { sound: "default" }),
    },
    trigger: trigger(planned.when, planned.channel),
  });

export const cancelNotification = (id: string): Promise<void> => Notifications.cancelScheduledNotificationAsync(id);

/** The ids of all notices that wait for their time. */
export const listPlannedNotifications = async (): Promise<string[]> =>
  (await Notifications.getAllScheduledNotificationsAsync()).map(({ identifier }) => identifier);

const shown = ({ date, request: { identifier, content } }: Notifications.Notification): ShownNotification => ({
  id: identifier,
  title: content.title ?? "",
  body: content.body ?? "",
  data: content.data ?? {},
  arrivedAt: date,
});

/** All notices that still stand in the phone's own list. */
export const listShownNotifications = async (): Promise<ShownNotification[]> =>
  (await Notifications.getPresentedNotificationsAsync()).map(shown);

export const dismissNotification = (id: string): Promise<void> => Notifications.dismissNotificationAsync(id);

/** Called with each notice that comes while the app is open. */
export function subscribeNotifications(listener: (notification: ShownNotification) => void): () => void {
  const subscription = Notifications.addNotificationReceivedListener((notification) => listener(shown(notification)));
  return () => subscription.remove();
}

const tapped = (response: Notifications.NotificationResponse | null): ShownNotification | null =>
  response?.actionIdentifier === Notifications.DEFAULT_ACTION_IDENTIFIER ? shown(response.notification) : null;

export function subscribeNotificationTaps(listener: (notification: ShownNotification) => void): () => void {
  const subscription = Notifications.addNotificationResponseReceivedListener((response) => {
    const notification = tapped(response);
    if (notification) listener(notification);
  });
  return () => subscription.remove();
}

/** The last tap, also when it opened the app and came before anybody listened; stays until it is forgotten. */
export const lastNotificationTap = (): ShownNotification | null => tapped(Notifications.getLastNotificationResponse());
export const forgetNotificationTap = (): void => Notifications.clearLastNotificationResponse();
