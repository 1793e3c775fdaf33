/*
 * Turns one night and the state around it into the texts and figures of the report, using only its
 * arguments and no hooks or stored state. reportView is the entry: it works out the score, the
 * stages and the data mode, and small helpers derive the measures, hint, breathing and score label
 * from the same input. Inside, null means that nothing was measured; it becomes a dash or words
 * such as "未测得" at the end, so a missing figure is not mistaken for zero.
 */
import type { SleepConsumptionState } from "@/features/nights/sleep/consumptionState";
import { getDisplaySleepWindow } from "@/features/nights/sleep/displayNight";
import { analysisMetricValue } from "@/features/nights/sleep/nightAnalysis";
import { formatNightDateLabel } from "@/features/nights/sleep/nightDate";
import { resolveReportDataMode } from "@/features/nights/sleep/reportMode";
import type { NightDate, SleepNight } from "@/features/nights/sleep/types";
import {
  DIARY,
  describeSleepNight,
  describeSleepSource,
  formatMeasuredMinutes,
  LAIN,
  SLEEP_BAR_ORDER,
  type SleepStageKey,
  WHY_LAIN,
} from "@/features/nights/sleepWording/format";
import { isToldByFeeling, isToldByLying, nightLead, scoreText } from "@/features/nights/sleepWording/nightLead";

type Sleep = Pick<
  SleepConsumptionState,
  "lastNight" | "targetNightDate" | "targetNightState" | "deviceLinked" | "tier" | "scoreLabel"
>;

function measuresOf(night: SleepNight) {
  const duration = analysisMetricValue(night, "duration");
  // A diary tells how long the user lay awake, but no stages.
  const told = (night.primarySource === "user_self_report" && night.awakeMinutes) || null;
  // A measured value comes first, even 0, because ?? passes over null and undefined only. A
  // diary's 0 has already become null above and reads "未测得".
  const awake = analysisMetricValue(night, "wake") ?? told;
  const { efficiencyPct } = getDisplaySleepWindow(night);
  // Used for the duration alone: a diary without one was not filled in, whereas a device did not
  // measure it.
  const unknown = night.primarySource === "user_self_report" ? "未记录" : "未测得";
  return {
    duration: duration === null ? unknown : formatMeasuredMinutes(duration),
    efficiency: efficiencyPct === null ? "未测得" : `${Math.round(efficiencyPct)}%`,
    awake: awake === null ? "未测得" : formatMeasuredMinutes(awake),
  };
}

/** The measured stages; null where there is none. */
function stagesOf(night: SleepNight | null): Record<SleepStageKey, number | null> | null {
  if (!night) return null;
  const stages = Object.fromEntries(SLEEP_BAR_ORDER.map((key) => [key, analysisMetricValue(night, key)]));
  // One measured stage is enough, and 0 minutes counts as measured. The others stay null, which
  // reportView tells as isPartlyMeasured.
  return Object.values(stages).some((minutes) => minutes !== null)
    ? (stages as Record<SleepStageKey, number | null>)
    : null;
}

/**
 * A fragment is told first, whether or not a device is linked.
 */
function emptyMessage({ targetNightState, deviceLinked }: Sleep): string {
  if (targetNightState === "fragment") return "本次记录未覆盖完整主睡眠。补齐设备数据后可查看整夜分析。";
  return deviceLinked ? "这一晚暂无完整睡眠记录，可前往设备同步。" : "这一晚暂无完整睡眠记录，可记录时长和感受。";
}

/**
 * The first match wins, so the order is part of the meaning: an old night is called historical
 * even if it is also cached or from a diary. The null check must stay above the lines that read
 * lastNight's fields.
 */
function hintOf({ lastNight, tier }: Sleep, isHistorical: boolean): string {
  if (isHistorical) return "当前查看的是标注日期的历史报告。";
  if (tier === "objective_cached") return "当前显示保存的记录，可在设备页检查同步。";
  if (resolveReportDataMode(lastNight) === "subjective") return "这些数值来自你填写的睡眠日记。";
  if (!lastNight) return "记录一晚睡眠或连接设备开始观察。";
  if (lastNight.lainMinutes !== undefined) return `${WHY_LAIN}。`;
  return stagesOf(lastNight)
    ? "睡眠结构和体征是设备估计。可展开计算依据查看对照记录。"
    : `时长是${describeSleepSource(lastNight)}，睡眠结构没有测到。`;
}

/** What a phone's microphone or a pillow heard; null where nothing of it was measured. */
function breathingOf(night: SleepNight | null) {
  if (!night || night.primarySource === "user_self_report") return null;
  const source = night.fieldSources?.snore?.source;
  // With the pillow as source no snore minutes are told, so only its breathing events can keep the
  // result from being null.
  const snore = source === "pillow_ble" ? null : analysisMetricValue(night, "snore");
  const events = analysisMetricValue(night, "breathEvents");
  if (snore === null && events === null) return null;
  return {
    snore: snore === null ? null : formatMeasuredMinutes(snore),
    events: events === null ? "未测得" : `${events} 次`,
    isFromPhone: source === "phone_audio",
  };
}

/** Whose word the figure is: neither how the night felt nor what the phone felt was synced from a device. */
function labelOf({ lastNight, tier, scoreLabel }: Sleep): string {
  // Must come before the tier check: a phone that merely lay still may arrive as "objective_fresh"
  // and would otherwise be labelled as a device's measurement.
  if (lastNight && isToldByLying(lastNight)) return LAIN;
  if (!lastNight || tier !== "objective_fresh") return scoreLabel;
  if (isToldByFeeling(lastNight)) return DIARY;
  return lastNight.primarySource === "phone_motion" ? "手机监测" : scoreLabel;
}

/** All that the page says of a night, from the night alone. */
export function reportView(sleep: Sleep, last: NightDate, isRequested: boolean) {
  const { lastNight, targetNightDate } = sleep;
  // Historical in two cases: the page targets another date than the last night, or the night at
  // hand is not the target's, as with a night of the 7th shown for the 9th.
  const isHistorical = targetNightDate !== last || (lastNight !== null && lastNight.nightDate !== targetNightDate);
  // Null without a night, and also where the night has no score to tell. The page then shows a
  // dash and a share of 0, and a night's lead goes into feeling. A score of 80 gives a share of
  // 0.8.
  const score = lastNight && scoreText(lastNight);
  const stages = stagesOf(lastNight);
  const mode = resolveReportDataMode(lastNight);
  return {
    title: isRequested ? "这晚的睡眠" : "睡眠报告",
    eyebrow: lastNight ? describeSleepNight(lastNight) : `${formatNightDateLabel(targetNightDate)}起床归属`,
    isHistorical,
    mode,
    adviceLabel: isHistorical ? "查看这晚的建议依据" : "查看Velmo建议",
    emptyMessage: emptyMessage(sleep),
    hint: hintOf(sleep, isHistorical),
    score: score ?? "—",
    /** The score from 0 to 1. */
    scoreShare: score ? (lastNight?.score ?? 0) / 100 : 0,
    /** How the night felt or how long it was, where there is no score. */
    feeling: lastNight && score === null ? nightLead(lastNight) : undefined,
    scoreLabel: labelOf(sleep),
    measures: lastNight ? measuresOf(lastNight) : { duration: "—", efficiency: "—", awake: "—" },
    stages,
    isPartlyMeasured: stages !== null && Object.values(stages).includes(null),
    noStages: mode === "subjective" ? "睡眠日记记录时长与感受。" : "这一晚没有可用的睡眠分期。",
    breathing: breathingOf(lastNight),
    question: lastNight
      ? `请解释 ${formatNightDateLabel(lastNight.nightDate)}起床归属的睡眠记录和数据来源。`
      : "请解释睡眠报告各项指标。",
  };
}
/**
 * Derived from the function, so a field added there reaches the type by itself.
 */
export type ReportView = ReturnType<typeof reportView>;
