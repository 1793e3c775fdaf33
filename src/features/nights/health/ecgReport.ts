import { tellToCallHelp } from "@/core/emergencyCall";
import type { EcgStopReport } from "@/platform/healthwearModule.types";
import type { EcgAiSummary, EcgSession } from "./types";

/** Fewer raw samples are no whole minute, and the band concludes nothing from them. */
const ENOUGH_SAMPLES = 2800;
const [SLOWEST, FASTEST] = [50, 120];
/** The band's codes of the rhythm. Others mean nothing that could be said. */
const [NORMAL, VENTRICULAR_BEATS, ATRIAL_BEATS, UNREADABLE] = [1, 5, 9, 14];

const TOO_SHORT = "测量时间过短，建议至少测量 60 秒后再查看报告（需约 2800 采样点）";
const NO_RHYTHM = "波形已保存，节律 AI 未完成。请下滑查看采样信息，或点「历史记录」查看手环保存数据。";
const PART_OF_RHYTHM = "节律 AI 不完整，以下为测量期间可用指标（心率/HRV 等）";
const WAVE_ELSEWHERE = "结论已从本机恢复；原始波形未在本机或需手环补拉";

export interface EcgReportView extends EcgAiSummary {
  /** 0 when unknown. */
  sampleCount: number;
  measuredAt: number;
}

export interface EcgConclusion {
  title: string;
  detail: string;
}

/** 0 when none was measured. */
const rateOf = ({ heartRate, heart }: EcgAiSummary): number => heartRate || heart || 0;

function warningOf({ sampleCount, aiStatus, heartRate, hrv, qrstype }: EcgReportView): Partial<EcgReportView> {
  if (sampleCount < ENOUGH_SAMPLES || aiStatus === "insufficient") {
    return { insufficient: true, errorMessage: TOO_SHORT };
  }
  if (aiStatus !== "partial") return {};
  return { errorMessage: heartRate || hrv || qrstype ? PART_OF_RHYTHM : NO_RHYTHM };
}

/** The report of a run that has just ended. */
export function buildEcgReportView(
  told: EcgStopReport,
  sampleCount: number,
  liveHeartRate?: number | null,
): EcgReportView {
  const heartRate = rateOf(told) || liveHeartRate || undefined;
  const report = { ...told, heartRate, sampleCount, measuredAt: Date.now() };
  return { ...report, ...warningOf(report) };
}

/** The report of a stored run. */
export const reportOfSession = ({ ai, sampleCount, endedAt, hasWaveform }: EcgSession): EcgReportView => ({
  ...ai,
  heartRate: rateOf(ai) || undefined,
  sampleCount,
  measuredAt: endedAt,
  errorMessage: ai.errorMessage ?? (hasWaveform ? undefined : WAVE_ELSEWHERE),
});

export const hasReportMetrics = (report: EcgAiSummary): boolean =>
  Boolean(rateOf(report) || report.hrv || report.qrstype || report.respiratoryRate || report.pressure);

/** Says no more than was found: a rate alone tells nothing of the rhythm. */
export function ecgConclusion(report: EcgAiSummary): EcgConclusion | null {
  if (!hasReportMetrics(report) || report.insufficient) return null;
  const { atrialFibrillation, qrstype } = report;
  const rate = rateOf(report);
  const isSlow = rate > 0 && rate <= SLOWEST;
  const detail = `心率 ${rate} bpm`;
  if (atrialFibrillation) return { title: "疑似房颤", detail: "AI 提示疑似心房颤动，如有不适请就医复查" };
  if (qrstype === VENTRICULAR_BEATS) return { title: "室性早搏", detail: "检测到室性早搏相关特征" };
  if (qrstype === ATRIAL_BEATS) return { title: "房性早搏", detail: "检测到房性早搏相关特征" };
  if (qrstype === UNREADABLE) {
    return rate
      ? {
          title: "信号噪声偏多",
          detail: `AI 未能稳定识别 QRS 波形（常见于电极接触或手抖）。测量期间${detail} 仍可参考，建议重新测量并保持静止 60 秒以上`,
        }
      : { title: "无法判定", detail: "电极接触或环境干扰导致信号质量欠佳，请戴紧手环、轻触金属片并保持静止" };
  }
  if (isSlow || rate >= FASTEST) {
    return { title: `${qrstype === NORMAL ? "窦性" : ""}${isSlow ? "心动过缓" : "心动过速"}`, detail };
  }
  if (qrstype === NORMAL) return { title: "正常心电图", detail: "未见明显异常节律" };
  return { title: "测量完成", detail: rate ? detail : "可查看下方波形与手环历史记录" };
}

/** The "AI 分析" of a report, for those with metrics. */
export function ecgAnalysis(report: EcgReportView): string {
  const { sampleCount, insufficient, atrialFibrillation, qrstype, respiratoryRate } = report;
  const lead = sampleCount > 0 ? `本次共采集 ${sampleCount} 个原始采样点` : "本次波形已完成采集";
  const rate = rateOf(report);
  const title = ecgConclusion(report)?.title ?? "";
  const isRhythmKnown = qrstype === NORMAL || title.includes("早搏");
  const hrv = report.hrv
    ? `HRV 为 ${report.hrv} ms，反映本次测量时的自主神经波动状态。`
    : `本次未获得稳定 HRV${isRhythmKnown ? "，可优先参考节律结论和实时心率" : ""}。`;
  const breathing = respiratoryRate ? ` 呼吸率约 ${respiratoryRate} 次/分。` : "";

  if (insufficient) return `${lead}，采样量低于 AI 节律判断阈值，建议保持同样接触方式测满 60 秒后重新生成报告。`;
  if (atrialFibrillation) {
    return `${lead}，AI 在波形中发现疑似房颤特征。建议复测确认；若伴随胸闷、心悸或不适，请及时就医并以医用心电图为准。`;
  }
  if (qrstype === UNREADABLE) {
    const known = rate ? `测量期间心率约 ${rate} bpm，可作为参考。` : "";
    return `${lead}，但 QRS 波形识别稳定性不足，常见原因是电极接触压力变化、手指轻微移动或佩戴过松。${known}建议保持手臂放松、手指持续轻触金属片后再测一次。`;
  }
  if (title === "正常心电图") {
    const known = rate ? `心率约 ${rate} bpm，` : "";
    return `${lead}，AI 未发现明显异常节律。${known}${hrv}${breathing}本结果适合作为日常健康参考。`;
  }
  if (/过[缓速]/.test(title)) {
    const rhythm = isRhythmKnown ? "AI 认为节律形态可参考，但" : "";
    const range = title.includes("过缓") ? "偏低" : "偏高";
    return `${lead}，${rhythm}心率处在${range}区间。${hrv}若该状态反复出现或伴随不适，建议结合手环历史记录或医用设备复核。`;
  }
  if (title.includes("早搏")) {
    return `${lead}，AI 检测到可能的早搏相关特征。偶发早搏常与疲劳、咖啡因、压力有关；如频繁出现或有明显不适，建议进一步复查。${hrv}`;
  }
  return `${lead}。${rate ? `心率约 ${rate} bpm。` : ""}${hrv}${breathing}`;
}

/** Goes along with a finding that may be dangerous at this very moment, and alarms nobody who feels well. */
export function ecgCare(report: EcgAiSummary): string | null {
  const isDanger = ecgConclusion(report)?.title === "疑似房颤" || rateOf(report) >= FASTEST;
  return isDanger ? `如果此刻胸痛、呼吸困难或快要晕倒，${tellToCallHelp()}` : null;
}

/** The figures of a report, in their order. */
export function ecgMetrics(report: EcgAiSummary): { label: string; value: string }[] {
  const { hrv, respiratoryRate, pressure = 0, heavyLoad = 0 } = report;
  const rate = rateOf(report);
  return [
    { label: "心率", value: rate && `${rate} bpm` },
    { label: "HRV", value: hrv && `${hrv} ms` },
    { label: "呼吸率", value: respiratoryRate && `${respiratoryRate} 次/分` },
    { label: "压力指数", value: pressure > 0 && `${Math.round(pressure)}` },
    { label: "负荷度", value: heavyLoad > 0 && `${Math.round(heavyLoad)}` },
  ].flatMap(({ label, value }) => (value ? { label, value } : []));
}

/** Names a stored run in a list: by what its report concludes, else by its heart rate. */
export function ecgSessionTitle({ ai }: EcgSession): string {
  const title = ecgConclusion(ai)?.title;
  if (title === "疑似房颤" || title === "正常心电图") return title;
  return rateOf(ai) ? `心率 ${rateOf(ai)} bpm` : "ECG 记录";
}
