import { isWebPreview } from "@/core/buildSettings";
import type { Feature } from "@/core/feature";
import "./follow";
import { rescheduleAllLocalNotifications } from "./reschedule";

/** Notices of nights, of the report and of trials. */
export const notices: Feature = {
  start: isWebPreview ? [] : rescheduleAllLocalNotifications,
  onReturn: rescheduleAllLocalNotifications,
};
