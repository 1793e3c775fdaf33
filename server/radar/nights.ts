/*
 * Builds a radar's sleep reports from the night data of `../iot/night` and stores nothing.
 * `reportOf` makes one finished night, and `reportsUntil` walks back from a date through it,
 * leaving out nights that have no report.
 */
import { MINUTE_MS, rollCivilDays, shanghaiClock, twoDigits } from "@/core/time";
import type { RadarReport } from "@/features/nights/radar/types";
import { bodyAt, epochsOf, summaryOf } from "../iot/night";

const SAMPLE_MS = 10 * MINUTE_MS;
/**
 * Caps `count`, whatever number of days a caller asks for.
 */
const MOST_NIGHTS = 30;

/** "2026-06-08 06:52:00", as the radar's maker writes it. */
export function timeText(at: number): string {
  const { date, hour, minute } = shanghaiClock(at);
  return `${date} ${twoDigits(hour)}:${twoDigits(minute)}:00`;
}

/** No two nights are alike, and each stays as it is. */
const mood = (nightDate: string) => [...nightDate].reduce((sum, digit) => (sum * 7 + digit.charCodeAt(0)) % 41, 0) - 20;

/** The night that ended on this date; null while it goes on. */
export function reportOf(nightDate: string, now: number): RadarReport | null {
  const summary = summaryOf(nightDate, now);
  const epochs = epochsOf(nightDate, now);
  // With an endless `now` the night has all its epochs; fewer than that until the real `now` means
  // it is still going on.
  const isOver = epochs.length === epochsOf(nightDate, Number.POSITIVE_INFINITY).length;
  if (!summary || !isOver) return null;
  const start = Date.parse(epochs[0]?.epochStart ?? "");
  // An epoch lasts half a minute: 960 of them make 480 minutes in bed and 48 samples.
  const end = start + epochs.length * (MINUTE_MS / 2);
  const samples = Array.from(
    { length: Math.floor((end - start) / SAMPLE_MS) },
    (_, place) => start + place * SAMPLE_MS,
  );
  // From -20 to 20. It shifts minutes between deep and light sleep, so their sum stays, and moves
  // the score between 72 and 92.
  const change = mood(nightDate);
  return {
    sleep_id: nightDate.replaceAll("-", ""),
    sleep_score: 82 + Math.round(change / 2),
    sdate: timeText(start),
    edate: timeText(end),
    inbed_time: epochs.length / 2,
    deep_sleeptime: summary.deepMinutes + change,
    light_sleeptime: summary.lightMinutes - change,
    rem_time: summary.remMinutes,
    wake_time: summary.awakeMinutes,
    heartlist: samples.map((at) => bodyAt(at).heart),
    resplist: samples.map((at) => bodyAt(at).breath),
    datelist: samples.map(timeText),
    assess_result: {
      types: [{ type_name: change < 0 ? "深睡不足" : "睡眠良好" }],
      reason: change < 0 ? [{ reason_name: "夜间体动偏多" }] : [],
      program: [{ program_name: "保持固定的起床时间" }],
    },
  };
}

/** The last nights until this date, the newest first. */
export function reportsUntil(lastNight: string, count: number, now: number): RadarReport[] {
  const dates = Array.from({ length: Math.min(count, MOST_NIGHTS) }, (_, ago) => rollCivilDays(lastNight, -ago));
  return dates.flatMap((date) => reportOf(date, now) ?? []);
}
