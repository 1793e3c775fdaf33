/*
 * Looks for gaps between nights on which something was done and nights on which it was not, and
 * words them as observations. Traces are first laid to nights by time; each rule then splits the
 * usable nights of one month in two and compares the medians of its metric. Devices are not mixed
 * for measured values, since their figures may not be comparable. A gap below the rule's
 * threshold, or too few nights on either side, gives nothing.
 */
import {
  activityWindowForAnalysisNight,
  analysisMetricValue,
  getAnalysisSourceKey,
  isUsableAnalysisNight,
  latestNightDate,
  median,
  selectNightWindow,
} from "@/features/nights/sleep/nightAnalysis";
import type { NightDate, SleepNight } from "@/features/nights/sleep/types";
import type { CorrelationInsight } from "./advice/types";

/** What was done with Velmo at some moment. */
export interface CompanionTrace {
  at: number;
  kind: "dream" | "story" | "tool" | "sound";
  /** The tool's id. */
  text: string;
}

type Metric = "score" | "deepRatio" | "mood";

/**
 * The threshold is in the unit of the metric: points for the score, steps for the mood, and a
 * share of one for deep sleep, where 0.04 means 4 percentage points.
 */
interface Rule {
  id: string;
  label: string;
  matches(trace: CompanionTrace): boolean;
  metric: Metric;
  threshold: number;
}

/**
 * Fewer nights than this can't fill both sides, as 6 is twice the 3 that each side needs.
 */
const LEAST_NIGHTS = 6;
const LEAST_EACH = 3;
/** 0.24 − 0.2 is a little less than 0.04. */
const ROUNDING = 1e-9;
const isTool = ({ kind, text }: CompanionTrace, ...names: string[]) =>
  kind === "tool" && names.some((name) => text.includes(name));

const RULES: readonly Rule[] = [
  { id: "story", label: "睡前故事", matches: ({ kind }) => kind === "story", metric: "score", threshold: 8 },
  { id: "dream", label: "记梦", matches: ({ kind }) => kind === "dream", metric: "mood", threshold: 0.4 },
  {
    id: "meditation",
    label: "冥想/放松",
    matches: (trace) => isTool(trace, "meditation", "breathing", "bedtime_ritual"),
    metric: "deepRatio",
    threshold: 0.04,
  },
  {
    id: "sound",
    label: "助眠音律",
    matches: (trace) => trace.kind === "sound" || isTool(trace, "sound"),
    metric: "score",
    threshold: 6,
  },
];

const METRIC_NAMES: Record<Metric, string> = { score: "睡眠得分", deepRatio: "深睡比例", mood: "晨起感受" };

/**
 * Null leaves the night out of the comparison. A duration of null or 0 gives null too, which
 * avoids dividing by zero.
 */
function measureOf(night: SleepNight, metric: Metric): number | null {
  if (metric === "mood") return night.subjectiveMood ?? null;
  if (metric === "score") return analysisMetricValue(night, "score");
  const [deep, duration] = [analysisMetricValue(night, "deep"), analysisMetricValue(night, "duration")];
  return deep !== null && duration ? deep / duration : null;
}

/**
 * A share of 0.04 reads as 4 percentage points; mood keeps one decimal, because its threshold of
 * 0.4 would round to 0.
 */
function sizeText(size: number, metric: Metric): string {
  if (metric === "deepRatio") return `${Math.round(size * 100)} 个百分点`;
  return metric === "mood" ? `${size.toFixed(1)} 档` : `${Math.round(size)} 分`;
}

/**
 * Sorts the values into one group for each source, each with two sides, and gives back the largest
 * group whose sides are both long enough, or undefined.
 */
function compareBy(rule: Rule, nights: readonly SleepNight[], traces: ReadonlyMap<NightDate, CompanionTrace[]>) {
  const groups = new Map<string, { with: number[]; without: number[] }>();
  for (const night of nights) {
    const value = measureOf(night, rule.metric);
    // Mood is told by the person and not measured by a device, so nights of all sources share one
    // group.
    const key = rule.metric === "mood" ? "morning-check-in" : getAnalysisSourceKey(night);
    const done = traces.get(night.nightDate);
    // A night without an entry in the map is unknown and is skipped. An empty list is an entry,
    // and counts as a night on which nothing was done.
    if (value === null || !key || !done) continue;
    const group = groups.get(key) ?? { with: [], without: [] };
    groups.set(key, group);
    (done.some(rule.matches) ? group.with : group.without).push(value);
  }
  const size = (group: { with: number[]; without: number[] }) => group.with.length + group.without.length;
  const whole = [...groups.values()].filter((g) => g.with.length >= LEAST_EACH && g.without.length >= LEAST_EACH);
  // On a tie the earlier group stays: of sizes 8, 10 and 10 the second is taken.
  return whole.reduce<(typeof whole)[number] | undefined>(
    (largest, group) => (largest && size(largest) >= size(group) ? largest : group),
    undefined,
  );
}

/** How nights after something done with Velmo differ from others of the same device: two observations at most. */
export function buildSleepCompanionCorrelations(
  nights: readonly SleepNight[],
  traces: ReadonlyMap<NightDate, CompanionTrace[]>,
): CorrelationInsight[] {
  const latest = latestNightDate(nights);
  // The 30 days count back from the latest night there is, not from today.
  const month = latest ? selectNightWindow(nights, latest, 30).filter(isUsableAnalysisNight) : [];
  if (month.length < LEAST_NIGHTS) return [];
  // Observations come in the order of RULES and the first two are kept, so that order decides, not
  // the size of the gap. Median scores of 82 and 75 differ by 7, which is enough for sound (6) but
  // not for a story (8).
  return RULES.flatMap((rule): CorrelationInsight[] => {
    const group = compareBy(rule, month, traces);
    const difference = group ? median(group.with) - median(group.without) : 0;
    if (!group || Math.abs(difference) < rule.threshold - ROUNDING) return [];
    const direction = difference > 0 ? "较高" : "较低";
    return [
      {
        id: rule.id,
        headline: `记录「${rule.label}」的样本中，${METRIC_NAMES[rule.metric]}中位数${direction}`,
        detail: `近 30 天内，有记录 ${group.with.length} 晚、未记录 ${group.without.length} 晚，差 ${sizeText(Math.abs(difference), rule.metric)}。仅用于观察。`,
        confidence: "hint",
      },
    ];
  }).slice(0, 2);
}

/** A night tells by itself of the sound that was played. */
const soundOf = ({ soundSummary }: SleepNight, at: number): CompanionTrace[] =>
  soundSummary?.usedSound === true ? [{ at, kind: "sound", text: "助眠声音" }] : [];

/** How nights with a trace differ from others, with each trace laid to the night around which it was left. */
export function correlateWithNights(
  nights: readonly SleepNight[],
  traces: readonly CompanionTrace[],
): CorrelationInsight[] {
  // Both ends of a night's window count. Every night gets an entry, even an empty one, so here a
  // night without traces stands on the "without" side.
  const byNight = new Map(
    nights.map((night) => {
      const { startMs, endMs } = activityWindowForAnalysisNight(night);
      const around = traces.filter(({ at }) => at >= startMs && at <= endMs);
      return [night.nightDate, [...around, ...soundOf(night, startMs)]];
    }),
  );
  return buildSleepCompanionCorrelations(nights, byNight);
}
