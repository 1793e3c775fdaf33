import { mean } from "@/core/mean";
import type { CbtiNightFact } from "../types";

/** Why a night does not count, as the user reads it. */
export const NIGHT_EXCLUSION_LABELS: Readonly<Record<string, string>> = {
  paused: "计划暂停",
  missing_diary: "未填写日记",
  special_night: "特殊夜",
  invalid_diary: "日记不完整",
  role_unconfigured: "待选择记录设备",
  device_summary_unverified: "设备记录暂不可用于计划",
  awaiting_sync: "等待设备同步",
  missing_metrics: "设备记录缺少必要数据",
  invalid_metrics: "设备时间数据不一致",
  coverage_low: "设备记录不完整",
  binding_changed: "设备绑定已变化",
  session_open: "等待整晚记录结束",
  ambiguous_person: "无法确认睡眠归属",
  ambiguous_session: "无法确认主睡眠记录",
  no_eligible_device_session: "暂无合格设备记录",
  source_unverified: "设备来源待验证",
};

const DEVICE_LABELS: Readonly<Record<string, string>> = {
  qel_ib: "智能床垫",
  qel_iswb: "智能撑腰垫",
  qel_ip: "智能枕",
  radar: "生物雷达",
  wearable: "穿戴设备",
};

export const nightFactDeviceLabel = (kind: string): string => DEVICE_LABELS[kind] ?? "睡眠设备";

export function nightFactSourceLabel({ mode, source }: Pick<CbtiNightFact, "mode" | "source">): string {
  if (mode === "diary") return "用户日记";
  if (!source) return "设备待配置";
  return `${nightFactDeviceLabel(source.kind)} · ${source.role === "primary_vitals" ? "主体征" : "主睡眠"}`;
}

/** What is taken for true of a night while the server can't be asked: that it is recorded as the one before it was. */
export function expectedNightFact(facts: readonly CbtiNightFact[], nightDate: string): CbtiNightFact | undefined {
  const last = facts.findLast((fact) => fact.nightDate <= nightDate);
  if (!last || last.nightDate === nightDate) return last;
  return { nightDate, mode: last.mode, source: last.source, state: "waiting", reason: null, metrics: null };
}

export interface CbtiNightFactSummary {
  validNights: number;
  avgTibMin: number | null;
  avgTstMin: number | null;
  /** Sleep over time in bed, of all nights together. */
  se: number | null;
  avgSolMin: number | null;
  avgWasoMin: number | null;
  solSamples: number;
  wasoSamples: number;
}

const sum = (values: number[]) => values.reduce((total, value) => total + value, 0);
const meanOf = (values: number[]) => (values.length ? mean(values) : null);
const isMinutes = (value: number | null | undefined): value is number => Number.isFinite(value) && Number(value) >= 0;

/** The week's figures, of the nights that count. */
export function summarizeNightFacts(facts: readonly CbtiNightFact[]): CbtiNightFactSummary {
  const counted = facts.flatMap(({ state, reason, metrics }) => {
    const { tibMin, tstMin } = metrics ?? {};
    const counts = state === "included" && !reason && isMinutes(tibMin) && tibMin > 0 && isMinutes(tstMin);
    return counts && tstMin <= tibMin ? [{ ...metrics, tibMin, tstMin }] : [];
  });
  const [inBed, asleep] = [counted.map(({ tibMin }) => tibMin), counted.map(({ tstMin }) => tstMin)];
  const latencies = counted.map(({ solMin }) => solMin).filter(isMinutes);
  const wakings = counted.map(({ wasoMin }) => wasoMin).filter(isMinutes);
  return {
    validNights: counted.length,
    avgTibMin: meanOf(inBed),
    avgTstMin: meanOf(asleep),
    se: inBed.length ? sum(asleep) / sum(inBed) : null,
    avgSolMin: meanOf(latencies),
    avgWasoMin: meanOf(wakings),
    solSamples: latencies.length,
    wasoSamples: wakings.length,
  };
}
