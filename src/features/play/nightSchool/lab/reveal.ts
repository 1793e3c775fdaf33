import { createSerialQueue } from "@/core/async";
import { rollCivilDays } from "@/core/time";
import { getLastNightDate, getTonightDate } from "@/features/nights/sleep/lastNight";
import { getNightDateFromDate } from "@/features/nights/sleep/nightDate";
import type { SleepRecord } from "@/features/nights/sleep/types";
import type { ExperimentResult, LabMetric, NightLabExperiment, ResultBucket, SleepDiary } from "../labTypes";
import { postNightLabReveal } from "./client";
import { LAB_METRIC_LABELS, labMetricText, labMetricValue, median } from "./metrics";
import { loadNightLabState, revealExperiment } from "./store";

const WINDOW = 7;

/** The date that the night after the experiment bears: the next one, or after midnight that day's own. */
export const nightOfExperiment = ({ nightDate, committedAt }: NightLabExperiment): string =>
  committedAt ? getTonightDate(Date.parse(committedAt)) : rollCivilDays(nightDate, 1);

/** From which change on something was hit, and from which on in part. */
const GOALS: Partial<Record<LabMetric, readonly [hit: number, partial: number]>> = {
  latency: [-8, -3],
  awakenings: [-1, 0],
  deep_ratio: [0.04, 0.01],
  duration: [0.5, 0.15],
  score: [5, 1],
};

function bucketOf(metric: LabMetric, before: number, after: number): ResultBucket {
  const [hit, partial] = GOALS[metric] ?? [Infinity, Infinity];
  // Without the noise of binary fractions, which would miss 0.04 by a hair.
  const change = Math.round((after - before) * 1e6) / 1e6;
  const reaches = (goal: number) => (goal > 0 ? change >= goal : change <= goal);
  return reaches(hit) ? "hit" : reaches(partial) ? "partial" : "miss";
}

const metricOf = ({ verificationMetric, anomalyDimension }: NightLabExperiment): LabMetric =>
  verificationMetric || anomalyDimension || "score";

type Verdict = Omit<ExperimentResult, "revealedAt">;

/** The night after the experiment beside the nights before it. */
function deviceVerdict(experiment: NightLabExperiment, records: readonly SleepRecord[]): Verdict {
  const metric = metricOf(experiment);
  const metricLabel = LAB_METRIC_LABELS[metric] ?? "目标指标";
  const unknown = (evidence: string): Verdict => ({ bucket: "insufficient_data", metricLabel, evidence });
  const night = nightOfExperiment(experiment);
  const place = records.findLastIndex(({ nightDate }) => !nightDate || nightDate === night);
  const record = records[place];
  if (!record) return unknown("没有读取到昨晚的设备数据。");
  const earlier = records.slice(Math.max(0, place + 1 - WINDOW), place);
  const before = median(earlier.map((other) => labMetricValue(other, metric)));
  const after = labMetricValue(record, metric);
  if (before === null || after === undefined) return unknown(`缺少${metricLabel}的对照数据。`);
  const [beforeText, afterText] = [labMetricText(metric, before), labMetricText(metric, after)];
  const evidence = `${metricLabel}：基线 ${beforeText} → 昨晚 ${afterText}`;
  return { bucket: bucketOf(metric, before, after), metricLabel, beforeText, afterText, evidence };
}

function diaryVerdict(experiment: NightLabExperiment, diaries: readonly SleepDiary[]): Verdict {
  const unknown = (evidence: string): Verdict => ({
    bucket: "insufficient_data",
    metricLabel: LAB_METRIC_LABELS[metricOf(experiment)] ?? "目标指标",
    evidence,
  });
  const diary = diaries.find(({ nightDate }) => nightDate === nightOfExperiment(experiment));
  if (!diary) return unknown("还没有填写晨间睡眠日记。");
  const { morningEnergy, estimatedLatencyMin } = diary;
  if (morningEnergy === undefined && estimatedLatencyMin === undefined) {
    return unknown("睡眠日记里还没有可验证的精神或入睡记录。");
  }
  const good = [(morningEnergy ?? 0) >= 4, (estimatedLatencyMin ?? 0) <= 25].filter(Boolean).length;
  const slept = estimatedLatencyMin === undefined ? "" : `入睡约 ${estimatedLatencyMin} 分钟`;
  const energy = `醒来精神 ${morningEnergy}/5`;
  return {
    bucket: (["miss", "partial", "hit"] as const)[good] ?? "miss",
    metricLabel: LAB_METRIC_LABELS.subjective_energy,
    ...(morningEnergy !== undefined && { afterText: `${morningEnergy}/5` }),
    evidence: `你记录${morningEnergy === undefined ? slept : [energy, slept].filter(Boolean).join("，")}`,
  };
}

/** A night may still be slept, and its ring come by at noon: only when the day is over does a missing figure count. */
function isDecided(experiment: NightLabExperiment, { bucket }: Verdict): boolean {
  const night = nightOfExperiment(experiment);
  return bucket === "insufficient_data" ? night < getNightDateFromDate() : night <= getLastNightDate();
}

async function revealDue(records: readonly SleepRecord[]): Promise<NightLabExperiment[]> {
  const { experiments, diaries } = await loadNightLabState();
  const revealed: NightLabExperiment[] = [];
  for (const experiment of experiments.filter(({ status }) => status === "committed")) {
    const { id, dataSource } = experiment;
    const verdict = dataSource === "device" ? deviceVerdict(experiment, records) : diaryVerdict(experiment, diaries);
    if (!isDecided(experiment, verdict)) continue;
    const result = await revealExperiment(id, { ...verdict, revealedAt: new Date().toISOString() });
    if (!result) continue;
    void postNightLabReveal({ experimentId: id, resultBucket: verdict.bucket });
    revealed.push(result);
  }
  return revealed;
}

/** One after another, so that each experiment is revealed once. */
const runs = createSerialQueue();

/** `records` are all that are known, the oldest first: what isn't among them counts as not measured. */
export const revealDueNightLabExperiments = (records: readonly SleepRecord[]): Promise<NightLabExperiment[]> =>
  runs.run(() => revealDue(records));

const RESULTS: Readonly<Record<ResultBucket, string>> = {
  hit: "实验命中",
  partial: "实验部分命中",
  miss: "实验未命中",
  insufficient_data: "数据不足",
};

/** The evidence was written for the morning after; later that night is no longer the last one. */
export function formatExperimentResultLine(experiment: NightLabExperiment, lastNight = getLastNightDate()): string {
  const { result } = experiment;
  if (!result) return "实验待开奖。";
  const evidence =
    nightOfExperiment(experiment) === lastNight ? result.evidence : result.evidence.replace("昨晚", "当晚");
  return `${RESULTS[result.bucket] ?? RESULTS.insufficient_data}：${evidence}`;
}
