/*
 * Builds the notice of a finished trial and reads the action and the trial back out of a notice's
 * data. That data is taken as unknown: whatever doesn't fit gives null or undefined.
 */
import { asOneOf, asRecord, asText } from "@/core/read";

const ACTIONS = [
  "morning_checkin",
  "report_chapter",
  "evening_companion",
  "experiment_done",
  "portrait_unlock",
  "gap_recall",
  "trend_inflection",
] as const;
export type ReportNotificationAction = (typeof ACTIONS)[number];

export const parseReportNotificationAction = (data: unknown): ReportNotificationAction | null =>
  asOneOf(asRecord(data)?.action, ACTIONS) ?? null;

export const experimentReportNotification = (experimentId: string) => ({
  title: "本轮睡眠尝试已结束",
  body: "小结已就绪。打开Velmo查看。",
  data: { action: "experiment_done", experimentId },
});

/** The trial of which the notice tells; undefined for one that can't be. */
export function readExperimentReportNotificationId(data: unknown): string | undefined {
  const id = asText(asRecord(data)?.experimentId);
  const isOfTrial = parseReportNotificationAction(data) === "experiment_done";
  // Action and id must both fit: "exp_a1" passes, "exp_" alone or "exp_a-1" does not.
  return isOfTrial && id && /^exp_[a-zA-Z0-9_]{1,80}$/.test(id) ? id : undefined;
}
