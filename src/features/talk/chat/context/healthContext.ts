import { mean } from "@/core/mean";
import { nightForAi } from "@/features/mind/memory/facts/nightForAi";
import { loadUserFactLedger } from "@/features/mind/memory/facts/userFactLedger";
import { tellHealthSessions } from "@/features/nights/health/healthLines";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { type AnalysisMetric, analysisMetricValue, selectNightWindow } from "@/features/nights/sleep/nightAnalysis";
import { getSleepNightsSync, loadSleepNights } from "@/features/nights/sleep/nightStore";
import type { SleepNight } from "@/features/nights/sleep/types";
import { tellCheckIn } from "@/features/nights/sleepWording/checkInAnswers";
import { isLastNight } from "@/features/nights/sleepWording/nightName";

const DAYS = 14;
const LISTED = 7;
const SHORT_MINUTES = 360;

const valuesOf = (nights: readonly SleepNight[], metric: AnalysisMetric): number[] =>
  nights.flatMap((night) => analysisMetricValue(night, metric) ?? []);

const meanOf = (values: readonly number[]): number | null => (values.length ? Math.round(mean(values)) : null);

/** One night in a line; empty when nothing of it was measured or told. */
function tellNight(night: SleepNight): string {
  const [duration, deep, rem, score] = (["duration", "deep", "rem", "score"] as const).map((metric) =>
    analysisMetricValue(night, metric),
  );
  const isOwnEstimate = night.primarySource === "user_self_report";
  const parts = [
    duration && `总 ${duration} 分${isOwnEstimate ? "（用户自己估计）" : ""}`,
    deep && `深睡 ${deep}`,
    rem && `REM ${rem}`,
    score && `评分 ${score}`,
    night.suspectedBreathEvents && `可疑的呼吸事件 ${night.suspectedBreathEvents} 次，是什么要请医生看`,
    tellCheckIn(night),
  ].filter(Boolean);
  return parts.length
    ? `- ${night.nightDate}${isLastNight(night.nightDate) ? "（昨夜）" : ""}: ${parts.join(" / ")}`
    : "";
}

function tellTrend(nights: readonly SleepNight[]): string[] {
  const durations = valuesOf(nights, "duration");
  const average = meanOf(durations);
  if (average === null) return [];
  const deep = meanOf(valuesOf(nights, "deep"));
  const score = meanOf(valuesOf(nights, "score"));
  const recent = meanOf(durations.slice(-3)) ?? average;
  const more = [deep && `，平均深睡约 ${deep} 分钟`, score && `，平均评分约 ${score}`].filter(Boolean).join("");
  return [
    `趋势：${durations.length} 晚平均总睡约 ${average} 分钟${more}；最近 3 晚平均总睡约 ${recent} 分钟。`,
    ...(recent < SHORT_MINUTES ? ["趋势提示：近几天总睡时偏短，与疲劳、头痛等不适可能相关。"] : []),
  ];
}

/** Velmo must not say that it has no record of the user's sleep while these stand. */
export const hasRecentSleep = (): boolean =>
  valuesOf(selectNightWindow(getSleepNightsSync(), getLastNightDate(), DAYS), "duration").length > 0;

/** What is known of the user's last nights and of his body, for a prompt; empty when that is nothing. */
export async function buildVelmoHealthContext({ days = DAYS } = {}): Promise<string> {
  await Promise.all([loadSleepNights(), loadUserFactLedger()]);
  const nights = selectNightWindow(getSleepNightsSync(), getLastNightDate(), days).map(nightForAi);
  const lines = nights.map(tellNight).filter(Boolean);
  const sessions = await tellHealthSessions(days);
  if (!lines.length && !sessions.length) return "";
  return [
    "【用户健康摘要 · 仅供参考 · 非医疗诊断】",
    `时间范围：近 ${days} 天`,
    ...tellTrend(nights),
    lines.length ? `睡眠夜（${lines.length}，日期是醒来的那天）：` : "睡眠：暂无睡眠夜数据",
    ...lines.slice(-LISTED),
    ...sessions,
    "注意：以上为 wellness 参考信息，如有不适请就医。",
  ].join("\n");
}
