/*
 * Works out the trend diagnosis card from recent records, the user's concern and the classes
 * already completed. buildCard turns the records into stats, picks one bottleneck from them,
 * derives one lever from that and a check for the coming nights from both. A finding that sleep is
 * too short is laid over the result last and replaces bottleneck and lever. The plan mode decides
 * whether durations and scores may be spoken of.
 */
import { generateWeeklyNarrative } from "@/features/mind/insights/weeklyNarrative";
import type { SleepRecord } from "@/features/nights/sleep/types";
import { buildSleepSafetyContextFromRecords } from "@/features/nights/sleepSafety/sleepSafety";
import { decimalHours } from "@/features/nights/sleepWording/sleepDuration";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import type { MainConcern } from "@/features/user/profile/types";
import type { NightSchoolSession } from "../classTypes";
import { measuredValue } from "../measures";
import type { TrendBranch, TrendDiagnosisCard, TrendDimension, TrendLever, TrendNight } from "../trendTypes";
import { DIMENSION_LABELS, leverInstruction, PATTERN_LABELS, PATTERN_SHAPES } from "./labels";
import { buildStats, dimensionEvidence, type TrendStats } from "./stats";

export interface TrendInput {
  nightDate: string;
  recentRecords: readonly SleepRecord[];
  concern: MainConcern | null;
  priorSessions?: readonly NightSchoolSession[] | undefined;
}

/**
 * With fewer records no weekly narrative is asked for and the pattern stays insufficient_data.
 */
export const ENOUGH_NIGHTS = 5;
const WINDOW_NIGHTS = 3;
const SLOW_MINUTES = 35;
/** Hours: what reads 7.0 would not be under seven. */
const HIGHEST_SHORT = 6.9;

const CALLBACKS: Readonly<Record<number, string>> = {
  2: "第2集：睡前呼吸",
  3: "第3集：睡眠监测",
  4: "第4集：助眠音律",
  5: "第5集：夜醒协议",
};

/** What the completed classes are remembered by, in their order. */
export const rememberedClasses = (
  sessions: readonly NightSchoolSession[] | undefined,
  labels: Readonly<Record<number, string>>,
): string[] => (sessions ?? []).flatMap(({ completedAt, episodeIndex }) => (completedAt && labels[episodeIndex]) || []);

function bottleneckOf(stats: TrendStats, concern: MainConcern | null): TrendDimension {
  // Each default lies on the harmless side of its limit, so an average that was not measured can
  // never become the bottleneck.
  const { avgLatency = 0, avgAwakenings = 0, avgDeepRatio = 1, avgDuration = 24 } = stats;
  // The order is the priority and the first match wins: 40 minutes of latency with a deep ratio of
  // 0.15 gives latency.
  if (avgLatency > SLOW_MINUTES) return "latency";
  // Frequent waking counts only for the maintenance concern; an average of 3 with another concern
  // goes on to the checks below.
  if (avgAwakenings > 2 && concern === "maintenance") return "awakenings";
  if (avgDeepRatio < 0.18) return "deep_ratio";
  if (avgDuration < 6.5 && !planBlocksNow("durationAdviceCopy")) return "duration";
  return concern === "irregular" ? "bedtime_regularity" : "score";
}

function leverOf(dimension: TrendDimension, concern: MainConcern | null, hasHeardSounds: boolean): TrendLever {
  switch (dimension) {
    case "latency":
      return concern === "racing_mind" ? "breath_before_sleep" : "fixed_bedtime";
    case "awakenings":
      return "wake_protocol";
    case "deep_ratio":
      // Sounds are suggested until the fourth class is completed; after that the lever moves on to
      // the phone.
      return hasHeardSounds ? "no_phone_in_bed" : "sound_masking";
    case "score":
      return concern === "early_wake" ? "morning_light_anchor" : "keep_monitoring";
    default:
      // Covers duration and bedtime_regularity, both answered with a fixed bedtime.
      return "fixed_bedtime";
  }
}

type Verification = Pick<TrendDiagnosisCard, "verificationMetric" | "verificationTarget">;

function verificationOf(lever: TrendLever, dimension: TrendDimension, stats: TrendStats): Verification {
  const check = (verificationMetric: Verification["verificationMetric"], verificationTarget: string) => ({
    verificationMetric,
    verificationTarget,
  });
  const keepOn = check("score", "继续记录 3 晚，暂不评判好坏");
  // Comes before the switch, because score would otherwise fall to the default and be given a
  // target to reach.
  if (lever === "keep_monitoring") return keepOn;
  switch (dimension) {
    case "latency":
      // Asks for ten minutes less than the average, but never for under 25: 48 becomes 38.
      return check("latency", `接下来 3 个工作日入睡 ≤ ${Math.max(25, (stats.avgLatency ?? 0) - 10)} 分钟`);
    case "awakenings":
      return check("awakenings", "夜醒后 10 分钟内不再反复起来");
    case "deep_ratio":
      return check("deep_ratio", "深睡占比是否 ≥ 20%");
    default:
      // Where scores may be named, the target is two below the average with a floor of 65: 75 asks
      // for 73, while 60 asks for 65.
      return planBlocksNow("sleepScorePrimary")
        ? keepOn
        : check("score", `均分能否稳住 ≥ ${Math.max(65, (stats.avgScore ?? 0) - 2)}`);
  }
}

function bestNight(record: SleepRecord): TrendNight {
  const { date, score } = record;
  const latency = measuredValue(record, "latency");
  // Latency is praised only when it was measured and is at most 25 minutes; otherwise this is
  // false and the filter leaves the score alone.
  const asleep = latency !== undefined && latency <= 25 && `${latency} 分钟入睡`;
  return { date, score, why: [asleep, `${score} 分`].filter(Boolean).join("，") };
}

function worstNight(record: SleepRecord): TrendNight {
  const { date, score } = record;
  // An unmeasured value counts as 0 and so is never given as the reason.
  const latency = measuredValue(record, "latency") ?? 0;
  const awakenings = measuredValue(record, "awakenings") ?? 0;
  // Slow falling asleep is named before waking: 45 minutes with 3 awakenings mentions only the 45
  // minutes.
  if (latency >= 40) return { date, score, why: `入睡 ${latency} 分钟偏长` };
  return { date, score, why: awakenings >= 2 ? `夜醒 ${awakenings} 次` : `分数 ${score} 为近期最低` };
}

type Shortage = Pick<
  TrendDiagnosisCard,
  | "shapeOneLiner"
  | "bottleneckDimension"
  | "bottleneckLabel"
  | "bottleneckEvidence"
  | "lever"
  | "leverLabel"
  | "leverRationale"
>;

/** Who sleeps too short needs no finer reading; in the sleep programme short nights are meant. */
function shortageOf({ nights }: TrendStats): Shortage | null {
  // Only nights with a measured duration go into the judgement, so an untimed night is not taken
  // for a short one.
  const timed = nights.filter((record) => measuredValue(record, "duration") !== undefined);
  const context = buildSleepSafetyContextFromRecords(timed);
  const { healthAdequacy, statisticalStability, nightCount, averageDurationMinutes } = context;
  // Unknown is treated like adequate: without a clear finding the card keeps its ordinary
  // bottleneck.
  const isEnough = healthAdequacy === "adequate" || healthAdequacy === "unknown";
  if (isEnough || planBlocksNow("durationAdviceCopy")) return null;
  // An average of 418 minutes is 6.97 hours and is lowered to 6.9.
  const hours = Math.min(HIGHEST_SHORT, averageDurationMinutes / 60);
  return {
    shapeOneLiner:
      statisticalStability === "stable"
        ? `近 ${nightCount} 晚时长波动小，但这是稳定地不足`
        : `近 ${nightCount} 晚总时长不足，先补时长再判断结构`,
    bottleneckDimension: "duration",
    bottleneckLabel: DIMENSION_LABELS.duration,
    bottleneckEvidence: `平均睡 ${decimalHours(hours)} 小时，未达到 7 小时`,
    lever: "fixed_bedtime",
    leverLabel: leverInstruction("fixed_bedtime"),
    leverRationale: "总时长不足是当前首要瓶颈；阶段占比不能抵消缺失的睡眠时间。",
  };
}

/** A pending card is one whose nights are still too few. */
export function buildCard(input: TrendInput, branch: TrendBranch, pendingActivation: boolean): TrendDiagnosisCard {
  const { nightDate, recentRecords: records, concern, priorSessions } = input;
  const stats = buildStats(records);
  const narrative = records.length >= ENOUGH_NIGHTS ? generateWeeklyNarrative([...records]) : null;
  const pattern = narrative?.pattern ?? "insufficient_data";
  const dimension = bottleneckOf(stats, concern);
  const callbacks = rememberedClasses(priorSessions, CALLBACKS);
  // The text of the fourth class is among the callbacks exactly when that class was completed,
  // which tells leverOf that sounds were covered.
  const lever = leverOf(dimension, concern, callbacks.includes(CALLBACKS[4] ?? ""));
  // Recalls at most the last two completed classes, and adds no brackets when there are none.
  const recalled = callbacks.length ? `（${callbacks.slice(-2).join("；")}）` : "";
  // Best and worst night both quote scores, so they are left out altogether where the plan hides
  // them.
  const namesScores = !planBlocksNow("sleepScorePrimary");
  // The order of the spreads matters: shortageOf must stay last to win over the fields above. With
  // short nights and a latency of 45, the latency bottleneck gives way to duration with a fixed
  // bedtime; a null result changes nothing.
  return {
    id: `ep6_${nightDate}`,
    nightDate,
    season: 1,
    episodeIndex: 6,
    branch,
    pattern,
    patternLabel: PATTERN_LABELS[pattern],
    shapeOneLiner: PATTERN_SHAPES[pattern],
    bottleneckDimension: dimension,
    bottleneckLabel: DIMENSION_LABELS[dimension],
    bottleneckEvidence: dimensionEvidence(dimension, stats) ?? "",
    ...(namesScores && stats.best && { bestNight: bestNight(stats.best) }),
    ...(namesScores && stats.worst && { worstNight: worstNight(stats.worst) }),
    lever,
    leverLabel: leverInstruction(lever),
    leverRationale: `拖后腿的是${DIMENSION_LABELS[dimension]}；本周只动这一件事。${recalled}`,
    ...verificationOf(lever, dimension, stats),
    verificationWindowNights: WINDOW_NIGHTS,
    priorEpisodeCallbacks: callbacks,
    pendingActivation,
    ...shortageOf(stats),
  };
}
