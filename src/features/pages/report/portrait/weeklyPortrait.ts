/*
 * Reduces a rolling week of sleep records to a portrait with a title, rounded figures, a verse and
 * a text to share. The week is selected first, a narrative is generated from it, and the rest is
 * derived from the two. The narrative's pattern picks the label and keywords from a fixed table,
 * and its sample counts decide which figures the share text tells. Fewer than two records, or no
 * narrative, gives null.
 */
import { buildRollingWeekTimeline, selectRollingWeekRecords } from "@/features/mind/insights/rollingWeek";
import {
  generateWeeklyNarrative,
  type WeeklyNarrative,
  type WeekPattern,
} from "@/features/mind/insights/weeklyNarrative";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import type { NightDate, SleepRecord } from "@/features/nights/sleep/types";
import { decimalHours } from "@/features/nights/sleepWording/sleepDuration";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import { hasCompletedQuestionnaire } from "@/features/user/profile/personaStore";
import type { SleepPersona } from "@/features/user/profile/types";

/** A week of sleep, small enough to be shown to others. */
export interface WeeklyPortrait {
  title: string;
  patternLabel: string;
  keywords: string[];
  avgScore: number;
  avgDurationHours: number;
  deepPct: number;
  nightCount: number;
  /** The week's days, without a score for a night that has none. */
  timeline: { date: string; score?: number; hasData: boolean }[];
  verse: string;
  shareText: string;
  narrative: WeeklyNarrative;
  unlockLevel: "full" | "building";
}

/**
 * From this many nights with data the title names the pattern. With 4 it ends in "4/7 晚" instead,
 * and the unlock level is "building".
 */
const WHOLE_WEEK = 5;
const PATTERNS: Readonly<Record<WeekPattern, { label: string; keywords: string[] }>> = {
  insufficient_data: { label: "样本积累型", keywords: ["记录", "积累", "待观察"] },
  steady: { label: "时长波动较小", keywords: ["同源", "时长", "观察"] },
  rollercoaster: { label: "时长有波动", keywords: ["波动", "敏感", "调整"] },
  slipping: { label: "入睡用时增长", keywords: ["入睡用时", "变化", "观察"] },
  weekend_effect: { label: "周末时长有差异", keywords: ["周末", "时长", "比较"] },
};

/**
 * Rounds to whole minutes before splitting, so the rest can't come out as 60: 6.999 hours make 420
 * minutes and give "7h", while 0.5 gives "30分钟".
 */
function hoursText(hours: number): string {
  const minutes = Math.round(hours * 60);
  const [whole, rest] = [Math.floor(minutes / 60), minutes % 60];
  if (!whole) return `${rest}分钟`;
  return rest ? `${whole}h${rest}m` : `${whole}h`;
}

export function buildWeeklyPortrait(
  records: readonly SleepRecord[],
  persona: SleepPersona | null,
  targetNightDate: NightDate = getLastNightDate(),
): WeeklyPortrait | null {
  const week = selectRollingWeekRecords(records, targetNightDate);
  const narrative = week.length < 2 ? null : generateWeeklyNarrative(week);
  if (!narrative) return null;
  // Spreading a score of 0 or undefined adds nothing, so such a day has no score key at all.
  const timeline = buildRollingWeekTimeline(week, targetNightDate).map(({ date, score, hasData }) => ({
    date,
    hasData,
    ...(score && { score }),
  }));
  const nightCount = timeline.filter(({ hasData }) => hasData).length;
  const { label: patternLabel, keywords } = PATTERNS[narrative.pattern];
  const isWhole = nightCount >= WHOLE_WEEK;
  const title = `我的睡眠画像 · ${isWhole ? patternLabel : `${nightCount}/7 晚`}`;
  const { sampleCounts: samples } = narrative;
  const avgScore = Math.round(narrative.avgScore);
  const avgDurationHours = Number(decimalHours(narrative.avgDuration));
  // The ratio is a fraction: 0.214 gives 21.
  const deepPct = Math.round(narrative.avgDeepRatio * 100);
  const nickname = persona?.nickname;
  // The persona's line needs a completed questionnaire, otherwise the headline stands in. A
  // missing nickname is filtered out together with its separator.
  const verse =
    persona && hasCompletedQuestionnaire(persona)
      ? [nickname, persona.sleepType.replace("型", ""), patternLabel].filter(Boolean).join(" · ")
      : narrative.headline;
  // Gates the duration in the share text only; avgDurationHours is returned either way.
  const tellsDuration = samples.duration > 0 && !planBlocksNow("weeklyDurationNarrative");
  const facts = [
    `近 7 日有 ${nightCount} 晚记录`,
    samples.score > 0 && `${samples.score} 晚同源均分 ${avgScore}`,
    tellsDuration && `${samples.duration} 晚同源时长 ${hoursText(avgDurationHours)}`,
    samples.deepRatio > 0 && `${samples.deepRatio} 晚同源深睡约 ${deepPct}%`,
  ].filter(Boolean);
  const signature = nickname ? `—— ${nickname} 与Velmo` : "—— 来自Velmo睡眠报告";
  return {
    title,
    patternLabel,
    keywords,
    avgScore,
    avgDurationHours,
    deepPct,
    nightCount,
    timeline,
    verse,
    shareText: [title, verse, facts.join(" · "), narrative.keyObservation, signature].filter(Boolean).join("\n\n"),
    narrative,
    unlockLevel: isWhole ? "full" : "building",
  };
}
