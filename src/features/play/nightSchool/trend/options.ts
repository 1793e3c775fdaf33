/*
 * Builds the answers for the three questions of a diagnosis: pattern, bottleneck and lever. The
 * card's own answer is put first and marked, with the alternatives behind it. Pattern and lever
 * options need only the label tables, while bottleneck options also need the stats, since each
 * shows its evidence.
 */
import { cutText } from "@/core/cutText";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import type {
  BottleneckOption,
  LeverOption,
  PatternOption,
  TrendDimension,
  TrendLever,
  TrendPattern,
} from "../trendTypes";
import { DIMENSION_LABELS, LEVER_LABELS, PATTERN_LABELS } from "./labels";
import { dimensionEvidence, type TrendStats } from "./stats";

const PATTERNS = Object.keys(PATTERN_LABELS) as TrendPattern[];
const OFFERED: readonly TrendDimension[] = ["latency", "deep_ratio", "duration", "awakenings"];
/**
 * A "score" bottleneck plus the four offered dimensions makes five; if all have evidence,
 * "awakenings" comes last and is cut.
 */
const MOST_DIMENSIONS = 4;
const LONGEST_VALUE = 24;

export function buildPatternOptions(pattern: TrendPattern): PatternOption[] {
  // For "steady" these are "insufficient_data" and "weekend_effect".
  const others = PATTERNS.filter((id) => id !== pattern).slice(0, 2);
  return [pattern, ...others].map((id) => ({ id, label: PATTERN_LABELS[id], correct: id === pattern }));
}

/** What nobody measured isn't offered, nor is it a fault to sleep as short as the programme wants. */
export function buildBottleneckOptions(dimension: TrendDimension, stats: TrendStats): BottleneckOption[] {
  const others = OFFERED.filter(
    (id) => id !== dimension && !(id === "duration" && planBlocksNow("durationAdviceCopy")),
  );
  return [dimension, ...others]
    .flatMap((id) => {
      const evidence = dimensionEvidence(id, stats);
      const valueText = evidence === null ? "" : cutText(evidence, LONGEST_VALUE);
      // The empty array makes flatMap drop the dimension, so it takes up none of the four places.
      return valueText ? [{ dimension: id, label: DIMENSION_LABELS[id], valueText, correct: id === dimension }] : [];
    })
    .slice(0, MOST_DIMENSIONS);
}

const ALTERNATIVES: Partial<Record<TrendDimension, TrendLever>> = {
  latency: "fixed_bedtime",
  bedtime_regularity: "fixed_bedtime",
  duration: "fixed_bedtime",
  awakenings: "wake_protocol",
  deep_ratio: "sound_masking",
};

export function buildLeverOptions(lever: TrendLever, dimension: TrendDimension): LeverOption[] {
  const isKeeping = lever === "keep_monitoring";
  // "score" has no entry in ALTERNATIVES, so it falls back to morning light. Either way the two
  // levers differ.
  const other = isKeeping ? (ALTERNATIVES[dimension] ?? "morning_light_anchor") : "keep_monitoring";
  return [
    { lever, label: LEVER_LABELS[lever], description: "Velmo推荐", recommended: true },
    {
      lever: other,
      label: LEVER_LABELS[other],
      description: isKeeping ? "备选方案" : "先记录观察",
      recommended: false,
    },
  ];
}
