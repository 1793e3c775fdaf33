/*
 * Turns a night and those before it into one snapshot: an insight by rule, advice derived from it,
 * the advice in detail and the bundle for home. Snapshots are kept in a map under the date, the
 * plan mode and the content of the nights, so equal input gets the same object back. A change of
 * the insight scope empties the map. All of it runs synchronously, and a failure on the way
 * becomes a snapshot at stage "error" that still has a bundle to show.
 */
import { createLog } from "@/core/log";
import type { ReportInsight } from "@/features/mind/ai/reportTypes";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { analysisMetricValue, isUsableAnalysisNight, selectNightWindow } from "@/features/nights/sleep/nightAnalysis";
import type { NightDate, SleepNight } from "@/features/nights/sleep/types";
import {
  getSleepInsightScope,
  isSleepInsightScopeCurrent,
  type SleepInsightScope,
  subscribeSleepInsightScope,
} from "@/features/user/account/insightScope";
import { currentPlanMode } from "@/features/user/planMode/planMode";
import type { PlanMode } from "@/features/user/planMode/planPolicy";
import { buildHomeAdviceDetail } from "../advice/adviceDetail";
import { deriveAdviceFromInsight, deriveAdviceFromReasoning } from "../advice/deriveAdvice";
import { sleepsByDay } from "../advice/figures";
import { forNextSleep } from "../advice/nextSleep";
import type { HomeAdviceDetail } from "../advice/types";
import { logAdviceAnalytics } from "../adviceAnalytics";
import { buildRuleReportInsight } from "../report/ruleInsight";
import { buildBundleFromInsightAndAdvice, buildHomeDailyBundleFallback, type HomeDailyBundle } from "./dailyBundle";

export interface SleepInsightInput {
  lastNight: SleepNight | null;
  recentNights: readonly SleepNight[];
  /** The plan's mode as a screen follows it; the one that holds now when absent. */
  planMode?: PlanMode;
}

/** What is said of a night, and what is advised after it. */
export interface SleepDailyPipelineSnapshot {
  nightDate: NightDate | null;
  stage: "idle" | "advice_ready" | "error";
  insight: ReportInsight | null;
  adviceDetail: HomeAdviceDetail | null;
  bundle: HomeDailyBundle | null;
}

export const EMPTY_SLEEP_DAILY_PIPELINE: SleepDailyPipelineSnapshot = {
  nightDate: null,
  stage: "idle",
  insight: null,
  adviceDetail: null,
  bundle: null,
};

const log = createLog("insights");
const MOST_RESULTS = 16;
const results = new Map<string, SleepDailyPipelineSnapshot>();
subscribeSleepInsightScope(() => results.clear());

/** What tells one night from another: one that is told again without a change stays the same. */
const told = ({ synthesizedAt: _a, version: _b, userNote: _c, sleepStages: _d, ...night }: SleepNight) => night;
/**
 * Keyed by the array itself, so a list must be replaced and not changed in place: a changed one
 * would keep its old fingerprint. The entry goes when the array does.
 */
const fingerprints = new WeakMap<object, string>();

/**
 * Only the recent nights are remembered, being the longer text; the last night is written out on
 * each call.
 */
function fingerprintOf({ lastNight, recentNights }: SleepInsightInput): string {
  const known = fingerprints.get(recentNights);
  const nights = known ?? JSON.stringify(recentNights.map(told));
  fingerprints.set(recentNights, nights);
  return `${JSON.stringify(lastNight && told(lastNight))}|${nights}`;
}

/**
 * Time lain or a known duration is enough. Without them a self-report still counts if it has a
 * mood, a check-in or a latency, while a device night doesn't.
 */
function isTelling(night: SleepNight): boolean {
  if (!isUsableAnalysisNight(night)) return false;
  if (night.lainMinutes !== undefined || analysisMetricValue(night, "duration") !== null) return true;
  const hasWord = Boolean(night.subjectiveMood || night.checkInAt) || analysisMetricValue(night, "latency") !== null;
  return night.primarySource === "user_self_report" && hasWord;
}

/**
 * If the reasoning throws, simpler advice from the insight takes its place, without reasoning,
 * dose or experiment. An error in that second attempt goes on to the caller's catch.
 */
function derive(insight: ReportInsight, nights: readonly SleepNight[], lastNight: SleepNight) {
  try {
    const { advice, reasoningDetail, dose, experiment } = deriveAdviceFromReasoning(insight, nights, lastNight);
    return { advice, reasoningDetail, dose, experimentDesign: experiment };
  } catch {
    return { advice: deriveAdviceFromInsight(insight, nights) };
  }
}

function run({ lastNight, recentNights }: SleepInsightInput): SleepDailyPipelineSnapshot {
  const nightDate = lastNight?.nightDate ?? null;
  // Keeps the night's date but builds the bundle from no nights at all, so it speaks of starting
  // to record. It is a function so that the bundle is made only when needed.
  const nothing = () => ({
    ...EMPTY_SLEEP_DAILY_PIPELINE,
    nightDate,
    bundle: buildHomeDailyBundleFallback({ lastNight: null, recentNights: [] }),
  });
  if (!lastNight || !isTelling(lastNight)) return nothing();
  try {
    const nights = selectNightWindow(recentNights, lastNight.nightDate, 30).filter(isUsableAnalysisNight);
    const { analysis: insight } = buildRuleReportInsight(lastNight, nights);
    const found = derive(insight, nights, lastNight);
    const isByDay = sleepsByDay(nights);
    // Where sleep falls in the day, the wording is adapted twice: here, before detail and bundle
    // are built from the advice, and once more on the finished detail.
    const derived = isByDay ? forNextSleep(found) : found;
    const detail = buildHomeAdviceDetail({ ...derived, lastNight, nights, insight });
    const adviceDetail = isByDay ? forNextSleep(detail) : detail;
    logAdviceAnalytics({ name: "advice_reasoning_generated" });
    const bundle = buildBundleFromInsightAndAdvice(insight, derived.advice);
    return { nightDate, stage: "advice_ready", insight, adviceDetail, bundle };
  } catch (failure) {
    log.warn("no advice:", failure);
    return { ...nothing(), stage: "error" };
  }
}

/** The same result for every screen that asks about the same nights; made at once, and once. */
export function ensureSleepDailyPipeline(
  input: SleepInsightInput,
  scope: SleepInsightScope | null = getSleepInsightScope(),
): SleepDailyPipelineSnapshot {
  // Asked before the map is read, so a caller with an outdated scope gets neither a stored result
  // nor a new one.
  if (!isSleepInsightScopeCurrent(scope)) return EMPTY_SLEEP_DAILY_PIPELINE;
  // The date is part of the key, so the same nights are worked out anew once last night is another
  // one. The plan mode goes in by content, so equal modes in different objects share a result.
  const key = [getLastNightDate(), JSON.stringify(input.planMode ?? currentPlanMode()), fingerprintOf(input)].join("|");
  const known = results.get(key);
  // A failed result is stored but not reused: the next call tries again.
  if (known && known.stage !== "error") return known;
  const result = run(input);
  results.set(key, result);
  // A map keeps the order of insertion, so the first key is the oldest. Reading doesn't renew an
  // entry: the 17th key pushes out the first, however often that was used.
  if (results.size > MOST_RESULTS) results.delete(results.keys().next().value ?? "");
  return result;
}
