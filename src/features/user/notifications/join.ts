import type { Feature } from "@/core/feature";
import { clearNotifications } from "./clearNotifications";
import { captureShownNotifications, startInboxCapture } from "./inbox";
import { askAfterQuestionnaire } from "./permission";
import { readNotificationTaps } from "./taps";

/** What the phone may tell the user while he is elsewhere. */
export const notifications: Feature = {
  start: [startInboxCapture, readNotificationTaps, askAfterQuestionnaire],
  onReturn: captureShownNotifications,
  reset: { clear: clearNotifications },
};
