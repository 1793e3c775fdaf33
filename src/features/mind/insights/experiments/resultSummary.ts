/*
 * Words the outcome of one advice trial: how often the action was done, then whether the metric
 * moved. A trial of data_completeness leaves early with a plain count of nights. The others must
 * pass a gate on baseline, done nights and samples; those that fail it keep their counts but get
 * no verdict. Past the gate, the verdict rests on rounded figures, so it can't contradict the
 * numbers in the sentence.
 */
import type { SleepNight } from "@/features/nights/sleep/types";
import {
  aggregate,
  formatMetric,
  isLowerBetter,
  levelToKeep,
  METRIC_UNITS,
  resultSamples,
  roundMetric,
} from "./measure";
import type { AdviceExperiment } from "./types";

const LEAST_SAMPLES = 3;

/** What came of a trial, in sentences that claim no more than the nights show. */
export function buildExperimentResultSummary(experiment: AdviceExperiment, nights: readonly SleepNight[] = []): string {
  const { opportunities, targetDays, verificationMetric: metric, targetChange = 0 } = experiment;
  // An empty opportunities list plans 0 nights; targetDays steps in only where the list is absent.
  const planned = opportunities?.length ?? targetDays;
  const samples = resultSamples(experiment, nights);
  if (metric === "data_completeness") {
    const isReached = samples.length >= planned;
    const end = isReached ? "已达到本轮记录目标。" : "可继续记录更多睡眠。";
    return `本轮新增 ${samples.length}/${planned} 晚有效记录。${end}`;
  }
  const notApplicable = opportunities?.filter(({ response }) => response === "not_applicable").length ?? 0;
  const eligible = planned - notApplicable;
  // A night listed twice counts once.
  const done = new Set(experiment.completedNights).size;
  const missed = new Set(experiment.skippedNights).size;
  // Answers can outnumber the eligible days, so the rest is held at 0.
  const open = Math.max(0, eligible - done - missed);
  const { baselineMetricValue: before, baselineMetricSampleSize: baselineSize = 0 } = experiment;
  const label = experiment.verificationMetricLabel ?? "主要指标";
  const told = [
    `执行 ${done}/${eligible} 次，未执行 ${missed} 次，未记录 ${open} 次，不适用 ${notApplicable} 次。`,
    `开始前有 ${baselineSize} 晚，已执行后有 ${samples.length} 晚同源有效记录。`,
  ].join("");

  // The largest bar wins. With 14 planned and 4 not applicable: 3, half of 14 = 7, and 40 / 7
  // rounded up = 6, so 7 nights must be done.
  const enoughDone = Math.max(LEAST_SAMPLES, Math.ceil(planned * 0.5), Math.ceil((eligible * 4) / 7));
  const after = metric ? aggregate(samples, metric) : null;
  const isComparable =
    before !== undefined && baselineSize >= LEAST_SAMPLES && done >= enoughDone && samples.length >= LEAST_SAMPLES;
  if (!isComparable || !metric || after === null) {
    return `${told}可比较数据或执行次数不足，暂时无法判断「${label}」的变化。`;
  }
  const unit = experiment.baselineMetricUnit ?? METRIC_UNITS[metric];
  // The difference between the two figures that stand beside it.
  const shown = roundMetric(roundMetric(after) - roundMetric(before));
  const sign = isLowerBetter(metric) ? -1 : 1;
  const level = levelToKeep(metric, before, targetChange);
  // Without a level the change itself must reach the target: where lower is better, a change of
  // -12 counts as 12 and meets a target of 10. With a level, the later figure must lie on it or on
  // its better side.
  const isReached = level === null ? sign * shown >= targetChange : sign * (roundMetric(after) - level) >= 0;
  const change = shown ? `${shown > 0 ? "多" : "少"} ${formatMetric(Math.abs(shown), unit)}` : "相同";
  const verdict = isReached ? "本轮观测达到预设目标。" : "本轮观测尚未达到预设目标。";
  const values = `${formatMetric(before, unit)} 到 ${formatMetric(after, unit)}`;
  return `${told}「${label}」由 ${values}，${change}。${verdict}单轮记录用于继续观察。`;
}
