import { NIGHT_SCHOOL_ENTRY_ENABLED } from "@/core/buildSettings";
import type { Feature } from "@/core/feature";
import { registerNotices } from "@/features/mind/notices/reschedule";
import { registerNotificationRoute } from "@/features/user/notifications/taps";
import { isOfNightSchool } from "./noticeActions";

const notices = () => import("./notices");

/** The evening class, into which only some builds have a way. Behind a shut door its notices are taken back. */
export const nightSchoolPages: Feature = {
  start() {
    registerNotices(async () => (await notices()).rescheduleNightSchoolNotifications());
    registerNotificationRoute({
      knows: (data) => NIGHT_SCHOOL_ENTRY_ENABLED && isOfNightSchool(data),
      open: async () => (await notices()).goToClass(),
    });
  },
  ...(NIGHT_SCHOOL_ENTRY_ENABLED && { pages: { nightSchool: () => import("./NightSchoolPage") } }),
};
