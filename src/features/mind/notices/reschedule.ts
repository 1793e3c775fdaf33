import { coalesced } from "@/core/async";
import { createLog } from "@/core/log";
import { reschedulePlanNotifications } from "@/features/user/notifications/planNotificationService";
import { rescheduleDiscoverNotifications } from "./discoverNotices";
import { rescheduleReportNotifications } from "./reportNotices";

const log = createLog("cbti");

/** Plans every feature's notices anew. The programme's come first: the others keep to the room that they leave. */
export const rescheduleAllLocalNotifications = coalesced(async (): Promise<void> => {
  try {
    await reschedulePlanNotifications();
  } catch (failure) {
    log.warn("plan notifications failed", failure);
  }
  await Promise.all([rescheduleReportNotifications(), rescheduleDiscoverNotifications()]);
});
