import { PRESENCE } from "@/features/nights/devices/radarPresence";
import type { RadarVitals } from "../types";

const IN_BED_LABELS: Readonly<Record<number, string>> = { 1: "有人", 11: "分析中", 21: "设备异常" };
export const inBedLabel = (code: number | undefined): string => IN_BED_LABELS[code ?? 0] ?? "无人";

const ALARM_LABELS: Readonly<Record<number, string>> = { 6: "驻留时间过长", 7: "体征数据异常", 14: "跌倒预警" };
/** Null when there is no alarm. */
export const alarmTypeLabel = (code: number | undefined): string | null => ALARM_LABELS[code ?? 0] ?? null;

export function dropRates(vitals: RadarVitals): RadarVitals {
  const { heartRate: _heart, breathRate: _breath, ...others } = vitals;
  return others;
}

/** Adds what was told to what is held. Whoever leaves takes his heart rate along: the radar itself says nothing of it. */
export function mergeVitals(held: RadarVitals, told: RadarVitals): RadarVitals {
  const news = Object.fromEntries(Object.entries(told).filter(([, value]) => (value ?? null) !== null)) as RadarVitals;
  const merged = { ...held, ...news };
  if (news.inBed !== undefined) merged.inBedBool = news.inBed === PRESENCE.somebody;
  else if (news.inBedBool !== undefined) merged.inBed = Number(news.inBedBool);
  return merged.inBed === undefined || merged.inBedBool ? merged : dropRates(merged);
}
