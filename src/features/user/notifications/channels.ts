import type { NotificationChannel } from "@/platform/notifications.types";

/** Notices of nights, reports and trials. */
export const REPORT_CHANNEL: NotificationChannel = {
  id: "sleep_report",
  name: "睡眠报告",
  importance: "default",
  vibration: [0, 100],
};
