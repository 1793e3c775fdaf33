/*
 * Explains in text which nights a settlement used, from the snapshot stored with it. Each night's
 * exclusion becomes a label, and these labels feed both the counts in the summary and the line of
 * the night itself.
 */
import { NIGHT_EXCLUSION_LABELS, nightFactSourceLabel } from "@/features/mind/cbti/store/nightFacts";
import type { CbtiSettlement } from "@/features/mind/cbti/types";
import { formatNightDateLabel } from "@/features/nights/sleep/nightDate";

/**
 * Null stays null and means the night was included. An unknown code still gets a general label, so
 * it is counted as excluded.
 */
const exclusionLabel = (exclusion: string | null) =>
  exclusion === null ? null : (NIGHT_EXCLUSION_LABELS[exclusion] ?? "未纳入");

/** From which nights a settlement was made: all together, and each. */
export function settlementSources({ inputSnapshot }: CbtiSettlement): { summary: string[]; nights: string[] } {
  if (!inputSnapshot) return { summary: ["历史结算 · 日记来源明细不可用"], nights: [] };
  const { windowStart, windowEnd, source, nights, wakeAnchor, nextWakeAnchor, calendarSource } = inputSnapshot;
  // Included nights yield an empty array, which `flatMap` drops; what remains has one label for
  // each excluded night.
  const excluded = nights.flatMap(({ exclusion }) => exclusionLabel(exclusion) ?? []);
  // Counted by label, not by code: codes that share a label, such as two unknown ones, are added
  // together.
  const counts = [...new Set(excluded)].map(
    (label) => `${label} ${excluded.filter((other) => other === label).length} 晚`,
  );
  const span = `${formatNightDateLabel(windowStart)} – ${formatNightDateLabel(windowEnd)}`;
  // With seven nights and two excluded the first line ends in 5/7. The other lines appear only
  // where they have something to tell.
  const summary = [
    `${span} · ${source === "diary" ? "日记" : "记录"} ${nights.length - excluded.length}/${nights.length} 晚纳入`,
    ...(counts.length ? [counts.join(" · ")] : []),
    ...(nextWakeAnchor && nextWakeAnchor !== wakeAnchor ? [`起床时间 ${wakeAnchor} → ${nextWakeAnchor}`] : []),
    ...(calendarSource === "legacy_pause_offset" ? ["历史暂停按累计天数计入"] : []),
  ];
  const tellNight = ({ nightDate, mode, source: device = null, exclusion }: (typeof nights)[number]) => {
    const from = nightFactSourceLabel({ mode: mode === "device" ? "device" : "diary", source: device });
    return `${formatNightDateLabel(nightDate)} · ${from} · ${exclusionLabel(exclusion) ?? "已纳入"}`;
  };
  return { summary, nights: nights.map(tellNight) };
}
