/*
 * Turns the summary of a night into labelled, coloured minutes for a bar and its legend. Both take
 * their parts from one builder, which falls back to a single sleep part beside the waking one when
 * neither deep nor REM sleep is above 0. The bar drops empty parts, while the legend keeps them
 * and writes each duration into its label.
 */
import { Colors } from "@/ui/theme";
import type { IotSleepSummary } from "../qel/iotApi";

export const STAGE_COLORS = {
  off: Colors.bg.card3,
  wake: Colors.semantic.warning,
  light: Colors.brand.primaryLight,
  deep: Colors.semantic.success,
  rem: Colors.brand.primary,
} as const;

/** A bed without stages gives them as 0. */
export const hasStages = ({ deepMinutes, remMinutes }: IotSleepSummary): boolean =>
  (deepMinutes ?? 0) > 0 || (remMinutes ?? 0) > 0;

export function nightDuration(minutes: number | undefined): string {
  // Rounding comes before the split into hours, so 59.6 becomes 60 and reads 1小时, not 60分. A
  // missing or negative count reads 0分.
  const whole = Math.max(0, Math.round(minutes ?? 0));
  const [hours, rest] = [Math.floor(whole / 60), whole % 60];
  return hours ? `${hours}小时${rest ? `${rest}分` : ""}` : `${rest}分`;
}

interface Share {
  key: string;
  label: string;
  minutes: number;
  color: string;
}

function partsOf(summary: IotSleepSummary): Share[] {
  const { durationMinutes, deepMinutes, lightMinutes, remMinutes, awakeMinutes } = summary;
  const wake = { key: "wake", label: "清醒", minutes: awakeMinutes ?? 0, color: STAGE_COLORS.wake };
  if (!hasStages(summary)) {
    return [{ key: "sleep", label: "睡眠中", minutes: durationMinutes ?? 0, color: STAGE_COLORS.light }, wake];
  }
  return [
    { key: "deep", label: "深睡", minutes: deepMinutes ?? 0, color: STAGE_COLORS.deep },
    { key: "light", label: "浅睡", minutes: lightMinutes ?? 0, color: STAGE_COLORS.light },
    { key: "rem", label: "REM", minutes: remMinutes ?? 0, color: STAGE_COLORS.rem },
    wake,
  ];
}

/** The parts of the bar; none unless all four stages are told. */
export function nightShares(summary: IotSleepSummary): Share[] {
  const { deepMinutes, lightMinutes, remMinutes, awakeMinutes } = summary;
  const stages = [deepMinutes, lightMinutes, remMinutes, awakeMinutes];
  // One missing stage turns the whole sum into NaN, and NaN > 0 is false, so the bar stays empty.
  // A stage given as 0 still counts as told.
  const total = stages.reduce<number>((sum, minutes) => sum + (minutes ?? Number.NaN), 0);
  return total > 0 ? partsOf(summary).filter(({ minutes }) => minutes > 0) : [];
}

export const nightLegend = (summary: IotSleepSummary): Share[] =>
  partsOf(summary).map((part) => ({ ...part, label: `${part.label} ${nightDuration(part.minutes)}` }));
