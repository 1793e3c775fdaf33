import { NIGHT_SCHOOL_ENTRY_ENABLED } from "@/core/buildSettings";
import type { Feature } from "@/core/feature";
import { registerNotices } from "@/features/mind/notices/reschedule";
import { registerNotificationRoute } from "@/features/user/notifications/taps";
import { nightSchoolNoticeRoute, rescheduleNightSchoolNotifications } from "./notices";

const planNotices = () => rescheduleNightSchoolNotifications();

/** The evening class, into which only some builds have a way. Behind a shut door its notices are taken back. */
export const nightSchoolPages: Feature = {
  start() {
    registerNotices(planNotices);
    registerNotificationRoute(nightSchoolNoticeRoute);
  },
  ...(NIGHT_SCHOOL_ENTRY_ENABLED && { pages: { nightSchool: () => import("./NightSchoolPage") } }),
};
