import { phone } from "@simulator/phone";
import type { NotificationTap, PlannedNotification } from "./notifications.types";

const { notifications } = phone;

export const askForNotifications = async (): Promise<boolean> => notifications.allowed();
export const planNotification = async (planned: PlannedNotification): Promise<void> => notifications.plan(planned);
export const cancelNotification = async (id: string): Promise<void> => notifications.cancel(id);
export const listNotifications = async (): Promise<string[]> => notifications.pending().map(({ id }) => id);
export const subscribeNotificationTaps = (listener: (tap: NotificationTap) => void) =>
  notifications.subscribe(listener);
