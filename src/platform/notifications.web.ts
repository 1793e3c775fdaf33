import { phone } from "@simulator/phone";
import type {
  NotificationChannel,
  NotificationPermission,
  PlannedNotification,
  ShownNotification,
} from "./notifications.types";

const { notifications } = phone;

export const readNotificationPermission = async (): Promise<NotificationPermission> => notifications.permission;
export const askForNotifications = async (): Promise<boolean> => notifications.ask();
export const makeNotificationChannel = async (channel: NotificationChannel): Promise<void> =>
  notifications.makeChannel(channel);
export const readNotificationChannel = async (id: string): Promise<NotificationChannel | null> =>
  notifications.channels().find((channel) => channel.id === id) ?? null;
export const planNotification = async (planned: PlannedNotification): Promise<string> => notifications.plan(planned);
export const cancelNotification = async (id: string): Promise<void> => notifications.cancel(id);
export const listPlannedNotifications = async (): Promise<string[]> => notifications.pending().map(({ id }) => id);
export const listShownNotifications = async (): Promise<ShownNotification[]> => [...notifications.shown()];
export const dismissNotification = async (id: string): Promise<void> => notifications.dismiss(id);
export const subscribeNotifications = (listener: (notification: ShownNotification) => void) =>
  notifications.subscribe(listener);
export const subscribeNotificationTaps = (listener: (notification: ShownNotification) => void) =>
  notifications.subscribeTaps(listener);
export const lastNotificationTap = (): ShownNotification | null => notifications.lastTap();
export const forgetNotificationTap = (): void => notifications.forgetTap();
