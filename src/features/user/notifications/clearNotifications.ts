import {
  cancelNotification,
  dismissNotification,
  listPlannedNotifications,
  listShownNotifications,
} from "@/platform/notifications";
import { clearCbtiNotifications } from "./planNotificationService";
import { resetNotificationSchedulerMemory } from "./scheduler";
import { forgetHeldTap } from "./taps";

/** Whoever has left the phone is spoken of no more: neither by what is planned nor by what still stands in its list. */
export async function clearNotifications(): Promise<void> {
  forgetHeldTap();
  resetNotificationSchedulerMemory();
  await clearCbtiNotifications();
  const [planned, shown] = await Promise.all([listPlannedNotifications(), listShownNotifications()]);
  await Promise.allSettled([...planned.map(cancelNotification), ...shown.map(({ id }) => dismissNotification(id))]);
}
