/*
 * Words and sends notices that go out once, two seconds after they are scheduled. Each sender
 * passes a kind and a writer to one shared routine, which checks the user's setting and the
 * permission, makes the channel, runs the writer and schedules the result. Those steps wait, so
 * the account scope is taken first and compared again at the end. The promise gives the id of the
 * notice, or null; the finished trial turns that into a yes or no with a check of its own.
 */
import { getSleepInsightScope, isSleepInsightScopeCurrent } from "@/features/user/account/insightScope";
import { REPORT_CHANNEL } from "@/features/user/notifications/channels";
import { mayNotify } from "@/features/user/notifications/permission";
import { loadNotificationPrefs, type NotificationPrefs } from "@/features/user/notifications/prefs";
import { cancelLocalNotifications, scheduleLocalNotification } from "@/features/user/notifications/scheduler";
import type { LocalNotificationRequest, NotificationKind } from "@/features/user/notifications/types";
import { makeNotificationChannel } from "@/platform/notifications";
import { isWeChatSupported } from "@/platform/weChat";
import { loadPicture } from "./ownDate";
import { experimentReportNotification } from "./reportActions";
import { buildNotificationCopy } from "./wording";

/** What has just happened is told at once. */
const SOON = { inSeconds: 2 };

/**
 * A kind must also be the name of a setting, so that the preferences can be looked up by it.
 */
type OnceKind = NotificationKind & keyof NotificationPrefs;
type Content = Omit<LocalNotificationRequest["content"], "channelId">;

/** Sends a notice; null when it is not wanted, or its user has left meanwhile. */
async function tell(
  kind: OnceKind,
  write: () => Content | Promise<Content>,
  identifier?: string,
): Promise<string | null> {
  // Taken before the first wait: read later, it could already be the scope of whoever came next,
  // and the check below would pass.
  const scope = getSleepInsightScope();
  // When the setting is off, neither the permission is asked for nor the writer run.
  if (!(await loadNotificationPrefs())[kind] || !(await mayNotify())) return null;
  await makeNotificationChannel(REPORT_CHANNEL);
  const content = { ...(await write()), channelId: REPORT_CHANNEL.id };
  // Stands after the writer, which may itself load for a while.
  if (!isSleepInsightScopeCurrent(scope)) return null;
  return scheduleLocalNotification(kind, { identifier, content, trigger: SOON });
}

export const notifyGapRecall = (gapDays: number): Promise<string | null> =>
  tell("gapRecall", async () => {
    const picture = await loadPicture();
    // Needs only the count, so it serves when the picture can't be read: 5 days are named as 5,
    // anything below 3 gets the fixed sentence.
    const fallback = {
      title: "睡眠故事 · 等你续写",
      body:
        gapDays >= 3 ? `已经 ${gapDays} 天没续写了，30 秒打卡把故事接回来` : "连载断更 2 天了，来完成今日晨间打卡吧",
    };
    const copy = picture ? buildNotificationCopy("gap_recall", picture, { gapDays }) : fallback;
    return { ...copy, data: { action: "gap_recall", gapDays } };
  });

const LONGEST_SUMMARY = 120;

export const notifyTrendInflection = (
  metric: string,
  summary: string,
  direction: "up" | "down",
): Promise<string | null> =>
  tell("trendInflection", () => ({
    title: `睡眠趋势 · ${metric}${direction === "up" ? "上升" : "下降"}`,
    body: summary.slice(0, LONGEST_SUMMARY),
    data: { action: "trend_inflection", metric },
  }));

export const notifyPortraitUnlocked = (chapter: 5 | 7): Promise<string | null> =>
  tell("portraitUnlock", () => ({
    ...(chapter >= 7
      ? { title: "睡眠故事 · 合订本", body: `7 晚归档完成，本周合订本${isWeChatSupported() ? "与分享卡" : ""}已就绪` }
      : { title: "睡眠肖像 · 成形", body: "5 晚数据成形，睡眠肖像可以分享了" }),
    data: { action: "portrait_unlock", chapter },
  }));

/**
 * Tells of a finished trial. True when it was told and holds; `isCurrent` answers whether the trial still belongs to
 * who is here.
 */
export async function notifyExperimentCompleted(experimentId: string, isCurrent: () => boolean): Promise<boolean> {
  if (!isCurrent()) return false;
  const write = () => experimentReportNotification(experimentId);
  // The identifier comes from the trial, so telling of the same trial twice names the same notice.
  const id = await tell("experimentComplete", write, `sleep_experiment_${experimentId}`);
  // The trial may have changed hands during the waits; the notice is then withdrawn by its id.
  if (id !== null && !isCurrent()) await cancelLocalNotifications([id]);
  return id !== null && isCurrent();
}
