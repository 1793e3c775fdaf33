/*
 * Builds the short message for home: a sentence, a trend label and one advice with its action. It
 * starts either from an insight with its advice or from the nights alone, and both ways end in the
 * same helper, which takes line, button and action from the one advice so that they agree.
 * Sentence and label each go down a ladder of checks where the first match wins, so the order of
 * the checks is their priority. The score trend reads the series from old to new and relies on the
 * sorting done beforehand.
 */
import { mean } from "@/core/mean";
import type { ReportInsight } from "@/features/mind/ai/reportTypes";
import { resolveHomeNightPresentation } from "@/features/nights/sleep/homeNight";
import { liesAwake } from "@/features/nights/sleep/lyingAwake";
import { sleepNightToRecord } from "@/features/nights/sleep/sleepRecords";
import type { SleepNight } from "@/features/nights/sleep/types";
import { sleepsFarTooLittle } from "@/features/nights/sleepSafety/farTooLittle";
import { ENOUGH_MINUTES } from "@/features/nights/sleepSafety/sleepSafety";
import { tellBreathSignal } from "@/features/nights/sleepWording/breathSignal";
import { tellLain } from "@/features/nights/sleepWording/format";
import { bedtimesOf, clockSpread, isSelfReported, meanOf, valuesOf } from "../advice/figures";
import { selectSafeHomeAdvice } from "../advice/selection";
import type { HomeAdvice } from "../advice/types";

export type HomeInsightAction =
  | { kind: "companion_tool"; tool: "meditation" }
  | { kind: "companion"; initialMessage: string }
  | { kind: "sound_player" | "sleep_monitor" | "morning_checkin" | "report" };

/** What home says of the last nights in a sentence, with one advice. */
export interface HomeDailyBundle {
  summary: string;
  trendLabel: string;
  advice: HomeAdvice;
  line: string;
  ctaLabel: string;
  action: HomeInsightAction;
  isFallback: boolean;
  isAi: boolean;
}

const LEAST_NIGHTS = 3;
const LEAST_SCORES = 4;
const NOTABLE_SCORE = 5;

/**
 * Four actions bear the same name as their kind and pass straight through. An action without a
 * case of its own opens the companion with a request that quotes the advice's title.
 */
export function adviceToLegacyAction({ action, title }: HomeAdvice): HomeInsightAction {
  switch (action) {
    case "meditation":
      return { kind: "companion_tool", tool: "meditation" };
    case "sound_player":
    case "sleep_monitor":
    case "morning_checkin":
    case "report":
      return { kind: action };
    case "expert_consultation":
      return { kind: "companion", initialMessage: "我想了解什么时候适合寻求专业睡眠支持。" };
    default:
      return { kind: "companion", initialMessage: `请根据这条建议帮我制定一个可执行计划：${title}` };
  }
}

const bundle = (summary: string, trendLabel: string, advice: HomeAdvice, isFallback: boolean): HomeDailyBundle => ({
  summary,
  trendLabel,
  advice,
  line: advice.title,
  ctaLabel: advice.ctaLabel,
  action: adviceToLegacyAction(advice),
  isFallback,
  isAi: false,
});

/**
 * The synthesis is cut at 160 characters and the title at 24. The title is trimmed first, so one
 * of blanks alone gives way to the fixed label.
 */
export const buildBundleFromInsightAndAdvice = (insight: ReportInsight, advice: HomeAdvice): HomeDailyBundle =>
  bundle(
    (insight.overallSynthesis || insight.focusInsight).trim().slice(0, 160),
    insight.deltaTitle.trim().slice(0, 24) || "今日观察",
    advice,
    true,
  );

/** How much the later half of the scores lies above the earlier one; null of too few. */
function scoreRise(nights: readonly SleepNight[]): number | null {
  // A missing score is dropped, while a score of 0 stays in.
  const scores = nights.flatMap(({ score }) => score ?? []);
  if (scores.length < LEAST_SCORES) return null;
  // With an odd count the later half gets the extra score: 70, 72, 80, 81, 82 splits into two and
  // three, and the rise is 81 - 71 = 10.
  const middle = Math.floor(scores.length / 2);
  return mean(scores.slice(middle)) - mean(scores.slice(0, middle));
}

/**
 * Averages each night's own share, so long nights weigh no more than short ones: 72 of 450 minutes
 * is 0.16 and counts as short. Nights with no deep minutes, or 0, are left out, and without a
 * single share the answer is false.
 */
function isDeepSleepShort(nights: readonly SleepNight[]): boolean {
  const ratios = nights
    .filter((night) => !isSelfReported(night))
    .flatMap(({ deepMinutes, durationMinutes }) =>
      deepMinutes && durationMinutes ? deepMinutes / durationMinutes : [],
    );
  return ratios.length > 0 && mean(ratios) < 0.18;
}

function summarize(series: readonly SleepNight[], lastNight: SleepNight | null): string {
  // The series runs from old to new, so its last entry is the newest night.
  const night = lastNight ?? series.at(-1) ?? null;
  if (!night) return "还没有足够睡眠数据，先从今晚开始记录";
  const { kind, dateLabel, nightNoun } = resolveHomeNightPresentation(night);
  // Breath signal and lying awake are told before the nights are counted, so even a first night
  // can bring them up.
  const signal = tellBreathSignal(sleepNightToRecord(night));
  if (signal) return signal;
  const lain = tellLain(night);
  if (lain) return lain;
  if (series.length < LEAST_NIGHTS) {
    return kind === "recent" ? `已记录 ${dateLabel} 那晚，再积累几晚看趋势` : "已记录昨夜真实数据，再积累几晚看趋势";
  }
  if (isSelfReported(night)) return `${nightNoun}阶段来自主观估算，先关注时长变化`;
  // A series without a mean counts as 0 and lands here, not among the sufficient ones.
  if ((meanOf(valuesOf(series, "duration")) ?? 0) < ENOUGH_MINUTES) {
    // The call to catch up tonight is left out where the nights show lying awake or far too little
    // sleep.
    return `近七晚睡眠时长偏少${liesAwake(series) || sleepsFarTooLittle(series) ? "" : "，今晚优先补足"}`;
  }
  if (isDeepSleepShort(series)) return "睡眠时长基本够，近几晚深睡仍然偏少";
  // Too few scores count as no rise, which leads to the steady sentence.
  const rise = scoreRise(series) ?? 0;
  if (rise >= NOTABLE_SCORE) return "近七晚睡眠分逐步回升，恢复节律改善";
  if (rise <= -NOTABLE_SCORE) return "近七晚睡眠分持续回落，需要调整节律";
  return `${nightNoun}时长基本充足，近七晚节律较平稳`;
}

/**
 * Follows the order of the summary but has checks of its own: a spread of bedtimes comes before
 * the scores, and short deep sleep has no label. Only the given last night can make it an
 * estimate; the newest of the series doesn't stand in.
 */
function labelTrend(series: readonly SleepNight[], lastNight: SleepNight | null): string {
  if (series.length < LEAST_NIGHTS) return "记录不足";
  if (lastNight && isSelfReported(lastNight)) return "阶段估算";
  if ((meanOf(valuesOf(series, "duration")) ?? 0) < ENOUGH_MINUTES) return "睡眠欠账";
  if ((clockSpread(bedtimesOf(series)) ?? 0) >= 45) return "节律漂移";
  const rise = scoreRise(series) ?? 0;
  if (rise >= NOTABLE_SCORE) return "趋势回升";
  return rise <= -NOTABLE_SCORE ? "恢复回落" : "节律平稳";
}

interface FallbackInput {
  lastNight: SleepNight | null;
  recentNights: readonly SleepNight[];
}

/** The bundle from the nights alone, where no insight could be made. */
export function buildHomeDailyBundleFallback({ lastNight, recentNights }: FallbackInput): HomeDailyBundle {
  // The filter makes a new array, so sorting leaves the caller's list as it was. Dates compare as
  // text, and the last seven are the newest.
  const series = recentNights
    .filter(({ durationMinutes }) => durationMinutes)
    .sort((a, b) => (a.nightDate < b.nightDate ? -1 : 1))
    .slice(-7);
  // The advice is chosen from all recent nights, also those without a duration that the series
  // leaves out.
  return bundle(summarize(series, lastNight), labelTrend(series, lastNight), selectSafeHomeAdvice(recentNights), true);
}
