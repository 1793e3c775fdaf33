/*
 * Turns a portrait into three labelled figures for display, where a sample count of zero gives a
 * dash instead of a figure averaged over no nights.
 */
import { decimalHours } from "@/features/nights/sleepWording/sleepDuration";
import type { WeeklyPortrait } from "./weeklyPortrait";

export const portraitStats = ({ narrative, avgScore, avgDurationHours, deepPct }: WeeklyPortrait) => {
  const { score, duration, deepRatio } = narrative.sampleCounts;
  return [
    { label: "均分", value: score ? String(avgScore) : "—" },
    { label: "时长", value: duration ? `${decimalHours(avgDurationHours)}h` : "—" },
    { label: "深睡", value: deepRatio ? `${deepPct}%` : "—" },
  ];
};
