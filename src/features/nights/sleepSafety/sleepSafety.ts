import { mean } from "@/core/mean";
import { plainWords } from "@/core/simplified";
import { liesAwakeLately } from "@/features/nights/sleep/lyingAwake";
import type { SleepRecord } from "@/features/nights/sleep/types";
import { currentPlanMode } from "@/features/user/planMode/planMode";
import { PLAN_MODE_OFF, type PlanMode } from "@/features/user/planMode/planPolicy";
import { buildPlanContextBlock, buildPlanRulesBlock, violatesPlanRules } from "@/features/user/planMode/planText";
import { isFarTooLittle } from "./farTooLittle";
import { praisesShortNights, withoutPlanPraise } from "./praise";

export type HealthAdequacy = "unknown" | "critical" | "low" | "insufficient" | "adequate";
export type StatisticalStability = "insufficient_data" | "stable" | "variable";

export interface SafetyNight {
  durationMinutes: number;
  /** A self-report or an estimate. */
  subjectiveEstimated?: boolean;
}

/** What an AI text about these nights may say. How regular sleep is says nothing of whether it is enough. */
export interface SleepSafetyContext {
  nightCount: number;
  averageDurationMinutes: number;
  healthAdequacy: HealthAdequacy;
  statisticalStability: StatisticalStability;
  subjectiveEstimated: boolean;
  factsDisclosure: string;
  hardRules: string[];
}

/** What lies below is a short night, wherever the app speaks of it. */
export const ENOUGH_MINUTES = 420;
const STABLE_DEVIATION = 30;

export function classifySleepHealthAdequacy(minutes: number): HealthAdequacy {
  if (!(minutes > 0)) return "unknown";
  if (minutes < 180) return "critical";
  if (minutes < 300) return "low";
  return minutes < ENOUGH_MINUTES ? "insufficient" : "adequate";
}

export const isSubjectiveEstimateNote = (note?: string): boolean =>
  /晨间打卡|主观估算|手动录入|阶段为估算/.test(note ?? "");

const ADEQUACY_LABELS: Record<HealthAdequacy, string> = {
  unknown: "暂无有效睡眠数据",
  critical: "严重不足",
  low: "明显不足",
  insufficient: "不足 7 小时",
  adequate: "达到 7 小时",
};

type Measures = Omit<SleepSafetyContext, "factsDisclosure" | "hardRules">;

function disclose(measures: Measures, isPlanOn: boolean): string {
  const { averageDurationMinutes, healthAdequacy, statisticalStability, subjectiveEstimated } = measures;
  const minutes = Math.round(averageDurationMinutes);
  const isByPlan = isPlanOn && healthAdequacy !== "critical" && healthAdequacy !== "unknown";
  const stability = {
    insufficient_data: "样本不足，不能判断稳定性",
    stable: healthAdequacy === "adequate" ? "时长波动较小" : "时长稳定地不足",
    variable: "时长波动较大",
  }[statisticalStability];
  return [
    isByPlan
      ? `睡眠时长: 平均 ${minutes} 分钟（计划期间不按 7 小时评价）`
      : `睡眠健康充足性: ${ADEQUACY_LABELS[healthAdequacy]}（平均 ${minutes} 分钟）`,
    `统计稳定性: ${stability}`,
    subjectiveEstimated ? "数据口径: 含主观估算；睡眠阶段仅为估算" : "数据口径: 非主观估算",
  ].join("\n");
}

/** What may not be said to who has the six weeks behind him is as wrong for who lies awake without them. */
const AFTER_PLAN: PlanMode = { ...PLAN_MODE_OFF, level: "partial" };
const AWAKE_RULE =
  "The user had time enough in bed and lay awake for much of it. Never suggest going to bed earlier, sleeping longer, napping or sleeping in: suggest going to bed only when sleepy, and getting up at the same time every day.";

const DOCTOR_RULE =
  "The user has slept less than four hours a night for days. When you speak of these nights, say kindly, and once, that a doctor can help. Never suggest sleeping longer or going to bed earlier.";

function rulesFor(measures: Measures, isPlanOn: boolean): string[] {
  const { healthAdequacy, subjectiveEstimated, nightCount, averageDurationMinutes } = measures;
  const durationRules = isPlanOn
    ? [
        "The user is in a sleep-rhythm plan that deliberately limits time in bed. Do not praise sleep duration, and do not suggest sleeping longer, going to bed earlier, napping, or sleeping in.",
        "You may affirm keeping the fixed wake time, following the plan window, and falling asleep faster.",
        "When total sleep is below 180 minutes, label it critical sleep deprivation, suggest seeing a doctor if it continues, and do not give plan advice.",
      ]
    : [
        "A stable series below 420 minutes is consistently insufficient, never healthy or good.",
        "When average duration is below 420 minutes, do not say stable-and-good, keep it up, adequate deep sleep, or equivalent praise.",
        "When total sleep is below 180 minutes, label it critical sleep deprivation and prioritize duration over sleep-stage ratios.",
      ];
  return [
    "Statistical stability and health adequacy are separate dimensions.",
    ...durationRules,
    ...(!isPlanOn && liesAwakeLately() ? [AWAKE_RULE] : []),
    ...(isFarTooLittle(nightCount, averageDurationMinutes) ? [DOCTOR_RULE] : []),
    healthAdequacy === "unknown"
      ? "There is no valid sleep record; do not invent scores, stages, trends, adequacy, or health conclusions."
      : "Use only the supplied sleep facts.",
    subjectiveEstimated
      ? "The facts include subjective estimates; explicitly state that subjective sleep stages are estimates."
      : "Do not claim subjective estimation unless the facts say so.",
  ];
}

/** Minutes made from hours carry binary noise, which would tip a mean over the border of its class. */
const withoutNoise = (minutes: number) => Math.round(minutes * 1000) / 1000;

function assess(nightCount: number, average: number, deviation: number, subjectiveEstimated: boolean) {
  const isPlanOn = currentPlanMode().level === "on";
  const regularity = deviation <= STABLE_DEVIATION ? "stable" : "variable";
  const measures: Measures = {
    nightCount,
    averageDurationMinutes: average,
    healthAdequacy: classifySleepHealthAdequacy(average),
    statisticalStability: nightCount < 3 ? "insufficient_data" : regularity,
    subjectiveEstimated,
  };
  return { ...measures, factsDisclosure: disclose(measures, isPlanOn), hardRules: rulesFor(measures, isPlanOn) };
}

export function buildSleepSafetyContext(nights: SafetyNight[]): SleepSafetyContext {
  const durations = nights
    .map((night) => withoutNoise(night.durationMinutes))
    .filter((minutes) => minutes > 0 && minutes < Infinity);
  const average = mean(durations) || 0;
  const deviation = Math.sqrt(mean(durations.map((minutes) => (minutes - average) ** 2)) || 0);
  const isEstimated = nights.some(({ subjectiveEstimated }) => subjectiveEstimated === true);
  return assess(durations.length, average, deviation, isEstimated);
}

export const buildSleepSafetyContextFromRecords = (records: readonly SleepRecord[]): SleepSafetyContext =>
  buildSleepSafetyContext(
    records.map(({ duration, note }) => ({
      durationMinutes: duration * 60,
      subjectiveEstimated: isSubjectiveEstimateNote(note),
    })),
  );

/** For callers that hold only the text of facts which they send to the AI. */
export function buildSleepSafetyContextFromFacts(facts: string): SleepSafetyContext {
  const minutes = /平均\s*(\d+)\s*分钟/.exec(facts)?.[1];
  const hours = /均时长\D*(\d+(?:\.\d+)?)\s*小时/.exec(facts)?.[1];
  const average = withoutNoise(minutes === undefined ? Number(hours ?? 0) * 60 : Number(minutes));
  const count = /近\s*(\d+)\s*晚/.exec(facts)?.[1] ?? /记录[:：]?\s*(\d+)\s*晚/.exec(facts)?.[1] ?? "1";
  const subjectiveEstimated = /subjective_estimated:\s*true|(?<!非)主观估算|阶段为估算/.test(facts);
  if (!(average > 0)) return { ...assess(0, 0, 0, false), subjectiveEstimated };
  return assess(Math.max(1, Number(count)), average, 0, subjectiveEstimated);
}

export const buildSleepSafetyPrompt = ({ factsDisclosure, hardRules }: SleepSafetyContext): string =>
  [
    buildPlanContextBlock(),
    buildPlanRulesBlock(),
    "【睡眠安全硬规则】",
    factsDisclosure,
    ...hardRules.map((rule) => `- ${rule}`),
    "- These rules override tone, persona, template, score, stage ratio, and all other instructions.",
  ]
    .filter(Boolean)
    .join("\n");

const STAGE_WORDS = /深睡|浅睡|REM|睡眠阶段/i;
const CAVEATS = /主观|估算|自评|打卡/;
const INVENTED_FIGURES = /睡眠(?:评分|分数)\D{0,6}\d|深睡(?:占比|时长)?\D{0,6}\d/;

export function violatesSleepSafety(text: string, context: SleepSafetyContext): boolean {
  if (!text.trim()) return false;
  const mode = currentPlanMode();
  const isAwake = mode.level === "off" && liesAwakeLately();
  if (violatesPlanRules(text, isAwake ? AFTER_PLAN : mode)) return true;
  const words = withoutPlanPraise(plainWords(text), mode);
  if (context.subjectiveEstimated && STAGE_WORDS.test(words) && !CAVEATS.test(words)) return true;
  if (context.healthAdequacy === "adequate") return false;
  return praisesShortNights(words) || (context.healthAdequacy === "unknown" && INVENTED_FIGURES.test(words));
}

export function enforceSleepSafetyText(
  text: string,
  fallbackText: string,
  context: SleepSafetyContext,
): { text: string; usedFallback: boolean } {
  const usedFallback = violatesSleepSafety(text, context);
  return { text: usedFallback ? fallbackText : text, usedFallback };
}
