/*
 * Subscribes, merely by being imported, to the events after which planned notices may no longer be
 * right: alarms, calms, permission, account scope, saved check-ins, synthesized nights and
 * completed trials. The handlers start their planning without waiting for it, and a rejected plan
 * is logged as a warning instead of reaching whoever raised the event. The only state is the last
 * night heard of, kept in memory.
 */
import { createLog } from "@/core/log";
import { subscribeAlarms, subscribeCalms } from "@/core/quiet";
import { subscribeCompletedExperiments } from "@/features/mind/insights/experiments/experimentStore";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { subscribeSavedCheckIns } from "@/features/nights/sleep/morningCheckIn";
import { subscribeSynthesizedNights } from "@/features/nights/sleep/nightSynthesizer";
import type { NightDate } from "@/features/nights/sleep/types";
import { getSleepInsightScope, subscribeSleepInsightScope } from "@/features/user/account/insightScope";
import { subscribeNotificationsAllowed } from "@/features/user/notifications/permission";
import { clearGapRecallNotificationState } from "./gapRecall";
import { checkPortraitMilestoneNotifications, notifyExperimentCompletedIfNew } from "./milestones";
import { rescheduleReportNotifications } from "./reportNotices";
import { rescheduleAllLocalNotifications } from "./reschedule";

const log = createLog("notices");
const attempt = (work: Promise<unknown>) =>
  void work.catch((failure: unknown) => log.warn("could not be planned", failure));

let heardOf: NightDate = "";

subscribeAlarms(() => attempt(rescheduleAllLocalNotifications()));
subscribeCalms(() => attempt(rescheduleAllLocalNotifications()));
subscribeNotificationsAllowed(() => attempt(rescheduleAllLocalNotifications()));
// Whoever left has taken his notices with him.
subscribeSleepInsightScope(() => {
  if (getSleepInsightScope()) attempt(rescheduleAllLocalNotifications());
});
subscribeSavedCheckIns(() => {
  // Planning waits until the recall's record is cleared; if clearing fails, it is skipped and the
  // failure logged. The milestone check runs independently.
  attempt(clearGapRecallNotificationState().then(rescheduleReportNotifications));
  attempt(checkPortraitMilestoneNotifications());
});
// A device tells of its night again and again.
subscribeSynthesizedNights(({ nightDate }) => {
  // Older nights plan nothing, and neither does a second report of the same night.
  if (nightDate !== getLastNightDate() || nightDate === heardOf) return;
  heardOf = nightDate;
  attempt(rescheduleReportNotifications());
});
subscribeCompletedExperiments(({ id }, scope) => attempt(notifyExperimentCompletedIfNew(id, scope)));
