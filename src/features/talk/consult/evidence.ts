/*
 * Turns stored nights into a few averaged sleep metrics with a note, for the consultation's prompt
 * and its cards. Nights are loaded first, then cut to a window, and each metric is averaged over
 * nights that share the source of its latest one. The result is either written out as text for a
 * prompt or attached to a reply, where it replaces whatever evidence the reply carried.
 */
import { mean } from "@/core/mean";
import { buildConsumptionSleepState } from "@/features/nights/sleep/consumptionState";
import {
  type AnalysisMetric,
  addCivilDays,
  analysisMetricValue,
  getAnalysisSourceKey,
  isUsableAnalysisNight,
  selectNightWindow,
} from "@/features/nights/sleep/nightAnalysis";
import { loadSleepNights } from "@/features/nights/sleep/nightStore";
import type { NightDate, SleepNight } from "@/features/nights/sleep/types";
import { describeSleepSource, formatMeasuredMinutes } from "@/features/nights/sleepWording/format";
import type { ConsultEvidenceMetric, ConsultHealthEvidence, ConsultTurnPayload } from "./payload/payloadTypes";

const WINDOW = 7;
/**
 * A difference of exactly this many minutes still counts as flat.
 */
const TREND_MINUTES = 15;

interface MetricRule {
  metric: AnalysisMetric;
  label: string;
  /**
   * With fewer comparable nights than this, the metric is left out altogether.
   */
  leastNights: number;
  format: (mean: number) => string;
}

const RULES: MetricRule[] = [
  { metric: "duration", label: "平均睡眠时长", leastNights: 1, format: formatMeasuredMinutes },
  { metric: "deep", label: "平均深睡估计", leastNights: 2, format: formatMeasuredMinutes },
  { metric: "score", label: "平均睡眠评分", leastNights: 2, format: (mean) => String(Math.round(mean)) },
];

/** The last three nights against the three before them. */
function trendOf(values: readonly number[]): ConsultEvidenceMetric["trend"] {
  // Six comparable values are needed for two groups of three. They are counted in nights, not
  // calendar days, so missing nights may lie between them.
  if (values.length < 6) return undefined;
  const difference = mean(values.slice(-3)) - mean(values.slice(-6, -3));
  if (Math.abs(difference) <= TREND_MINUTES) return "flat";
  return difference > 0 ? "up" : "down";
}

/** A night whose source is unknown compares only with itself. */
const sourceOf = (night: SleepNight) => getAnalysisSourceKey(night) ?? night.nightDate;

/** The means of the last nights, each over nights that one source measured. */
export function summarizeConsultHealthWindow(
  nights: readonly SleepNight[],
  endDate: NightDate,
  length = WINDOW,
): ConsultHealthEvidence {
  // Both ends belong to the window: seven days ending on 8 May start on 2 May, hence 1 - length.
  const startDate = addCivilDays(endDate, 1 - length);
  const window = selectNightWindow(nights.filter(isUsableAnalysisNight), endDate, length);
  const metrics = RULES.flatMap(({ metric, label, leastNights, format }): ConsultEvidenceMetric[] => {
    // Nights without a value are dropped for each metric separately, so duration and deep sleep
    // may end on different nights and rest on different sources.
    const measured = window.flatMap((night) => {
      const value = analysisMetricValue(night, metric);
      return value === null ? [] : { night, value };
    });
    // Taking the last entry as the latest relies on the window running from oldest to newest, as
    // `trendOf` does too.
    const latest = measured.at(-1)?.night;
    if (!latest) return [];
    const values = measured.flatMap(({ night, value }) => (sourceOf(night) === sourceOf(latest) ? value : []));
    if (values.length < leastNights) return [];
    // A single value can get this far only for duration, the one rule content with one night, so
    // the label for one night can speak of duration.
    return [
      {
        label: values.length === 1 ? "单晚睡眠时长" : label,
        value: format(mean(values)),
        trend: metric === "duration" ? trendOf(values) : undefined,
        source: describeSleepSource(latest),
        startDate,
        endDate,
        validNights: values.length,
        latestDate: latest.nightDate,
      },
    ];
  });
  const note = metrics.length
    ? "窗口内仅汇总可比来源。设备估计和睡眠日记作为观察参考。"
    : `${startDate} 至 ${endDate} 暂无可用睡眠指标，以下参考你的描述。`;
  return { metrics, note };
}

export async function buildConsultHealthEvidence(): Promise<ConsultHealthEvidence> {
  // The nights must be loaded before the state below is built from them.
  await loadSleepNights();
  const { recentNights, targetNightDate } = buildConsumptionSleepState(undefined, true);
  return summarizeConsultHealthWindow(recentNights, targetNightDate);
}

export function formatConsultEvidenceForPrompt(evidence: ConsultHealthEvidence | undefined): string {
  if (!evidence) return "";
  // Without metrics only the note remains, and it names the empty window itself.
  const lines = evidence.metrics.map(
    ({ startDate, endDate, source, validNights, latestDate, label, value }) =>
      `${startDate} 至 ${endDate} · ${source} · ${validNights} 晚 · 最近记录 ${latestDate} · ${label} ${value}`,
  );
  return [...lines, evidence.note].join("\n");
}

/** The phone's own evidence or none: numbers that a model wrote are never shown. A further question needs none either. */
export function withEvidence(
  reply: ConsultTurnPayload,
  evidence: ConsultHealthEvidence | undefined,
  userTurns: number,
): ConsultTurnPayload {
  // From the second user turn on, a reply that asks something loses its evidence; a first turn or
  // a reply without a question keeps it.
  const isRepeated = userTurns > 1 && reply.question !== undefined;
  return { ...reply, dataEvidence: isRepeated ? undefined : evidence };
}
