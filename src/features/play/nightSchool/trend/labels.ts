/*
 * Holds the wording for patterns, dimensions and levers, and picks the instruction that belongs to
 * a lever. The tables are complete records over their unions, so a new pattern, dimension or lever
 * won't compile until it has its texts here. The instruction for fixed_bedtime is the one that
 * also depends on the plan mode.
 */
import { planBedTime } from "@/features/user/planMode/planCalendar";
import { currentPlanMode } from "@/features/user/planMode/planMode";
import { planBlocks } from "@/features/user/planMode/planPolicy";
import type { TrendDimension, TrendLever, TrendPattern } from "../trendTypes";

/** In the order in which they are offered as wrong answers. */
export const PATTERN_LABELS: Readonly<Record<TrendPattern, string>> = {
  insufficient_data: "样本积累中",
  steady: "规律稳定",
  weekend_effect: "周末效应",
  rollercoaster: "分数过山车",
  slipping: "逐日滑落",
  sprint_crash: "硬撑—崩塌—回血",
  early_night: "早睡红利",
};

export const PATTERN_SHAPES: Readonly<Record<TrendPattern, string>> = {
  insufficient_data: "记录仍在积累，暂不把短样本判断成稳定模式",
  steady: "整体平稳，波动不大——适合找「微调杠杆」",
  weekend_effect: "工作日硬撑、周末崩盘，不是整体睡眠差",
  rollercoaster: "分数上蹿下跳，像过山车——要找触发点",
  slipping: "一晚比一晚难睡，像在慢慢滑落",
  sprint_crash: "硬撑几天 → 崩一晚 → 回血，身体在替你做决定",
  early_night: "前一晚睡得好，第二天明显更顺",
};

export const DIMENSION_LABELS: Readonly<Record<TrendDimension, string>> = {
  score: "综合评分",
  duration: "总睡眠时长",
  deep_ratio: "深睡占比",
  latency: "入睡潜伏期",
  awakenings: "夜醒次数",
  bedtime_regularity: "入睡时间波动",
};

/**
 * Short names for the lever options. The card's leverLabel carries the longer instruction instead.
 */
export const LEVER_LABELS: Readonly<Record<TrendLever, string>> = {
  fixed_bedtime: "固定关灯时刻",
  breath_before_sleep: "睡前 5 分钟呼吸",
  no_phone_in_bed: "床只用来睡觉",
  sound_masking: "助眠白噪音",
  wake_protocol: "夜醒不焦虑协议",
  morning_light_anchor: "早晨光照锚点",
  keep_monitoring: "先记录，暂不改习惯",
};

/**
 * The fixed_bedtime text holds only while the plan leaves the default schedule alone. With a plan
 * whose earliest bed time is 00:30, leverInstruction names 00:30 and not 23:30.
 */
const INSTRUCTIONS: Readonly<Record<TrendLever, string>> = {
  fixed_bedtime: "工作日 23:30 关灯（周末 ±30 分钟）",
  breath_before_sleep: "脑子转时先做 5 分钟呼吸，不跟念头辩论",
  no_phone_in_bed: "床只用来睡觉，手机留在外面",
  sound_masking: "用白噪音盖住环境杂音",
  wake_protocol: "夜醒后不立刻看时间，来找Velmo说一句",
  morning_light_anchor: "醒后 30 分钟内接触自然光",
  keep_monitoring: "先保持监测，只记录不改",
};

/** Nobody in the sleep programme is sent to bed before his own time. */
export const leverInstruction = (lever: TrendLever, mode = currentPlanMode()): string =>
  lever === "fixed_bedtime" && planBlocks("nightSchoolDefaultSchedule", mode)
    ? `照计划来，${planBedTime(mode).time} 以后困了再关灯`
    : INSTRUCTIONS[lever];
