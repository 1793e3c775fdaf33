/*
 * Keeps the planned reminders in step with the plan. Importing the module is enough to start this,
 * since both listeners are registered as it loads. A change of plan mode plans all local
 * notifications anew at once, while a change in the store does so for the plan's own, after a
 * pause and only if their fingerprint differs. reconcile brings the state up to date first and
 * then plans them in any case.
 */
import { createLog } from "@/core/log";
import { keepDiaryNights } from "@/features/mind/cbti/store/diaryNights";
import {
  getCbtiRuntimeSnapshot,
  getCbtiStateSync,
  loadCbtiState,
  refreshCbti,
  subscribeCbti,
} from "@/features/mind/cbti/store/planStore";
import { onPlanModeChange } from "@/features/mind/cbti/usePlanMode";
import { rescheduleAllLocalNotifications } from "@/features/mind/notices/reschedule";
import { reschedulePlanNotifications } from "@/features/user/notifications/planNotificationService";
import { planNotificationFingerprint } from "@/features/user/notifications/planNotifications";

/** A burst of changes plans the reminders once. */
const SETTLE_MS = 1500;
const log = createLog("cbti");

const fingerprint = () => planNotificationFingerprint(getCbtiStateSync(), getCbtiRuntimeSnapshot().ownerId);
let known = fingerprint();
let timer: ReturnType<typeof setTimeout> | undefined;

/**
 * A failure is logged and goes no further, so callers may start this without awaiting it.
 */
async function reschedule(plan: () => Promise<unknown>): Promise<void> {
  try {
    await plan();
  } catch (failure) {
    log.warn("reminders could not be planned anew", failure);
  }
}

// Under another mode the other features may say more, or less.
onPlanModeChange(() => void reschedule(rescheduleAllLocalNotifications));
subscribeCbti(() => {
  const next = fingerprint();
  if (next === known) return;
  known = next;
  // Each relevant change starts the wait again, so the reminders are planned 1500 ms after the
  // last one.
  clearTimeout(timer);
  timer = setTimeout(() => void reschedule(reschedulePlanNotifications), SETTLE_MS);
});

/** Another phone, or the server's night, may have moved the plan on. */
export async function reconcile(): Promise<void> {
  // The order counts: the reminders come last, so that they are planned from the refreshed state.
  await loadCbtiState();
  await refreshCbti();
  // A failure here is only logged, and the reminders are still planned.
  await keepDiaryNights().catch((failure) => log.warn("diary not kept as nights", failure));
  await reschedule(reschedulePlanNotifications);
}
