/*
 * Gathers what the records say about a night into one pack: how its length differs from the user's
 * own, how regular the weeks were, which signals surround it and what the advice should leave
 * aside. buildAdviceReasoningPack runs these parts in turn, since the exclusions need the duration
 * and the context, and writes the results as lines of facts too. buildTellableReasons wraps it and
 * takes out the comparison of lengths where the plan mode blocks it. Durations are compared
 * between nights of one source and one timezone, so a change of device doesn't look like a change
 * in sleep.
 */
import { mean } from "@/core/mean";
import type { ReportInsight } from "@/features/mind/ai/reportTypes";
import {
  analysisMetricValue,
  getAnalysisSourceKey,
  isUsableAnalysisNight,
  latestNightDate,
  selectNightWindow,
} from "@/features/nights/sleep/nightAnalysis";
import type { SleepNight } from "@/features/nights/sleep/types";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import {
  hasReportedAfternoonCaffeine,
  isSelfReported,
  meanOf,
  reportedNapAverage,
  valuesOf,
  weekUntil,
} from "./figures";
import type {
  AdviceExclusion,
  AdviceReasoningEnrichment,
  AdviceReasoningPack,
  ContextSignals,
  DurationAttribution,
  RegularityAttribution,
} from "./types";

/**
 * Asked for twice: of the nights to compare with, and again of those among them that have a value
 * for latency or waking.
 */
const LEAST_PEERS = 3;
const MANY_PEERS = 5;
const NOTABLE_DELTA = 15;
const NAMED_CONTRIBUTION = 10;
/**
 * Below one half, so latency wins a tie and even a slightly smaller part.
 */
const MAIN_SHARE = 0.45;
const STRESS_WORDS = ["压力", "焦虑", "加班", "烦", "紧绷", "心事"];

function driverOf(latency: number, wake: number): DurationAttribution["primaryDriver"] {
  const sum = latency + wake;
  // Without this, two zeros would divide to NaN and be told as "wake". With latency 9 and wake 11
  // the share is 0.45, which still names latency.
  if (!sum) return "unknown";
  return latency / sum >= MAIN_SHARE ? "latency" : "wake";
}

/** Why last night was shorter than those of the week before, as far as the same device can tell. */
export function buildDurationAttribution(
  lastNight: SleepNight,
  nights: readonly SleepNight[],
): DurationAttribution | null {
  const key = getAnalysisSourceKey(lastNight);
  const duration = analysisMetricValue(lastNight, "duration");
  if (!key || duration === null) return null;
  // The window of 8 has room for the night itself, which the date check then drops so that it
  // isn't compared with itself.
  const peers = selectNightWindow(nights, lastNight.nightDate, 8).filter(
    (night) =>
      night.nightDate < lastNight.nightDate &&
      night.timezone === lastNight.timezone &&
      getAnalysisSourceKey(night) === key &&
      analysisMetricValue(night, "duration") !== null,
  );
  if (peers.length < LEAST_PEERS) return null;
  const totalDeltaMin = Math.round(duration - mean(valuesOf(peers, "duration")));
  const attribution = {
    totalDeltaMin,
    latencyContributionMin: 0,
    wakeContributionMin: 0,
    earlyWakeContributionMin: 0,
    primaryDriver: "unknown",
    confidence: peers.length >= MANY_PEERS ? "high" : "medium",
  } as const;
  // From -15 to 15 counts as close to usual, and 16 is told as more. Nothing is attributed in
  // these cases: the contributions stay 0 and the driver "unknown".
  if (totalDeltaMin >= -NOTABLE_DELTA) {
    const isMore = totalDeltaMin > NOTABLE_DELTA;
    const more = `总睡较前 7 天同源有效记录均值多 ${totalDeltaMin} 分钟`;
    return { ...attribution, summaryLine: isMore ? more : "总时长与个人近窗均值接近" };
  }

  // How many minutes above the usual this metric was. A lower value counts as 0, and so does a
  // missing one or one with fewer than three nights to compare with.
  function contributionOf(metric: "latency" | "wake"): number {
    const value = analysisMetricValue(lastNight, metric);
    const usual = valuesOf(peers, metric);
    return value === null || usual.length < LEAST_PEERS ? 0 : Math.max(0, Math.round(value - mean(usual)));
  }
  const [latency, wake] = [contributionOf("latency"), contributionOf("wake")];
  // Small contributions go unnamed but still decide the driver: 8 minutes of latency and none of
  // waking give the driver "latency" and a summary with the shortfall alone.
  const observed = [
    latency >= NAMED_CONTRIBUTION ? `入睡用时多 ${latency} 分钟` : "",
    wake >= NAMED_CONTRIBUTION ? `夜间清醒多 ${wake} 分钟` : "",
  ].filter(Boolean);
  const shortfall = `总睡较前 7 天同源有效记录均值少 ${-totalDeltaMin} 分钟`;
  // Replaces the confidence set above: for a short night, "high" also asks that both latency and
  // waking contributed.
  return {
    ...attribution,
    latencyContributionMin: latency,
    wakeContributionMin: wake,
    primaryDriver: driverOf(latency, wake),
    confidence: peers.length >= MANY_PEERS && latency > 0 && wake > 0 ? "high" : "medium",
    summaryLine: observed.length ? `${shortfall}，同时观察到${observed.join("、")}` : shortfall,
  };
}

const NO_PATTERN = { pattern: "insufficient_data", summaryLine: "工作日/周末样本不足，暂不判断补觉模式" } as const;
/**
 * Parsed and read in UTC, so the timezone of the device can't move the date to another weekday.
 */
const isWeekend = ({ nightDate }: SleepNight) => [0, 6].includes(new Date(`${nightDate}T00:00:00Z`).getUTCDay());

/** How regular the nights were. The night in `left` is left out, and doesn't count as a missing one. */
export function buildRegularityAttribution(nights: readonly SleepNight[], left?: SleepNight): RegularityAttribution {
  const measured = nights.filter((night) => analysisMetricValue(night, "duration") !== null);
  // Of two nights with the same date the earlier one in the list is kept.
  const latest = measured.reduce<SleepNight | undefined>(
    (newest, night) => (newest && newest.nightDate >= night.nightDate ? newest : night),
    undefined,
  );
  const key = latest && getAnalysisSourceKey(latest);
  // The source and the window are fixed before `left` is taken out, so leaving out the newest
  // night doesn't move them. The night is compared by identity; an equal copy would stay in.
  const alike = key
    ? selectNightWindow(measured, latest.nightDate, 14).filter(
        (night) => getAnalysisSourceKey(night) === key && night.timezone === latest.timezone && night !== left,
      )
    : [];
  const weekend = valuesOf(alike.filter(isWeekend), "duration");
  const weekday = valuesOf(
    alike.filter((night) => !isWeekend(night)),
    "duration",
  );
  const counts = { weekdayNights: weekday.length, weekendNights: weekend.length };
  const [weekdayAvgMin, weekendAvgMin] = [meanOf(weekday), meanOf(weekend)];
  const tell = (pattern: RegularityAttribution["pattern"], summaryLine: string) => ({
    weekdayAvgMin,
    weekendAvgMin,
    ...counts,
    pattern,
    summaryLine,
  });
  // One lower when a night is left out; otherwise a sample of just two weekend nights would fail
  // each time one of them is removed.
  const least = left ? 1 : 2;
  if (weekdayAvgMin === null || weekendAvgMin === null || weekday.length < least || weekend.length < least) {
    return tell(NO_PATTERN.pattern, NO_PATTERN.summaryLine);
  }
  const difference = weekendAvgMin - weekdayAvgMin;
  // Tested before the wider gaps below, so short weekdays give this pattern even with a difference
  // of 60 or more. Averages of 380 and 420 match; 400 and 440 are "stable". It takes one weekday
  // night more than the minimum.
  if (weekdayAvgMin < 390 && difference >= 30 && weekday.length > least) {
    return tell("weekday_short_weekend_catchup", `近 ${weekday.length} 个工作日平均偏短，周末记录的睡眠时长较长`);
  }
  if (difference < -30) return tell("weekend_short", "周末记录的睡眠时长较短");
  if (difference >= 60) return tell("irregular", "工作日与周末睡眠差距较大");
  return tell("stable", "工作日与周末睡眠时长较接近");
}

/** One night makes no habit: a pattern shows without any single one of them. */
function lastingRegularity(nights: readonly SleepNight[]): RegularityAttribution {
  const found = buildRegularityAttribution(nights);
  if (found.pattern === "stable" || found.pattern === NO_PATTERN.pattern) return found;
  // Three weekdays of 350 with weekend nights of 360 and 480 differ by 70 and look like catching
  // up. Without the 480 the difference is 10, which is "stable", so the pattern is dropped.
  const lasts = selectNightWindow(nights, latestNightDate(nights) ?? "", 14).every(
    (night) => buildRegularityAttribution(nights, night).pattern === found.pattern,
  );
  // The averages and counts stay; the pattern and its line are replaced.
  return lasts ? found : { ...found, ...NO_PATTERN };
}

const isStressed = ({ subjectiveMood: mood, morningTags = [] }: SleepNight) =>
  (mood !== undefined && mood <= 2) || morningTags.some((tag) => STRESS_WORDS.some((word) => tag.includes(word)));

export function buildContextSignals(
  lastNight: SleepNight,
  nights: readonly SleepNight[],
  enrichment: AdviceReasoningEnrichment = {},
): ContextSignals {
  const week = weekUntil(nights, lastNight.nightDate);
  const usable = week.filter(isUsableAnalysisNight);
  // Gives -1 when no night was calm, and the streak then covers all usable nights. With five
  // nights and the last calm one at index 1 it is 5 - 1 - 1 = 3; with no nights it is 0.
  const lastCalm = usable.findLastIndex((night) => !isStressed(night));
  const subjectiveEstimated = isSelfReported(lastNight);
  // The longer of the recorded streak and the one from the chat is taken; they aren't added, as
  // they may be about the same nights.
  return {
    stressStreakNights: Math.max(usable.length - 1 - lastCalm, enrichment.chatStressStreakNights ?? 0),
    averageNapMinutes: reportedNapAverage(week),
    reportedCaffeineAfter14: hasReportedAfternoonCaffeine(week),
    lateScreenLikely: false,
    subjectiveEstimated,
    deviceObjective: !subjectiveEstimated,
    correlationHints: enrichment.correlationHints ?? [],
    chatStressHints: enrichment.chatStressHints ?? [],
  };
}

interface ExclusionInput {
  focusKey: ReportInsight["focusKey"];
  duration: DurationAttribution | null;
  context: ContextSignals;
}

export function buildExclusions({ focusKey, duration, context }: ExclusionInput): AdviceExclusion[] {
  const isShort = focusKey === "duration" && duration !== null && duration.totalDeltaMin <= -NOTABLE_DELTA;
  const nap = context.averageNapMinutes;
  // An unknown nap length is no proof of a short nap, so it excludes nothing.
  const isNapFine = nap !== null && nap <= 25 && duration?.primaryDriver !== "latency";
  // Listed by falling priority. The order matters, because the pack puts just the first exclusion
  // that holds into its facts.
  const exclusions: [boolean, AdviceExclusion][] = [
    [
      isShort,
      {
        id: "EXCL_DURATION_OVER_STAGE",
        priority: 90,
        text: "这晚先关注总睡眠时长，阶段占比需要结合测量覆盖观察。",
      },
    ],
    [
      context.subjectiveEstimated,
      { id: "EXCL_SUBJECTIVE", priority: 80, text: "个人睡眠记录来自自报，设备分期不参与本次建议。" },
    ],
    [isNapFine, { id: "EXCL_NAP_NOT_ISSUE", priority: 40, text: "现有记录中的午睡时长较短，可先观察其他行为。" }],
  ];
  return exclusions.flatMap(([holds, exclusion]) => (holds ? [exclusion] : []));
}

interface PackInput {
  lastNight: SleepNight;
  nights: readonly SleepNight[];
  insight: Pick<ReportInsight, "focusKey">;
  enrichment?: AdviceReasoningEnrichment;
}

export function buildAdviceReasoningPack({ lastNight, nights, insight, enrichment }: PackInput): AdviceReasoningPack {
  const { nightDate } = lastNight;
  const { focusKey } = insight;
  const duration = buildDurationAttribution(lastNight, nights);
  const regularity = lastingRegularity(nights);
  const context = buildContextSignals(lastNight, nights, enrichment);
  const exclusions = buildExclusions({ focusKey, duration, context });
  // The duration lines are left out when there was nothing to compare with, while an unknown nap
  // is written as "unknown" and so can't be read as 0.
  const facts: [string, unknown][] = [
    ["nightDate", nightDate],
    ["focusKey", focusKey],
    ...(duration
      ? ([
          ["durationDelta", `${duration.totalDeltaMin}min`],
          ["durationDriver", duration.primaryDriver],
          ["durationSummary", duration.summaryLine],
        ] as [string, unknown][])
      : []),
    ["regularity", regularity.pattern],
    ["regularitySummary", regularity.summaryLine],
    ["stressStreak", context.stressStreakNights],
    ["napAvg", context.averageNapMinutes ?? "unknown"],
    ["caffeineAfter14", context.reportedCaffeineAfter14],
    ["lateScreenLikely", context.lateScreenLikely],
    ...exclusions.slice(0, 1).map(({ text }): [string, unknown] => ["exclusion", text]),
  ];
  return {
    nightDate,
    focusKey,
    duration,
    regularity,
    context,
    exclusions,
    factsBlock: facts.map(([name, value]) => `${name}: ${value}`).join("\n"),
    generatedAt: new Date().toISOString(),
  };
}

/**
 * The reasons as the user may read them: in the sleep programme the lengths of nights are not compared, and only what they
 * were due to is named.
 */
export function buildTellableReasons(input: PackInput): AdviceReasoningPack {
  const pack = buildAdviceReasoningPack(input);
  if (!planBlocksNow("durationAdviceCopy")) return pack;
  // The driver and the contributions stay, so rules that read them still match; the copy leaves
  // the pack built above unchanged.
  return {
    ...pack,
    duration: pack.duration && { ...pack.duration, summaryLine: "" },
    exclusions: pack.exclusions.filter(({ id }) => id !== "EXCL_DURATION_OVER_STAGE"),
  };
}
