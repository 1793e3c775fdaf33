import { kindOf } from "@/features/nights/devices/deviceKinds";
import { isOnlyHeard } from "@/features/nights/sleep/nightAnalysis";
import { formatNightDateLabel } from "@/features/nights/sleep/nightDate";
import type { SleepNight } from "@/features/nights/sleep/types";

export const SLEEP_BAR_ORDER = ["wake", "rem", "light", "deep"] as const;
export type SleepStageKey = (typeof SLEEP_BAR_ORDER)[number];

export const STAGE_META: Record<SleepStageKey, { label: string; color: string }> = {
  wake: { label: "清醒", color: "#F87171" },
  rem: { label: "REM", color: "#8B9DFF" },
  light: { label: "浅睡", color: "#6C7BFF" },
  deep: { label: "深睡", color: "#4ADE80" },
};

export interface SleepStageSegment {
  key: SleepStageKey;
  label: string;
  color: string;
  minutes: number;
  durationLabel: string;
  /** Share of the whole bar. */
  ratio: number;
}

/** 45分钟, 2小时, 2小时5分钟; a dash for nothing. Counted in hundredths, so that a fraction shows no binary noise. */
export function formatSleepMinutesLabel(minutes: number): string {
  const hundredths = Math.round(minutes * 100);
  if (!(hundredths > 0)) return "—";
  const [hours, rest] = [Math.floor(hundredths / 6000), (hundredths % 6000) / 100];
  return `${hours ? `${hours}小时` : ""}${rest ? `${rest}分钟` : ""}`;
}
export const formatStageMinutes = formatSleepMinutesLabel;
export const formatSleepTotalMinutes = formatSleepMinutesLabel;

/** For something that was measured, where nothing is a result too. */
export function formatMeasuredMinutes(minutes: number): string {
  if (minutes === 0) return "0 分钟";
  return minutes < 1 ? "不足 1 分钟" : formatSleepMinutesLabel(Math.round(minutes));
}

export function buildSleepStageSegments(stages: Record<SleepStageKey, number>): SleepStageSegment[] {
  const total = SLEEP_BAR_ORDER.reduce((sum, key) => sum + Math.max(0, stages[key]), 0);
  return SLEEP_BAR_ORDER.filter((key) => stages[key] > 0).map((key) => ({
    key,
    ...STAGE_META[key],
    minutes: stages[key],
    durationLabel: formatStageMinutes(stages[key]),
    ratio: stages[key] / total,
  }));
}

export function formatSleepStructureSubtitle(
  totalMinutes: number,
  window?: { start?: string; end?: string } | null,
): string {
  const duration = formatStageMinutes(totalMinutes);
  if (window?.start && window.end) return `${window.start} - ${window.end} · ${duration}`;
  return totalMinutes > 0 ? duration : "";
}

/** What the user told himself. */
export const DIARY = "睡眠日记";

const SOURCE_LABELS: Partial<Record<SleepNight["primarySource"], string>> = {
  user_self_report: DIARY,
  phone_motion: "手机监测估计",
  phone_audio: "手机监测估计",
  device_pillow_ble: "智能枕估计",
  device_radar_report: "雷达估计",
  device_radar_realtime: "雷达估计",
};

export function describeSleepSource(night: SleepNight): string {
  const { primarySource, fieldSources } = night;
  if (isOnlyHeard(night)) {
    return `${fieldSources.snore?.source === "pillow_ble" ? "智能枕" : "手机"} · 只记了鼾声`;
  }
  const kind = kindOf(fieldSources.sleepStages?.adapterId ?? "");
  return SOURCE_LABELS[primarySource] ?? `${kind?.sort === "bed" ? kind.name : "睡眠设备"}估计`;
}

/** All that is known of a night's length beside a phone that hardly moved; nothing where its length is known. */
export const tellLain = ({ lainMinutes }: Pick<SleepNight, "lainMinutes">): string | undefined =>
  lainMinutes === undefined ? undefined : `${LAIN} ${formatMeasuredMinutes(lainMinutes)}`;
export const LAIN = "手机躺了";
export const WHY_LAIN = "手机几乎没动过，只知道它躺了多久，不知道你睡得怎样";

/** What home and the report say of the night, for a page whose own measure tells another length. */
export const tellHomeNight = (night: SleepNight): string =>
  `首页和报告用的是${describeSleepSource(night)}：${tellLain(night) ?? formatMeasuredMinutes(night.durationMinutes ?? 0)}。`;

export const describeSleepNight = (night: SleepNight): string =>
  `${formatNightDateLabel(night.nightDate)}起床归属 · ${describeSleepSource(night)}`;
