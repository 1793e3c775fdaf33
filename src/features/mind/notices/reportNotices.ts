/*
 * Plans the morning, evening and chapter notices anew, cancels those that no longer belong and
 * clears outdated ones from the phone's list. Each daily notice carries lasting words, which hold
 * on any day, and `next`, which is for the coming date alone: a copy, null where that notice isn't
 * wanted, or undefined where there is nothing particular to say. A run loads the nights first,
 * since the wording reads them synchronously, and checks the gap recall before it words the
 * morning, which asks whether one came today. The trend check comes last.
 */
import { coalesced } from "@/core/async";
import { localClock } from "@/core/time";
import { getSleepNight, loadSleepNights } from "@/features/nights/sleep/nightStore";
import { getSleepInsightScope, isSleepInsightScopeCurrent } from "@/features/user/account/insightScope";
import { REPORT_CHANNEL } from "@/features/user/notifications/channels";
import { captureShownNotifications } from "@/features/user/notifications/inbox";
import { isNightWatched } from "@/features/user/notifications/nightWatch";
import { mayNotify } from "@/features/user/notifications/permission";
import { loadNotificationPrefs } from "@/features/user/notifications/prefs";
import { cancelLocalNotifications, scheduleLocalNotification } from "@/features/user/notifications/scheduler";
import {
  dismissNotification,
  listPlannedNotifications,
  listShownNotifications,
  makeNotificationChannel,
} from "@/platform/notifications";
import { CHAPTER_ID, planChapterNotice } from "./chapterNotice";
import { type DailyNotice, dailyIds, type Plan, planDaily } from "./dailyNotice";
import { checkGapRecallNotification, hasCheckedInToday, wasRecalledToday } from "./gapRecall";
import { countChapters, isAsleepByDay, loadPicture, measuredNight, toldOn } from "./ownDate";
import { parseReportNotificationAction, type ReportNotificationAction } from "./reportActions";
import { nextDateOf } from "./times";
import { checkTrendInflectionNotifications } from "./trendInflection";
import { buildNotificationCopy, everyEvening, everyMorning, type Told } from "./wording";

const MORNING = { hour: 8, minute: 30 };
const EVENING = { hour: 21, minute: 30 };
const MORNING_ID = "report_morning_checkin";
const EVENING_ID = "report_evening_nudge";
/**
 * The only ids that a run may cancel; other planned notices are left alone.
 */
const ALL_IDS = [...dailyIds(MORNING_ID), CHAPTER_ID, ...dailyIds(EVENING_ID)];

/** Whoever has told of his night, or was asked to this morning, is not asked again. */
const isAsked = async (date: string, now: number): Promise<boolean> =>
  Boolean(getSleepNight(date)?.checkInAt) || (date === localClock(now).date && (await wasRecalledToday()));

function nextEvening(picture: Told | null, now: number): DailyNotice["next"] {
  if (isNightWatched()) return null;
  return picture
    ? buildNotificationCopy("evening_companion", toldOn(nextDateOf(EVENING, now), picture, now))
    : undefined;
}

async function nextMorning(picture: Told | null, now: number): Promise<DailyNotice["next"]> {
  // At 08:10 this is today; from 08:30 on it is tomorrow.
  const date = nextDateOf(MORNING, now);
  // A recall silences only a morning of the same day: at 09:00 the date is tomorrow's, and today's
  // recall no longer counts.
  if (isNightWatched() || isAsleepByDay(date) || (await isAsked(date, now))) return null;
  if (!picture) return undefined;
  const told = toldOn(date, picture, now);
  // Asks for the night directly, because `told` leaves it out during the programme. The 2 matches
  // the number of stressed nights from which the morning copy speaks of them; with neither there
  // is nothing of this date to tell.
  if (!measuredNight(date, now) && told.behaviors.stress.streakNights < 2) return undefined;
  return buildNotificationCopy("morning_checkin", told, { chapterCount: countChapters(date) });
}

/**
 * Without a picture the nickname is undefined, and the lasting words simply address nobody.
 */
const morning = async (picture: Told | null, now: number): Promise<DailyNotice> => ({
  kind: "morningCheckIn",
  id: MORNING_ID,
  time: MORNING,
  lasting: everyMorning(picture?.identity.nickname),
  next: await nextMorning(picture, now),
  data: { action: "morning_checkin" },
  channelId: REPORT_CHANNEL.id,
});

const evening = (picture: Told | null, now: number): DailyNotice => ({
  kind: "eveningReportNudge",
  id: EVENING_ID,
  time: EVENING,
  lasting: everyEvening(picture?.identity.nickname),
  next: nextEvening(picture, now),
  data: { action: "evening_companion" },
  channelId: REPORT_CHANNEL.id,
});

/** What still stands in the phone's list speaks of another day, or asks for what is done or asked anew. The inbox keeps it. */
async function dismissOutdated(now: number): Promise<void> {
  // Must precede the first dismissal: what has left the list can't be captured from it.
  await captureShownNotifications();
  const { date } = localClock(now);
  const isDone = hasCheckedInToday();
  // These two can be outdated on the very day they came; the other actions only by their date.
  const isPast: Partial<Record<ReportNotificationAction, boolean>> = {
    morning_checkin: isDone || (await wasRecalledToday()),
    gap_recall: isDone,
  };
  for (const { id, data, arrivedAt } of await listShownNotifications()) {
    const action = parseReportNotificationAction(data);
    // Notices without a known action parse to null and stay. Dates compare as text, so
    // "2024-05-09" comes before "2024-05-10".
    const isOutdated = action && (localClock(arrivedAt).date < date || isPast[action]);
    // One failed dismissal doesn't keep the others from being tried.
    if (isOutdated) await dismissNotification(id).catch(() => undefined);
  }
}

/**
 * Words the report's notices anew and looks whether there is news, while somebody is in. What stands already is replaced
 * first and only then is the rest taken away: an app that is killed meanwhile leaves no silence.
 */
export const rescheduleReportNotifications = coalesced(async (): Promise<void> => {
  const scope = getSleepInsightScope();
  const isCurrent = () => isSleepInsightScopeCurrent(scope);
  // Asks at each request, so that a change of account in the middle of a run stops the plans still
  // to come.
  const plan: Plan = async (kind, request) => (isCurrent() ? scheduleLocalNotification(kind, request) : null);
  if (!scope || !(await mayNotify())) return;
  await Promise.all([loadSleepNights(), makeNotificationChannel(REPORT_CHANNEL)]);
  const { morningCheckIn, reportChapter, eveningReportNudge } = await loadNotificationPrefs();
  await checkGapRecallNotification();
  // The clock is read after the picture has loaded, and this one moment serves all that follows,
  // so that planning and dismissing agree on what today is.
  const [picture, now] = [await loadPicture(), Date.now()];
  // A setting that is off yields an empty list; its ids are then missing from `kept` and whatever
  // still stands under them is cancelled.
  const planned = await Promise.all([
    morningCheckIn ? planDaily(await morning(picture, now), plan, now) : [],
    reportChapter ? planChapterNotice(plan, now) : [],
    eveningReportNudge ? planDaily(evening(picture, now), plan, now) : [],
  ]);
  // From here on things are taken away, and after a change of account they could be the next
  // user's.
  if (!isCurrent()) return;
  const kept = new Set(planned.flat());
  const stale = (await listPlannedNotifications()).filter((id) => ALL_IDS.includes(id) && !kept.has(id));
  await cancelLocalNotifications(stale);
  await dismissOutdated(now);
  await checkTrendInflectionNotifications();
});
