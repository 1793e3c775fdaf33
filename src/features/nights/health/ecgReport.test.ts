/*
 * Pins the Chinese wording and figures that are derived from an ECG summary. The first table hands
 * summaries straight to the conclusion, analysis and list name, while the second builds a report
 * first, so that sample count and band status can add a warning. A report marked insufficient gets
 * no conclusion, and the tests of warnings and of emergency advice both lean on that.
 */
import { expect, it } from "vitest";
import {
  buildEcgReportView,
  ecgAnalysis,
  ecgCare,
  ecgConclusion,
  ecgMetrics,
  ecgSessionTitle,
  hasReportMetrics,
  reportOfSession,
} from "./ecgReport";
import type { EcgAiSummary, EcgSession } from "./types";

/**
 * A positive count makes the analysis open with a phrase ending in 采样点; expected texts that start
 * there prove that no word on rhythm slipped in between.
 */
const RUN = { sampleCount: 3600, measuredAt: 0 };
const session = (ai: EcgAiSummary): EcgSession => ({
  ...{ id: "1", adapterId: "healthwear-band", deviceId: "", startedAt: 0, endedAt: 60_000, updatedAt: 0 },
  ...{ sampleCount: 3600, handSide: 0, status: "summary_only", hasWaveform: false, ai },
});

// Both limits are inclusive: 50 is slow and 120 fast, 51 and 119 neither. Order matters too: code
// 5 at 130 bpm stays 室性早搏, and fibrillation outranks the unreadable code 14.
it.each<[EcgAiSummary, string, string, string]>([
  [{ qrstype: 1, heartRate: 64, hrv: 46 }, "正常心电图 未见明显异常节律", "心率约 64 bpm，HRV 为 46 ms", "正常心电图"],
  [{ qrstype: 1, heartRate: 50 }, "窦性心动过缓 心率 50 bpm", "节律形态可参考，但心率处在偏低区间", "心率 50 bpm"],
  [{ qrstype: 1, heart: 120 }, "窦性心动过速 心率 120 bpm", "节律形态可参考，但心率处在偏高区间", "心率 120 bpm"],
  [{ heartRate: 150 }, "心动过速 心率 150 bpm", "采样点，心率处在偏高区间。本次未获得稳定 HRV。", "心率 150 bpm"],
  [{ qrstype: 2, heartRate: 51 }, "测量完成 心率 51 bpm", "采样点。心率约 51 bpm。", "心率 51 bpm"],
  [{ heartRate: 119, hrv: 30 }, "测量完成 心率 119 bpm", "采样点。心率约 119 bpm。HRV 为 30 ms", "心率 119 bpm"],
  [{ respiratoryRate: 15 }, "测量完成 可查看", "本次未获得稳定 HRV。 呼吸率约 15 次/分。", "ECG 记录"],
  [{ qrstype: 5, heartRate: 130 }, "室性早搏", "可能的早搏相关特征", "心率 130 bpm"],
  [{ qrstype: 9 }, "房性早搏", "可优先参考节律结论", "ECG 记录"],
  [{ qrstype: 14, heartRate: 130 }, "信号噪声偏多", "测量期间心率约 130 bpm，可作为参考。建议保持", "心率 130 bpm"],
  [{ qrstype: 14 }, "无法判定", "佩戴过松。建议保持", "ECG 记录"],
  [{ atrialFibrillation: true, qrstype: 14, heartRate: 88 }, "疑似房颤", "发现疑似房颤特征", "疑似房颤"],
])("concludes from %j: %s", (ai, conclusion, analysis, name) => {
  const { title = "", detail = "" } = ecgConclusion(ai) ?? {};
  expect(`${title} ${detail}`).toContain(conclusion);
  expect(ecgAnalysis({ ...ai, ...RUN })).toContain(analysis);
  expect(ecgSessionTitle(session(ai))).toBe(name);
});

// With 5000 samples the band's own "insufficient" still wins. A lone `heart` of 70 counts as part
// of the rhythm, since building the report copies it to `heartRate` before the warning is chosen.
it.each([
  ["a second too short", 2799, { aiStatus: "complete", qrstype: 1 }, "测量时间过短", null],
  ["whole", 2800, { aiStatus: "complete", qrstype: 1 }, undefined, "正常心电图"],
  ["too little for the band", 5000, { aiStatus: "insufficient", heartRate: 70 }, "测量时间过短", null],
  ["without its rhythm", 2800, { aiStatus: "partial", respiratoryRate: 14 }, "波形已保存", "测量完成"],
  ["without all of its rhythm", 2800, { aiStatus: "partial", heart: 70 }, "节律 AI 不完整", "测量完成"],
])("warns of a run that is %s", (_name, sampleCount, told, warning, conclusion) => {
  const report = buildEcgReportView(told, sampleCount);
  // Passes for any message when no warning is expected; the next check catches an unwanted one.
  expect(report.errorMessage ?? "").toContain(warning ?? "");
  expect([Boolean(report.errorMessage), ecgConclusion(report)?.title ?? null]).toEqual([Boolean(warning), conclusion]);
});

it("sends to an ambulance whoever feels ill with a dangerous finding, and alarms nobody else", () => {
  // The second alarms by its rate of 150 although it has no conclusion; the fourth has none
  // either, and 80 is below 120.
  const findings: EcgAiSummary[] = [
    { atrialFibrillation: true, heartRate: 80 },
    { heartRate: 150, insufficient: true },
    { qrstype: 1, heartRate: 48 },
    { atrialFibrillation: true, heartRate: 80, insufficient: true },
  ];
  expect(findings.map((ai) => ecgCare(ai)?.includes("急救电话") ?? false)).toEqual([true, true, false, false]);
});

it("shows what was measured, and nothing else", () => {
  // A rate of 0 counts as unmeasured, so the live 72 steps in.
  const report = buildEcgReportView({ heartRate: 0, hrv: 0, pressure: 31.4, heavyLoad: 0 }, 3600, 72);
  expect(ecgMetrics(report)).toEqual([
    { label: "心率", value: "72 bpm" },
    { label: "压力指数", value: "31" },
  ]);
  // Load is listed as a figure but doesn't make a report by itself.
  expect(hasReportMetrics({ heartRate: 0, heavyLoad: 12 })).toBe(false);
  const stored = session({ heart: 64 });
  expect(reportOfSession(stored)).toMatchObject({
    heartRate: 64,
    measuredAt: 60_000,
    errorMessage: expect.stringContaining("未在本机"),
  });
});
