/*
 * Picks the one thing to tell of a night by fixed rules and writes it out as a report insight.
 * First the facts are gathered: usable nights of the week before, trends, drift of bedtime and
 * vitals. Then the first rule that fits sets the focus, and only if none does is the largest
 * change looked for. The writing step takes its texts from those facts, so title, comparison and
 * evidence speak of the same focus. The plan mode is read from outside the arguments, so the same
 * nights can give another result when it changes.
 */
import type { ReportInsight } from "@/features/mind/ai/reportTypes";
import { formatMoodLabel } from "@/features/nights/sleep/checkInOptions";
import { resolveHomeNightPresentation } from "@/features/nights/sleep/homeNight";
import {
  addCivilDays,
  analysisMetricValue,
  getAnalysisSourceKey,
  isUsableAnalysisNight,
  median,
  minuteOfDayInZone,
  selectNightWindow,
  sleepClockDifference,
} from "@/features/nights/sleep/nightAnalysis";
import { formatNightDateLabel } from "@/features/nights/sleep/nightDate";
import { sleepNightToRecord } from "@/features/nights/sleep/sleepRecords";
import type { SleepNight } from "@/features/nights/sleep/types";
import { buildReportStageTrends, type ReportStageTrend } from "@/features/nights/sleepCharts/stageTrends";
import { ENOUGH_MINUTES } from "@/features/nights/sleepSafety/sleepSafety";
import { tellBreathSignal } from "@/features/nights/sleepWording/breathSignal";
import { describeSleepNight, formatStageMinutes, tellLain, WHY_LAIN } from "@/features/nights/sleepWording/format";
import { getOneLiner } from "@/features/nights/sleepWording/sleepWeather";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import { isSelfReported } from "../advice/figures";
import { askToExplain } from "../askedByPages";

type FocusKey = ReportInsight["focusKey"];

interface Focus {
  key: FocusKey;
  title: string;
  detail: string;
  trend?: ReportStageTrend;
}

interface Vitals {
  status: "ok" | "insufficient" | "missing";
  line: string;
}

export interface ReportInsightFactsPack {
  focus: Focus;
  heading: string;
  nightNoun: string;
  trends: ReportStageTrend[];
  vitals: Vitals;
  populationCompare: ReportInsight["populationCompare"];
  evidenceIds: string[];
  observation: string;
}

/**
 * Bedtime and vitals need this many nights of the same source; with fewer, no difference is
 * stated.
 */
const LEAST_PEERS = 3;
/**
 * In minutes. Bedtimes spread over more than six hours have no middle worth calling usual.
 */
const WIDEST_BEDTIMES = 360;
/**
 * In minutes, early or late: from here on bedtime takes the focus ahead of changes in the
 * measures.
 */
const NOTABLE_DRIFT = 60;
/**
 * In minutes. A night shorter than three hours is told as such, before bedtime or changes are
 * considered.
 */
const VERY_SHORT = 180;
/** The change of a measure that counts as one unit of severity. */
const THRESHOLDS = { duration: 20, wake: 15, deep: 20, light: 30, rem: 18, score: 8 } as const;
/**
 * Where one of these is the focus and the night isn't a self-report, the note below is added to
 * the observation.
 */
const DEVICE_MEASURES: readonly FocusKey[] = ["deep", "light", "rem", "wake", "score"];
const DEVICE_NOTE = "这项数值来自设备估计，适合和同一来源的记录比较。";

const FOCUS_LABELS: Readonly<Record<FocusKey, string>> = {
  duration: "总时长",
  deep: "深睡",
  light: "浅睡",
  rem: "REM",
  wake: "夜间清醒",
  score: "睡眠评分",
  regularity: "入睡时刻",
  latency: "入睡用时",
};

/**
 * Only a positive number needs its sign added; a negative one brings its own and 0 has none.
 */
const signed = (value: number) => `${value > 0 ? "+" : ""}${value}`;

/**
 * 65 minutes become hours and minutes, while 0 keeps the plain form with its unit.
 */
const displayValue = (value: number, unit: string) =>
  unit === "分钟" && value > 0 ? formatStageMinutes(Math.round(value)) : `${Math.round(value)} ${unit}`;

/**
 * Without a baseline the trend's own label says why or what there is instead of a median.
 */
function basisText({ baselineValue, baselineNights, baselineDates, unit, deltaLabel }: ReportStageTrend): string {
  if (baselineValue === null) return deltaLabel;
  const dates = baselineDates.map(formatNightDateLabel).join("、");
  return `对照 ${baselineNights} 晚同源记录的中位数 ${displayValue(baselineValue, unit)}（${dates}）`;
}

/**
 * A trend may end on an earlier night. Without this check its latest value would be told as
 * tonight's.
 */
const isMeasuredIn = ({ nightDate }: SleepNight, { points }: ReportStageTrend) =>
  points.at(-1)?.nightDate === nightDate;

/** How much later than usual the night began, on the same device; null where there is no usual time. */
export function bedtimeDriftMinutes(night: SleepNight, nights: readonly SleepNight[]): number | null {
  const key = getAnalysisSourceKey(night);
  const minuteOf = ({ sleepStartTimeMs: at, timezone }: SleepNight) =>
    at === undefined ? null : minuteOfDayInZone(at, timezone);
  const bedtime = minuteOf(night);
  if (!key || bedtime === null) return null;
  // Only earlier nights in the same time zone qualify, since clock times are compared. The strict
  // date check also keeps the night itself out.
  const usual = nights
    .filter(
      (other) =>
        other.nightDate < night.nightDate &&
        other.timezone === night.timezone &&
        isUsableAnalysisNight(other) &&
        getAnalysisSourceKey(other) === key,
    )
    .map(minuteOf)
    .filter((minute) => minute !== null);
  const [first] = usual;
  if (first === undefined || usual.length < LEAST_PEERS) return null;
  // Lays the clock times on one line around the first, so midnight doesn't tear them apart. 23:40,
  // 00:20 and 23:50 are 1420, 20 and 1430; they become 1420, 1460 and 1430, a spread of 40 where
  // the raw minutes would show 1410 and be rejected.
  const unwrapped = usual.map((minute) => first + sleepClockDifference(minute, first));
  if (Math.max(...unwrapped) - Math.min(...unwrapped) > WIDEST_BEDTIMES) return null;
  const middle = median(unwrapped);
  // The middle can lie outside one day, so the difference is brought into 0 to 1439 first, and
  // then read as the shorter way round. 00:50 against 23:40 is 50 - 1420 = -1370, which becomes 70
  // minutes late; 22:40 gives -60, then 1380, then 60 minutes early.
  return Math.round(sleepClockDifference((((bedtime - middle) % 1440) + 1440) % 1440, 0));
}

/**
 * Heart and breath are judged apart, each against nights whose source for that same metric
 * matches. The week must not contain the night itself, which would pull the median towards its own
 * value.
 */
function readVitals(night: SleepNight, week: readonly SleepNight[]): Vitals {
  let isCompared = false;
  const lines = (["heart", "breath"] as const).flatMap((metric) => {
    const value = analysisMetricValue(night, metric);
    if (value === null) return [];
    const key = getAnalysisSourceKey(night, metric);
    // A night without a source key has no peers, so its value is told with the remark that
    // comparison is lacking.
    const peers = key ? week.filter((other) => getAnalysisSourceKey(other, metric) === key) : [];
    const values = peers.map((other) => analysisMetricValue(other, metric)).filter((rate) => rate !== null);
    const isEnough = values.length >= LEAST_PEERS;
    // One metric with enough peers makes the whole status ok; the other's line still says that it
    // has too few.
    isCompared ||= isEnough;
    const [label, unit] = metric === "heart" ? ["夜间均心率", "bpm"] : ["夜间呼吸率", "次/分"];
    const comparison = isEnough
      ? `较 ${values.length} 晚同源中位数 ${signed(Math.round(value - median(values)))}`
      : "同源对照不足";
    return [`${label} ${Math.round(value)} ${unit}（${comparison}）`];
  });
  if (!lines.length) return { status: "missing", line: "无可用夜间体征" };
  return { status: isCompared ? "ok" : "insufficient", line: lines.join("。") };
}

/**
 * Null leaves this part out of the detail, where the parts are filtered before they are joined.
 */
function previousComparisonText({ comparisonNightDate: date, previousValue, unit }: ReportStageTrend): string | null {
  if (date === null || previousValue === null) return null;
  return `${formatNightDateLabel(date)}同源记录是 ${displayValue(previousValue, unit)}`;
}

/** The change that is largest against its own threshold; of equal ones the earlier measure. */
function strongestChange(night: SleepNight, trends: readonly ReportStageTrend[]): Focus | null {
  let strongest: { severity: number; trend: ReportStageTrend; isToPrevious: boolean; difference: number } | null = null;
  for (const trend of trends) {
    if (!isMeasuredIn(night, trend)) continue;
    // The previous night is the reference only when the trend has a clear direction; otherwise the
    // median is, and a trend with neither is passed over.
    const isToPrevious = trend.previousValue !== null && ["up", "down"].includes(trend.direction);
    const reference = isToPrevious ? trend.previousValue : trend.baselineValue;
    if (reference === null) continue;
    const difference = trend.latestValue - reference;
    // Dividing by the threshold makes unlike measures comparable: 25 minutes less deep sleep is 25
    // / 20 = 1.25, but 30 minutes less in all is 30 / 20 = 1.5 and wins. Below 1 a change isn't
    // told.
    const severity = Math.abs(difference) / THRESHOLDS[trend.key];
    if (severity >= 1 && severity > (strongest?.severity ?? 0))
      strongest = { severity, trend, isToPrevious, difference };
  }
  if (!strongest) return null;
  const { trend, isToPrevious, difference } = strongest;
  // A score is higher or lower, minutes are more or fewer.
  const [more, less] = trend.key === "score" ? ["高", "低"] : ["多", "少"];
  const reference = isToPrevious ? trend.comparisonLabel : "同源中位数";
  const change = `${difference > 0 ? more : less} ${Math.round(Math.abs(difference))} ${trend.unit}`;
  // Both comparisons can appear here, even where the title uses only one of them.
  const detail = [
    `本晚 ${displayValue(trend.latestValue, trend.unit)}`,
    isToPrevious ? previousComparisonText(trend) : null,
    trend.baselineValue === null ? null : basisText(trend),
  ].filter(Boolean);
  return {
    key: trend.key,
    title: `${FOCUS_LABELS[trend.key]}比${reference}${change}`,
    detail: detail.join(" · "),
    trend,
  };
}

/** In the programme the diary counts: what a device measured is told, and compared with nothing. */
const plannedFocus = (night: SleepNight, title: string, trend: ReportStageTrend | undefined): Focus => ({
  key: "duration",
  title:
    isSelfReported(night) || (night.durationMinutes ?? 0) >= ENOUGH_MINUTES
      ? title
      : getOneLiner(sleepNightToRecord(night)),
  detail: "计划进展以入睡用时和执行情况为主",
  ...(trend && { trend: { ...trend, baselineValue: null } }),
});

/**
 * The order is the priority: breath signal, lying awake, no known duration, plan mode, a very
 * short night, bedtime, then the largest change. A new rule belongs where nothing below it would
 * need to be told first.
 */
function selectFocus(night: SleepNight, trends: readonly ReportStageTrend[], drift: number | null): Focus {
  const trend = trends.find(({ key }) => key === "duration");
  const duration = analysisMetricValue(night, "duration");
  // The text before the first comma becomes the title and the part after it the detail. An empty
  // signal splits into one empty string, which lets the next rule have its turn.
  const [signal, advice = ""] = tellBreathSignal(sleepNightToRecord(night)).split("，");
  if (signal) return { key: "duration", title: signal, detail: advice, trend };
  const lain = tellLain(night);
  if (lain) return { key: "duration", title: lain, detail: WHY_LAIN, trend };
  // Everything below works with a number, so a diary without a length must leave here.
  if (duration === null) {
    const mood = night.subjectiveMood ? `晨起感受${formatMoodLabel(night.subjectiveMood)}（自报），` : "";
    return { key: "duration", title: "这一晚有睡眠日记", detail: `${mood}暂无可用的睡眠时长`, trend };
  }
  const total = formatStageMinutes(duration);
  // Stands before the rules on short nights, bedtime and changes, so that in this mode none of
  // them can take the focus.
  if (planBlocksNow("durationAdviceCopy")) return plannedFocus(night, `总睡 ${total}`, trend);
  // The plain total, used as it is when nothing stands out and with another title when the night
  // is very short.
  const base = { key: "duration", title: `总睡 ${total}`, detail: trend ? basisText(trend) : "", trend } as const;
  // A duration of 0 isn't called short and goes on to the rules below.
  if (duration > 0 && duration < VERY_SHORT) return { ...base, title: `总睡仅 ${total}` };
  if (drift !== null && Math.abs(drift) >= NOTABLE_DRIFT) {
    const title = `入睡比近窗同源中位时刻${drift > 0 ? "晚了" : "早了"} ${Math.abs(drift)} 分钟`;
    // No trend goes with this focus, so the comparison takes its figure from the drift instead.
    return { key: "regularity", title, detail: "采用记录时区的钟点比较" };
  }
  return strongestChange(night, trends) ?? base;
}

/**
 * Bedtime has no trend, so its own figure is the signed drift, such as +70, beside the texts for a
 * lacking sample. A baseline of 0 is a real one; only null counts as none.
 */
function compare(night: SleepNight, { key, trend }: Focus, drift: number | null): ReportInsight["populationCompare"] {
  const latest = trend && isMeasuredIn(night, trend) ? displayValue(trend.latestValue, trend.unit) : "未测得";
  const baseline = trend?.baselineValue ?? null;
  return {
    youLabel: key === "regularity" ? `${signed(drift ?? 0)} 分钟` : latest,
    normLabel: trend && baseline !== null ? `${trend.baselineNights} 晚同源中位数` : "个人基线",
    normRange: trend && baseline !== null ? displayValue(baseline, trend.unit) : "样本不足",
    caption: trend && baseline !== null ? basisText(trend) : "来自已有记录的观察",
    fillPct: 0,
  };
}

/**
 * The duration focus also carries nights of lying awake or without a length, so its source is
 * cited only when a duration is known. Focuses on other measures cite nothing.
 */
function evidenceFor({ key }: Focus, night: SleepNight): string[] {
  if (key === "regularity") return ["sleep-regularity-observational-2017"];
  const isMeasured = key === "duration" && analysisMetricValue(night, "duration") !== null;
  return isMeasured ? ["aasm-duration-consensus-2015"] : [];
}

/** Everything that the insight is written from. A night is only compared with others of the same device. */
export function buildReportInsightFactsPack(night: SleepNight, nights: readonly SleepNight[]): ReportInsightFactsPack {
  // The window ends the day before, so the night can't be its own peer in the drift or the vitals.
  // The trends need it as their last point and get it added.
  const week = selectNightWindow(nights, addCivilDays(night.nightDate, -1), 7).filter(isUsableAnalysisNight);
  const trends = buildReportStageTrends([...week, night], 7, night.nightDate);
  const drift = bedtimeDriftMinutes(night, week);
  const focus = selectFocus(night, trends, drift);
  // The duration trend is dropped only after the focus was chosen, since the planned focus still
  // shows its value. Glances and assessments then pass it over.
  const isPlanned = planBlocksNow("durationAdviceCopy");
  const heading = describeSleepNight(night);
  // Says whether the note on device values belongs in the observation; focuses on duration or
  // bedtime go without it.
  const isEstimate = night.primarySource !== "user_self_report" && DEVICE_MEASURES.includes(focus.key);
  return {
    focus,
    heading,
    nightNoun: resolveHomeNightPresentation(night).nightNoun,
    trends: isPlanned ? trends.filter(({ key }) => key !== "duration") : trends,
    vitals: readVitals(night, week),
    populationCompare: compare(night, focus, drift),
    evidenceIds: evidenceFor(focus, night),
    observation: `${heading}。 ${focus.detail}。${isEstimate ? DEVICE_NOTE : ""}`,
  };
}

const ARROWS = { up: "↑", down: "↓", stable: "→", insufficient: "—" } as const;

/**
 * Words the facts without judging them again. Synthesis, summary and focus text are the same
 * observation, so a change to it shows in all three.
 */
export function buildReportInsightFallback(night: SleepNight, pack: ReportInsightFactsPack): ReportInsight {
  const { focus, heading, observation, vitals, trends, nightNoun } = pack;
  // Both lists below are built from tonight's measures alone. The glances leave out the focus,
  // while the assessments keep it.
  const measured = trends.filter((trend) => isMeasuredIn(night, trend));
  return {
    summaryLabel: night.primarySource === "user_self_report" ? "用户记录" : "睡眠观察",
    deltaTitle: focus.title,
    deltaSub: `${heading} · ${focus.detail}`,
    focusKey: focus.key,
    focusLabel: FOCUS_LABELS[focus.key],
    focusInsight: observation,
    populationCompare: pack.populationCompare,
    evidenceIds: pack.evidenceIds,
    stageGlances: measured
      .filter(({ key }) => key !== focus.key)
      .map((trend) => ({
        key: trend.key,
        label: trend.label,
        value: displayValue(trend.latestValue, trend.unit),
        trend: ARROWS[trend.direction],
        note: basisText(trend),
      })),
    ...(vitals.status !== "missing" && { vitalsGlance: vitals.line }),
    overallSynthesis: observation,
    companionPrompt: askToExplain(nightNoun, focus.title),
    stageAssessments: measured.map((trend) => ({
      key: trend.key,
      label: trend.label,
      assessment: `本晚 ${displayValue(trend.latestValue, trend.unit)}。 ${basisText(trend)}。`,
    })),
    overallSummary: observation,
    suggestions: [],
  };
}

/** The one observation of a night that is worth telling. */
export const buildRuleReportInsight = (night: SleepNight, nights: readonly SleepNight[]) => ({
  analysis: buildReportInsightFallback(night, buildReportInsightFactsPack(night, nights)),
});
