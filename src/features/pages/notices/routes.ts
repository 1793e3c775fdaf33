/*
 * Turns a tapped notification into the page it speaks of. Two routes are registered when the
 * module loads; each parses the notification's data into an action and looks it up in its own
 * table, where DISCOVER yields an intent for the discover page and ROUTES opens pages directly. A
 * finished experiment can outlast its tap: it waits in `wanted` until there is a scope, and the
 * scope subscription tries it again.
 */
import { loadSleepExperimentById } from "@/features/mind/insights/experiments/experimentStore";
import {
  type DiscoverNotificationAction,
  parseDiscoverNotificationAction,
} from "@/features/mind/notices/discoverNotices";
import { hasCheckedInToday } from "@/features/mind/notices/gapRecall";
import {
  parseReportNotificationAction,
  type ReportNotificationAction,
  readExperimentReportNotificationId,
} from "@/features/mind/notices/reportActions";
import { loadSleepNights } from "@/features/nights/sleep/nightStore";
import { isNightPublishedOnDiscover } from "@/features/play/social/nights/publishedNights";
import type { DiscoverIntent } from "@/features/talk/intents";
import { buildLastNightStoryIntent } from "@/features/talk/intents/shareDrafts";
import { toDiscover } from "@/features/talk/intents/toDiscover";
import {
  getSleepInsightScope,
  isSleepInsightScopeCurrent,
  subscribeSleepInsightScope,
} from "@/features/user/account/insightScope";
import { registerNotificationRoute } from "@/features/user/notifications/taps";
import { loadUserProfile } from "@/features/user/profile/profileStore";
import { openPage } from "@/ui/pages";
import { showToast } from "@/ui/Toast";

/** The trial whose result the user wants to see: it can't be read before his session stands. */
let wanted: { experimentId: string | undefined } | null = null;

async function openTrial(): Promise<void> {
  // Without a scope this returns and leaves `wanted` set, so a later scope change can finish the
  // job. The request object also serves as a token, since a second tap stores a new object.
  const [request, scope] = [wanted, getSleepInsightScope()];
  if (!request || !scope) return;
  const { experimentId } = request;
  const found = experimentId ? await loadSleepExperimentById(experimentId).catch(() => null) : null;
  // The load may outlive the request or its scope. A stale run has to stop before it clears
  // `wanted`, or it would drop the newer request.
  if (wanted !== request || !isSleepInsightScopeCurrent(scope)) return;
  wanted = null;
  openPage("report");
  // Without an id, or when the load failed, the page still opens, just with no trial chosen.
  openPage("sleepExperiments", found ? { experimentId: found.id } : {});
}
subscribeSleepInsightScope(() => void openTrial());

/** Saved again, an empty check-in would take the place of the morning's. */
async function askForCheckIn(toast: string): Promise<void> {
  await loadSleepNights();
  openPage("report");
  // Whoever has checked in already stays on the report and gets no toast.
  if (hasCheckedInToday()) return;
  openPage("checkIn", {});
  showToast(toast);
}

function openReport(toast: string): void {
  openPage("report");
  showToast(toast);
}

const ROUTES: Record<ReportNotificationAction, (data: unknown) => Promise<void> | void> = {
  morning_checkin: () => askForCheckIn("来完成今日睡眠打卡吧"),
  gap_recall: () => askForCheckIn("连载等你续写，来完成打卡吧"),
  report_chapter: () => openReport("睡眠故事更新了"),
  portrait_unlock: () => openReport("周肖像已解锁"),
  trend_inflection: () => openReport("睡眠趋势有变化，来看看"),
  evening_companion() {
    openPage("companion");
    showToast("睡前留一句，明早报告会记得");
  },
  experiment_done(data) {
    wanted = { experimentId: readExperimentReportNotificationId(data) };
    return openTrial();
  },
};

/** A story that was shared already isn't offered again: its notice speaks of what came of it. */
async function lastNightStory(): Promise<DiscoverIntent> {
  const [profile] = await Promise.all([loadUserProfile(), loadSleepNights()]);
  const story = buildLastNightStoryIntent(profile);
  // Without a night date the published check is skipped and the story counts as unshared. A shared
  // or missing story ends as an empty intent.
  const isShared = story?.nightDate && (await isNightPublishedOnDiscover(story.nightDate));
  return (!isShared && story) || {};
}

const DISCOVER: Record<DiscoverNotificationAction, () => DiscoverIntent | Promise<DiscoverIntent>> = {
  last_night: lastNightStory,
  evening_bottle: () => ({ openBottle: true }),
  squad: () => ({ openSquad: true }),
  bottle_echo: () => ({ openBottleEcho: true }),
};
registerNotificationRoute({
  knows: (data) => parseDiscoverNotificationAction(data) !== null,
  async open({ data }) {
    const action = parseDiscoverNotificationAction(data);
    if (action) toDiscover(await DISCOVER[action](), "已从通知带到发现页");
  },
});

registerNotificationRoute({
  knows: (data) => parseReportNotificationAction(data) !== null,
  open({ data }) {
    const action = parseReportNotificationAction(data);
    return action ? ROUTES[action](data) : undefined;
  },
});
