/*
 * Chooses the words for the analysis and advice cards from the state of the night, the advice and
 * its trial. Both builders return the same InsightCardTexts, so the card needs no knowledge of
 * these states. The order of the checks is the rule here: the first state that fits decides the
 * wording.
 */
import type { HomeAdviceDetail } from "@/features/mind/insights/advice/types";
import { countsByItself, getExperimentProgress } from "@/features/mind/insights/experiments/experimentQuestion";
import type { AdviceExperiment } from "@/features/mind/insights/experiments/types";
import type { HomeNightKind } from "@/features/nights/sleep/homeNight";
import type { AnalysisNightState } from "@/features/nights/sleep/nightAnalysis";
import type { SleepNight } from "@/features/nights/sleep/types";
import { describeSleepNight } from "@/features/nights/sleepWording/format";

export interface InsightCardTexts {
  /** Words in small letters, below the title. */
  label?: string;
  headline: string;
  reason: string;
  anchor?: string;
  action: string;
}

interface AnalysisInput {
  night: SleepNight | null;
  kind: HomeNightKind;
  summary: string;
  deltaTitle: string;
  isLoading: boolean;
  targetNightState: AnalysisNightState;
  isDeviceLinked: boolean;
}

/**
 * Splits at full-width marks only, so a decimal such as 7.5 stays whole. The closing mark is
 * dropped: 睡得不错。深睡偏少。 gives 睡得不错.
 */
const firstSentence = (text: string) => text.split(/[。！？]/)[0] ?? "";

function analysisHeadline({ night, summary, deltaTitle, isLoading, targetNightState }: AnalysisInput): string {
  // A change found for the night outranks the rest, even while loading. Without a night a leftover
  // delta title is ignored, since there is nothing for it to describe.
  if (night && deltaTitle) return deltaTitle;
  if (targetNightState === "fragment") return "本次记录尚未覆盖完整主睡眠";
  // A night that is still being read is not yet missing.
  if (isLoading) return "Velmo正在核对记录";
  return night ? firstSentence(summary) : "还没有可分析的睡眠记录";
}

function analysisReason({ night, kind, isLoading, targetNightState, isDeviceLinked }: AnalysisInput): string {
  // Loading matters here only without a night; with one, the reason can already speak of what is
  // shown.
  if (!night && isLoading) return "正在读取睡眠记录，马上就好。";
  if (!night) return isDeviceLinked ? "设备同步后可查看来源和变化。" : "记一晚时长和感受，就能开始观察。";
  if (kind !== "recent") return "详情可查变化依据和数据覆盖。";
  return targetNightState === "fragment"
    ? "今晨记录仍不完整，可查看最近一晚的分析。"
    : "今晨暂无完整记录，当前为历史分析。";
}

export function analysisTexts(input: AnalysisInput): InsightCardTexts {
  const { night, isDeviceLinked } = input;
  return {
    label: night ? describeSleepNight(night) : undefined,
    headline: analysisHeadline(input),
    reason: analysisReason(input),
    action: night ? "查看这晚分析" : isDeviceLinked ? "前往设备同步" : "记录睡眠",
  };
}

export function adviceTexts(
  detail: HomeAdviceDetail | null,
  experiment: AdviceExperiment | null,
  kind: HomeNightKind,
  isLoading = false,
): InsightCardTexts {
  if (!detail && isLoading) {
    return { headline: "正在整理建议", reason: "你可以先打开详情查看当前状态。", action: "查看详细建议" };
  }
  if (!detail) {
    return {
      headline: "等待新的睡眠记录",
      reason:
        kind === "recent"
          ? "当前没有完整的新记录，补记或同步后再看个性化建议。"
          : "可以从一晚记录开始，Velmo会按可用数据给出建议。",
      action: "查看详细建议",
    };
  }
  const { action, title, reason, dataAnchors, adviceId } = detail;
  // A trial that grew out of other advice must not lend its progress to this one, so its status
  // counts only when the ids match.
  const status = experiment?.sourceAdviceId === adviceId ? experiment.status : null;
  const isTried = experiment && status === "active";
  const isOver = status === "completed";
  const progress = isTried ? getExperimentProgress(experiment) : null;
  const isCounting = isTried && countsByItself(experiment);
  // A trial that counts by itself speaks of recorded nights, others of replies: 3 of 7 reads 已记录
  // 3/7 晚 or 已回复 3/7 次.
  const [told, unit] = isCounting ? ["已记录", "晚"] : ["已回复", "次"];
  const tried = progress && `尝试进行中 · ${told} ${progress.tracked}/${progress.target} ${unit}`;
  // A trial that counts nights says how many it has; those of the week before would be a second count.
  const anchor = isCounting ? undefined : dataAnchors.find(({ quality }) => quality !== "insufficient");
  // A needed consultation takes the label even during a running trial, yet the action still leads
  // to that trial's progress. After it come the running trial, the finished one and the plain
  // suggestion.
  return {
    label:
      action === "expert_consultation" ? "需要优先关注" : tried || (isOver ? "本轮尝试已结束" : "适合先做的一件事"),
    headline: title,
    reason,
    anchor: anchor && [anchor.label, anchor.value, anchor.sourceLabel].join(" · "),
    action: progress ? "查看尝试进度" : isOver ? "查看本轮结果" : "查看详细建议",
  };
}
