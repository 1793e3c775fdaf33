/*
 * Reduces stored sleep records to the seven nights ending at a given date and builds what a weekly
 * story shows: narrative, day slots, wording and display flags. Selection comes first and rewrites
 * `nightDate` to the full date; the timeline looks records up by that date, and gaps are counted
 * on the timeline. Night count and gaps together choose the mode, and the mode chooses the
 * wording. With no nights at all, a separate builder returns the same shape, filled from the
 * persona instead of from records. The end date is settled once per call and handed down, so one
 * presentation cannot straddle two weeks.
 */
import { rollCivilDays } from "@/core/time";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import type { SleepRecord } from "@/features/nights/sleep/types";
import { hasCompletedQuestionnaire } from "@/features/user/profile/personaStore";
import type { SleepPersona } from "@/features/user/profile/types";
import { generateWeeklyNarrative, type WeeklyNarrative } from "./weeklyNarrative";

export interface WeekSlot {
  /** MM-DD */
  date: string;
  /**
   * One Chinese character, from 日 for Sunday to 六 for Saturday.
   */
  weekday: string;
  /**
   * True when a record exists for the night, even if neither score nor duration was available.
   */
  hasData: boolean;
  /**
   * Left out, not zero, when the record's `metricAvailability` does not vouch for it; the same
   * goes for `durationHours`.
   */
  score?: number;
  durationHours?: number;
}

export interface WeekNarrativePresentation {
  /**
   * At most one night is "seed"; from two nights on, a blank between nights gives "gapped";
   * without one, five or more are "full" and two to four "building".
   */
  mode: "seed" | "building" | "gapped" | "full";
  narrative: WeeklyNarrative;
  timeline: WeekSlot[];
  dataNightCount: number;
  /**
   * Blank nights between the first and last night with data; blanks at either end of the week do
   * not count.
   */
  internalGapCount: number;
  progressLabel: string;
  progressHint: string;
  sectionSubtitle: string;
  showBestWorst: boolean;
  showFullStats: boolean;
  useAiEnhancement: boolean;
}

const WEEK = 7;
const WEEKDAYS = "日一二三四五六";

/**
 * Oldest first: offsets run from -6 to 0, so an end of 2026-06-08 starts the week at 2026-06-02.
 */
const weekDates = (endDate: string) =>
  Array.from({ length: WEEK }, (_, index) => rollCivilDays(endDate, index - WEEK + 1));

/** The seven nights that end with the last one. */
export function selectRollingWeekRecords(records: readonly SleepRecord[], endDate = getLastNightDate()): SleepRecord[] {
  // An empty `nightDate` falls back to `date`. When two records share a key, the later one in the
  // input wins.
  const byDate = new Map(records.map((record) => [record.nightDate || record.date, record]));
  return weekDates(endDate).flatMap((nightDate) => {
    // Keys may be full dates or bare MM-DD, so "2026-06-08" is tried first and then "06-08".
    const record = byDate.get(nightDate) ?? byDate.get(nightDate.slice(5));
    // The copy carries the full date whatever form the key had, which the timeline's lookup relies
    // on; the caller's record stays untouched. Nights without a record are dropped, so the result
    // may be shorter than seven.
    return record ? [{ ...record, nightDate }] : [];
  });
}

export function buildRollingWeekTimeline(records: readonly SleepRecord[], endDate = getLastNightDate()): WeekSlot[] {
  const byDate = new Map(selectRollingWeekRecords(records, endDate).map((record) => [record.nightDate, record]));
  // Walks the dates, not the records, so there are seven slots even for empty input. The weekday
  // is parsed and read in UTC, so the device's zone cannot shift it: 2026-06-08 gives 1, which is
  // 一.
  return weekDates(endDate).map((nightDate) => {
    const record = byDate.get(nightDate);
    const has = record?.metricAvailability;
    return {
      date: nightDate.slice(5),
      weekday: WEEKDAYS[new Date(`${nightDate}T00:00:00Z`).getUTCDay()] ?? "",
      hasData: record !== undefined,
      ...(has?.score && { score: record?.score }),
      ...(has?.duration && { durationHours: record?.duration }),
    };
  });
}

export function countInternalGaps(timeline: readonly WeekSlot[]): number {
  const first = timeline.findIndex(({ hasData }) => hasData);
  const last = timeline.findLastIndex(({ hasData }) => hasData);
  // With data in slots 1, 2 and 5 the slice covers 1 to 4, and slots 3 and 4 make two gaps. With
  // no data both indexes are -1, the slice is empty and the result is 0.
  return timeline.slice(first, last).filter(({ hasData }) => !hasData).length;
}

type Progress = Pick<WeekNarrativePresentation, "progressLabel" | "progressHint" | "sectionSubtitle" | "showFullStats">;

function progressOf(mode: WeekNarrativePresentation["mode"], nights: number, gaps: number): Progress {
  const texts = (progressLabel: string, progressHint: string, sectionSubtitle: string): Progress => ({
    progressLabel,
    progressHint,
    sectionSubtitle,
    showFullStats: mode !== "seed",
  });
  switch (mode) {
    case "seed":
      return texts(`已归档 ${nights}/7 晚`, "明天同步第二晚，继续积累对照", "首晚记录 · 故事刚开始");
    case "gapped":
      return texts(`${nights} 晚有效 · ${gaps} 处空白`, "补同步缺失的晚上，把故事连起来", "有断档 · 补全后叙事更可信");
    case "full":
      return texts(`近 7 日 ${nights} 晚`, "保持同步，下周会有新的章节", "完整周叙事 · 模式已识别");
    default:
      // Only "building" gets here, with two to four nights: three nights read as 再 2 晚.
      return texts(
        `已归档 ${nights}/7 晚`,
        `再 ${Math.max(0, 5 - nights)} 晚解锁完整周叙事`,
        "节律初现 · 继续记录会更准",
      );
  }
}

export function buildWeekNarrativePresentation(
  records: readonly SleepRecord[],
  endDate = getLastNightDate(),
): WeekNarrativePresentation | null {
  const week = selectRollingWeekRecords(records, endDate);
  const narrative = generateWeeklyNarrative(week);
  if (!narrative) return null;
  const timeline = buildRollingWeekTimeline(records, endDate);
  const internalGapCount = countInternalGaps(timeline);
  const nights = week.length;
  // The order matters: six nights around one blank are "gapped" although they pass five, while six
  // nights with the blank at an end of the week are "full".
  const mode = nights <= 1 ? "seed" : internalGapCount > 0 ? "gapped" : nights >= 5 ? "full" : "building";
  // A week of moods is whole, and shows no pattern of hours.
  const isUnmeasured = mode === "full" && !narrative.sampleCounts.duration;
  // The subtitle override has to follow the spread of `progressOf`, or the mode's own subtitle
  // would win. Best and worst need two measured durations, since one night cannot be compared with
  // itself.
  return {
    mode,
    narrative,
    timeline,
    dataNightCount: nights,
    internalGapCount,
    ...progressOf(mode, nights, internalGapCount),
    ...(isUnmeasured && { sectionSubtitle: "完整周叙事" }),
    showBestWorst: mode !== "seed" && narrative.sampleCounts.duration >= 2,
    useAiEnhancement: false,
  };
}

/**
 * A concern that is unset or not listed here is worded as 睡眠困扰.
 */
const CONCERNS: Record<string, string> = {
  racing_mind: "脑子停不下来",
  onset: "躺下后要很久才睡着",
  maintenance: "睡不深、容易醒",
  early_wake: "醒得太早",
  irregular: "作息不太规律",
};
/**
 * A mood that is unset or not listed here has no substitute; its whole clause is left out of the
 * body.
 */
const MOODS: Record<string, string> = {
  anxious: "睡前有点焦虑",
  empty_tired: "累但空空的",
  revenge_bedtime: "报复性熬夜",
  calm: "还算平静",
};

function zeroNarrative(
  persona: SleepPersona | null,
): Pick<WeeklyNarrative, "headline" | "body" | "keyObservation" | "bestNight" | "worstNight"> {
  // The best and worst places hold prompts here instead of nights, hence the dash for a day.
  const highlight = (metric: string, value: string) => ({ day: "—", metric, value });
  if (!persona || !hasCompletedQuestionnaire(persona)) {
    return {
      headline: "睡眠故事 · 序章",
      body: "这里会连载你的睡眠日记——不必先有戒指，30 秒告诉Velmo昨晚睡得怎样，第一格就会亮起来。连续 7 晚，我会为你写出一本周肖像。",
      keyObservation: "🌱 完成睡眠小问卷，或先打第一格卡，故事就从今晚开始。",
      bestNight: highlight("待点亮", "30 秒打卡"),
      worstNight: highlight("第 7 章", "完整周肖像"),
    };
  }
  const { nickname, sleepType, mainConcern, bedtimeMood } = persona;
  const concern = CONCERNS[mainConcern ?? ""] ?? "睡眠困扰";
  // The sentence says already that this is before sleep.
  const mood = MOODS[bedtimeMood ?? ""]?.replace(/^睡前/, "");
  return {
    headline: `睡眠故事 · ${nickname} 的序章`,
    body: `${nickname}，你是「${sleepType}」。Velmo记得你最在意的是${concern}${mood ? `，睡前常常是${mood}` : ""}。支持分期的设备会提供深睡和 REM 的估计值。你的感受也值得被写进日记。30 秒完成昨夜打卡，第一章就会出现在时间轴上。`,
    keyObservation: "📖 再记 7 晚，我会为你生成可分享的周肖像。",
    bestNight: highlight("你的类型", sleepType),
    worstNight: highlight("下一步", "30 秒打卡"),
  };
}

/** The story before its first night. */
export function buildZeroDataNarrativePresentation(
  persona: SleepPersona | null,
  endDate = getLastNightDate(),
): WeekNarrativePresentation {
  // The null test also lets the subtitle below read `persona.nickname`.
  const isKnown = persona !== null && hasCompletedQuestionnaire(persona);
  return {
    mode: "seed",
    narrative: {
      pattern: "steady",
      ...zeroNarrative(persona),
      avgDuration: 0,
      avgScore: 0,
      avgDeepRatio: 0,
      sampleCounts: { duration: 0, score: 0, deepRatio: 0 },
      streak: { type: "none", count: 0 },
    },
    timeline: buildRollingWeekTimeline([], endDate),
    dataNightCount: 0,
    internalGapCount: 0,
    progressLabel: "已归档 0/7 晚",
    progressHint: "30 秒完成昨夜打卡，点亮第一格",
    sectionSubtitle: isKnown ? `${persona.nickname} · 故事待开篇` : "序章 · 故事待开篇",
    showBestWorst: false,
    showFullStats: false,
    useAiEnhancement: false,
  };
}
