/*
 * Plans the class's local notices, takes back those no longer wanted and leads a tap to the class.
 * `rescheduleNightSchoolNotifications` hands `planAll` a guarded `plan`, gets back the ids that
 * were planned, and then cancels its other ids. Planning comes before cancelling, so the list of
 * what to keep is complete by then. The account's scope is checked before each scheduling and
 * again before the cancelling, as the account may change during any wait.
 */
import { coalesced } from "@/core/async";
import { NIGHT_SCHOOL_ENTRY_ENABLED } from "@/core/buildSettings";
import { dailyIds, type Plan, planDaily } from "@/features/mind/notices/dailyNotice";
import { momentOn, nextDateOf } from "@/features/mind/notices/times";
import { buildConsumptionSleepState } from "@/features/nights/sleep/consumptionState";
import { resolveNightSchoolEntryDecision } from "@/features/play/nightSchool/entry";
import { findPendingReveal } from "@/features/play/nightSchool/lessons/prophecies";
import { isTonightCompleted, loadNightSchoolState } from "@/features/play/nightSchool/store/state";
import { getSleepInsightScope, isSleepInsightScopeCurrent } from "@/features/user/account/insightScope";
import { mayNotify } from "@/features/user/notifications/permission";
import { loadNotificationPrefs } from "@/features/user/notifications/prefs";
import { cancelLocalNotifications, scheduleLocalNotification } from "@/features/user/notifications/scheduler";
import { dismissNotification, listShownNotifications, makeNotificationChannel } from "@/platform/notifications";
import type { NotificationChannel } from "@/platform/notifications.types";
import { openPage } from "@/ui/pages";
import { showToast } from "@/ui/Toast";
import { ACTIONS, isOfNightSchool, NUDGE, OPEN, PROPHECY } from "./noticeActions";

const CHANNEL: NotificationChannel = {
  id: "night_school",
  name: "Velmo夜校",
  importance: "default",
  vibration: [0, 100],
};
/**
 * Used both to find the date of the next morning and to set the moment on it; the two have to
 * agree.
 */
const MORNING = { hour: 8, minute: 35 };

/**
 * Cancelling covers notices still to come, dismissing those already shown. `allSettled` lets the
 * others go even if one dismissal fails.
 */
async function removeAll(): Promise<void> {
  await cancelLocalNotifications(ACTIONS.flatMap(dailyIds));
  const shown = await listShownNotifications();
  const ours = shown.filter(({ data }) => isOfNightSchool(data));
  await Promise.allSettled(ours.map(({ id }) => dismissNotification(id)));
}

/**
 * `isOfNightSchool` knows a notice by this `action`; without it neither a tap nor `removeAll`
 * would recognise the notice.
 */
const ofClass = (action: string) => ({ data: { action }, channelId: CHANNEL.id });

/** The class every evening, its reminder to who hasn't been there, and the prophecy on the morning for which there is one. */
async function planAll(plan: Plan): Promise<(string | null)[]> {
  const state = await loadNightSchoolState();
  const prefs = await loadNotificationPrefs();
  const planned: (string | null)[] = [];
  if (prefs.nightSchoolOpen) {
    const opening = { title: "Velmo：夜校开课了", body: "3 分钟，我带你完成今晚这一集" };
    const nudge = { title: "Velmo：同班同学在等你", body: "夜校还没归档，进来帮班里开个场吧" };
    // A finished class affects the nudge alone: it gets `next: null`, while the opening is planned
    // as usual.
    const isDone = isTonightCompleted(state);
    planned.push(
      ...(await planDaily(
        { kind: "nightSchoolOpen", id: OPEN, time: { hour: 20, minute: 0 }, lasting: opening, ...ofClass(OPEN) },
        plan,
      )),
      ...(await planDaily(
        {
          ...{ kind: "nightSchoolNudge", id: NUDGE, time: { hour: 20, minute: 30 }, lasting: nudge },
          ...(isDone && { next: null }),
          ...ofClass(NUDGE),
        },
        plan,
      )),
    );
  }
  // The prophecy is looked up for the morning on which the notice would appear, not for today.
  const morning = nextDateOf(MORNING);
  if (prefs.nightSchoolProphecy && findPendingReveal(state.prophecies, morning)) {
    const content = { title: "Velmo：预言揭晓", body: "来看看昨晚的预言准不准", ...ofClass(PROPHECY) };
    const trigger = { at: momentOn(morning, MORNING) };
    planned.push(await plan("nightSchoolProphecy", { identifier: PROPHECY, content, trigger }));
  }
  return planned;
}

export const rescheduleNightSchoolNotifications = coalesced(async (): Promise<void> => {
  if (!NIGHT_SCHOOL_ENTRY_ENABLED) return removeAll();
  const scope = getSleepInsightScope();
  // Without a scope or permission it leaves everything as it is, and nothing is cancelled either.
  if (!scope || !(await mayNotify())) return;
  await makeNotificationChannel(CHANNEL);
  // Answers null instead of scheduling once the scope is no longer current, so no notice is
  // planned for an account that has left.
  const plan: Plan = async (kind, request) =>
    isSleepInsightScopeCurrent(scope) ? scheduleLocalNotification(kind, request) : null;
  const planned = await planAll(plan);
  // After a change of account `planned` may lack ids, and cancelling by it could remove notices
  // that the next account has just planned.
  if (!isSleepInsightScopeCurrent(scope)) return;
  await cancelLocalNotifications(ACTIONS.flatMap(dailyIds).filter((id) => !planned.includes(id)));
});

/** Leads from a tapped notice to the class. */
export async function goToClass(): Promise<void> {
  // Decided before any page opens. Home is opened in both cases, so the class lies on top of it,
  // or the toast explains there why the class can't be entered.
  const { allowed, toast } = await resolveNightSchoolEntryDecision(buildConsumptionSleepState().recentRecords);
  openPage("home");
  if (allowed) openPage("nightSchool");
  else showToast(toast ?? "今晚暂时进不了夜校");
}
