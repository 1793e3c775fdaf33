import { mean } from "@/core/mean";
import { analysisMetricValue } from "@/features/nights/sleep/nightAnalysis";
import type { SleepNight, SleepRecord } from "@/features/nights/sleep/types";

/** The axes of the sleep radar, clockwise from the top. */
export const SLEEP_RADAR_LABELS = ["规律性", "深睡质量", "入睡效率", "心率", "呼吸", "REM"] as const;

const clamp = (value: number, least: number, most = 1) => Math.max(least, Math.min(most, value));

function spreadOf(values: readonly number[]): number {
  const middle = mean(values);
  return Math.sqrt(mean(values.map((value) => (value - middle) ** 2)));
}

/** Six values from 0 to 1; none where no device measured the night's stages. */
export function buildSleepRadarValues(night: SleepNight | null, records: readonly SleepRecord[]): number[] {
  if (!night || analysisMetricValue(night, "deep") === null) return [];
  const { durationMinutes = 0, deepMinutes = 0, remMinutes = 0, latencyMinutes, score = 0 } = night;
  const { avgHeartRate = 62, avgBreathRate } = night;
  const scores = records.map((record) => record.score).filter((value) => value > 0);
  // One score has no spread, so 10 is used, which gives 1 - 10 / 25 = 0.6 on the first axis.
  const spread = scores.length > 1 ? spreadOf(scores) : 10;
  return [
    clamp(1 - spread / 25, 0.3),
    Math.min(1, deepMinutes / durationMinutes / 0.3),
    latencyMinutes === undefined ? clamp(score / 100, 0.3) : clamp(1 - latencyMinutes / 90, 0.2),
    clamp(1 - Math.abs(avgHeartRate - 58) / 40, 0.3),
    avgBreathRate === undefined ? 0.65 : clamp(1 - Math.abs(avgBreathRate - 14) / 10, 0.4),
    Math.min(1, remMinutes / durationMinutes / 0.25),
  ];
}

/** The six values for a drawing: null where nobody measured the heart or the breath. */
export function sleepRadarPoints(night: SleepNight | null, records: readonly SleepRecord[]): (number | null)[] {
  const isMeasured = (metric: "heart" | "breath") => night !== null && analysisMetricValue(night, metric) !== null;
  // A measured metric leaves false here, which matches no label, so its axis keeps its value.
  const hidden = [!isMeasured("heart") && "心率", !isMeasured("breath") && "呼吸"];
  return buildSleepRadarValues(night, records).map((value, axis) =>
    hidden.includes(SLEEP_RADAR_LABELS[axis] ?? "") ? null : value,
  );
}
