/*
 * Gathers the facts an AI reads before it writes, as one block of Chinese lines.
 * buildHomeInsightFacts first settles whether the plan hides scores, then derives the user
 * snapshot, week progress, trends and sound comparison from the nights, and joins whatever
 * applies. scoreTrendSummary puts the run of scores into one sentence or none.
 */
import { localClock } from "@/core/time";
import { buildWeekNarrativePresentation } from "@/features/mind/insights/rollingWeek";
import type { UserContextInput } from "@/features/mind/insights/userContext/types";
import { buildUserContextSnapshot } from "@/features/mind/insights/userContext/userContextService";
import { hasSleepDeviceLinked } from "@/features/nights/devices/userDevices";
import { resolveHomeNightPresentation } from "@/features/nights/sleep/homeNight";
import { hasMorningCheckInToday } from "@/features/nights/sleep/morningCheckIn";
import { watchedMinutes } from "@/features/nights/sleep/nightAnalysis";
import type { SleepNight, SleepRecord } from "@/features/nights/sleep/types";
import {
  buildReportStageTrends,
  formatTrendsForAi,
  trendDirectionLabel,
} from "@/features/nights/sleepCharts/stageTrends";
import { buildSleepSafetyContextFromRecords } from "@/features/nights/sleepSafety/sleepSafety";
import { analyzeSoundAttribution } from "@/features/sound/bridge/soundAttribution";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import { meanOf, measuredValues } from "../measures";
import { isNightSchoolWindowOpen } from "../switches";

const LEAST_SCORES = 3;
const RESTLESS = 12;
const MOST_MOVERS = 2;

/** Null where the scores show no direction. */
export function scoreTrendSummary(records: readonly SleepRecord[]): string | null {
  const scores = measuredValues(records, "score");
  // The zeros only fill the gaps for the type checker; with fewer than three scores the next line
  // returns before they are compared.
  const [a = 0, b = 0, c = 0] = scores.slice(-LEAST_SCORES);
  if (scores.length < LEAST_SCORES) return null;
  // Both steps must go the same way: 82, 75, 70 is a fall, while 80, 80, 75 is neither and goes on
  // to the spread.
  if (a > b && b > c) return `近 3 晚评分 ${a}→${b}→${c}，连续走低`;
  if (a < b && b < c) return `近 3 晚评分 ${a}→${b}→${c}，连续走高`;
  // The spread covers all scores, not just the last three. For 60, 90, 60 the mean is 70, the
  // squared distances 100, 400 and 100 average 200, and the root of about 14 passes the limit of
  // 12.
  const middle = Math.round(meanOf(scores) ?? 0);
  const spread = Math.sqrt(meanOf(scores.map((score) => (score - middle) ** 2)) ?? 0);
  return spread >= RESTLESS ? `近 ${scores.length} 晚评分波动较大（标准差约 ${Math.round(spread)}）` : null;
}

function timeOfDay(hour: number): string {
  if (hour >= 5 && hour < 12) return "早晨";
  if (hour >= 12 && hour < 17) return "午后";
  return hour >= 17 && hour < 22 ? "傍晚" : "深夜";
}

/**
 * Works on a copy, so the caller's nights keep their scores; 0 stands for no score.
 */
const withoutScore = (night: SleepNight): SleepNight => ({ ...night, score: 0 });

interface Known extends UserContextInput {
  recentRecords: readonly SleepRecord[];
}

/** What an AI is told before it writes tonight's lesson; in the sleep programme without any score. */
export async function buildHomeInsightFacts(known: Known, headline: string): Promise<string> {
  const { recentRecords } = known;
  // This one answer governs the nights, last night, the score row of the trends and the score
  // sentence; a new line that names a score must ask it too.
  const hidesScore = planBlocksNow("sleepScorePrimary");
  const recentNights = hidesScore ? known.recentNights.map(withoutScore) : known.recentNights;
  const lastNight = known.lastNight && hidesScore ? withoutScore(known.lastNight) : known.lastNight;
  // The adapted nights come after the spread, otherwise the originals would win.
  const input = { ...known, recentNights, lastNight };
  const { factsBlock } = await buildUserContextSnapshot({ scene: "home_daily", input }, { said: [], traces: [] });
  const { nightNoun, factsHeading } = resolveHomeNightPresentation(lastNight);
  const week = buildWeekNarrativePresentation(recentRecords);
  const chapter = week?.dataNightCount ? `第 ${week.dataNightCount} 章 / 7` : "序章，尚无归档晚";
  const { hour } = localClock();
  // With no recent nights, last night alone stands in; with neither, the list is empty.
  const nights = recentNights.length || !lastNight ? recentNights : [lastNight];
  const trends = buildReportStageTrends(nights).filter(({ key }) => key !== "score" || !hidesScore);
  // Takes the first two that move, in the order the trends come in, not the two that move most.
  const movers = trends.filter(({ direction }) => direction === "up" || direction === "down").slice(0, MOST_MOVERS);
  const scores = hidesScore ? null : scoreTrendSummary(recentRecords);
  const { reportQuote } = analyzeSoundAttribution(nights);
  // Entries that do not apply are null, false or empty and are filtered out, so blank lines have
  // to be written as line breaks inside a neighbouring entry. The dimension lines need at least
  // two records.
  return [
    buildSleepSafetyContextFromRecords(recentRecords).factsDisclosure,
    `${factsBlock}\n`,
    `【时段】${timeOfDay(hour)}（${hour}:00）`,
    `【连载进度】${chapter} · ${week?.progressHint ?? "30 秒打卡可开篇"}`,
    `【今日晨间打卡】${hasMorningCheckInToday() ? "已完成" : "未完成"}`,
    `【设备】${hasSleepDeviceLinked() ? "已连接" : "未连接"}`,
    `【Velmo夜校】${isNightSchoolWindowOpen() ? "已开门" : "未开门"} · ${headline}（首页 insight 偏预告，夜校内为深读）`,
    lastNight && watchedMinutes(lastNight) > 0 ? `【${factsHeading}】` : `\n【${factsHeading}】还没有睡眠记录`,
    scores && `【评分走势】${scores}`,
    reportQuote && `【助眠音对照】${reportQuote}`,
    ...(recentRecords.length > 1
      ? [
          movers.length > 0 &&
            `【维度异动】${movers.map((trend) => trend.label + trendDirectionLabel(trend)).join("；")}`,
          `\n${formatTrendsForAi(trends, nightNoun)}`,
        ]
      : []),
  ]
    .filter(Boolean)
    .join("\n");
}
