import { coalesced, singleFlight, wait } from "@/core/async";
import { createLog } from "@/core/log";
import { reschedulePlanNotifications } from "@/features/user/notifications/planNotificationService";
import { rescheduleDiscoverNotifications } from "./discoverNotices";
import { rescheduleReportNotifications } from "./reportNotices";

const log = createLog("cbti");

/** At a start the app itself, the session and the plan all ask for the same, each in its moment. */
const GATHER_MS = 1000;
const gather = singleFlight(() => wait(GATHER_MS));

type PlanNotices = () => Promise<void>;
const others = new Set<PlanNotices>();
/** Joins the notices of features that lie above. */
export const registerNotices = (plan: PlanNotices): void => void others.add(plan);

/** The programme's come first: the others keep to the room that they leave. */
const planAll = coalesced(async (): Promise<void> => {
  try {
    await reschedulePlanNotifications();
  } catch (failure) {
    log.warn("plan notifications failed", failure);
  }
  const rest = [rescheduleReportNotifications, rescheduleDiscoverNotifications, ...others];
  await Promise.all(rest.map((plan) => plan()));
});

/** Plans every feature's notices anew, once for all who ask within a moment. */
export const rescheduleAllLocalNotifications = (): Promise<void> => gather().then(planAll);
