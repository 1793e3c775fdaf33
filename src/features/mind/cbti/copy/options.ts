/*
 * Holds the wording of a six-week sleep plan: questions, answer choices and labels, all in
 * Chinese. Choice lists pair a fixed value with the label shown for it, and `as const` keeps those
 * values as literal types. The label records are typed by their keys, so a new bucket or safety
 * question doesn't compile until it has words here.
 */
import type { AwakeBucket } from "@/features/user/planMode/diaryRules";
import type { SafetyItem } from "@/features/user/planMode/planEntryRules";

export const CBTI_PLAN_NAME = "6 周睡眠节律计划";

export const FREQUENCY_OPTIONS = [
  { value: "lt1", label: "不到 1 晚" },
  { value: "1_2", label: "1–2 晚" },
  { value: "gte3", label: "3 晚以上" },
] as const;

export const DURATION_OPTIONS = [
  { value: "lt1m", label: "不到 1 个月" },
  { value: "1_3m", label: "1–3 个月" },
  { value: "gte3m", label: "3 个月以上" },
] as const;

/**
 * `satisfies` checks each key against SafetyItem yet keeps the literal keys, from which
 * SafetyQuestion is made. A SafetyItem without a question here still compiles.
 */
export const SAFETY_QUESTIONS = [
  { key: "bipolar_epilepsy", text: "有双相情感障碍或癫痫病史" },
  { key: "pregnant", text: "正在怀孕" },
  { key: "apnea", text: "睡觉时大声打鼾并常被憋醒，或已诊断睡眠呼吸暂停但未处理" },
  { key: "shift_or_hazard", text: "需要夜班倒班，或工作需要驾驶、高空作业、操作危险机器" },
  { key: "low_mood", text: "最近两周情绪很低落，或有伤害自己的想法" },
] as const satisfies readonly { key: SafetyItem; text: string }[];
export type SafetyQuestion = (typeof SAFETY_QUESTIONS)[number]["key"];

export const SELF_HARM_OPTION = "有伤害自己的想法";

const TALK_FIRST = "会用温和方式进行，建议先和医生聊聊再开始。";
export const SAFETY_RESULT_COPY: Readonly<Record<SafetyQuestion, string>> = {
  bipolar_epilepsy: TALK_FIRST,
  pregnant: TALK_FIRST,
  apnea: "会用温和方式进行，打鼾憋醒建议先去医院看看。",
  shift_or_hazard: "会用温和方式进行。前两周可能更困，犯困时不开车、不操作危险机器。",
  low_mood: "会用温和方式进行，情绪低落时建议先找医生或心理咨询聊聊。",
};

export const BUCKET_LABELS: Readonly<Record<AwakeBucket, string>> = {
  none: "没有",
  lt15: "不到 15 分钟",
  "15_30": "15–30 分钟",
  "30_60": "半小时到 1 小时",
  "1_2h": "1–2 小时",
  gt2h: "2 小时以上",
};
/**
 * `none` must come after the spread to win: no time awake reads as "很快" when the question is how
 * long falling asleep took.
 */
export const SOL_BUCKET_LABELS: Readonly<Record<AwakeBucket, string>> = { ...BUCKET_LABELS, none: "很快" };

export const SPECIAL_LABELS = {
  sick: "生病",
  travel: "出差",
  alcohol: "喝多",
  childcare: "照顾孩子",
  other: "其它",
} as const;

export const SLEEPINESS_OPTIONS = [
  { value: 0, label: "不困" },
  { value: 1, label: "有点" },
  { value: 2, label: "比较困" },
  { value: 3, label: "很困" },
  { value: 4, label: "撑不住" },
] as const;

export const EXIT_REASONS = [
  { value: "too_hard", label: "太难坚持" },
  { value: "no_time", label: "最近太忙" },
  { value: "better", label: "睡得好多了" },
  { value: "not_helpful", label: "感觉没用" },
  { value: "other", label: "其它" },
] as const;

/** The answers score by their place, from 0. */
export const ISI_SCALE = ["没有", "轻", "中", "重", "很重"] as const;
/**
 * Seven items answered on ISI_SCALE, 0 to 4 each, so a total runs from 0 to 28.
 */
export const ISI_ITEMS = [
  "最近两周，入睡困难的程度",
  "最近两周，夜里醒来、难以再睡着的程度",
  "最近两周，比想起的时间醒得早的程度",
  "对目前睡眠不满意的程度（越不满意，选得越重）",
  "睡眠问题影响白天状态的程度，比如疲倦、专注、记性、心情",
  "在别人看来，睡眠问题影响你生活的明显程度",
  "为目前的睡眠担心或苦恼的程度",
] as const;

export const ESS_SCALE = ["不会打瞌睡", "偶尔", "有时", "经常"] as const;
/**
 * Eight situations with four answers each; counted from 0 to 3, they come to 24 at most.
 */
export const ESS_ITEMS = [
  "坐着看书时",
  "看电视时",
  "在公共场所坐着不动时，比如开会、看电影",
  "坐别人的车，连续坐一个小时",
  "条件允许时，下午躺下休息",
  "坐着和人聊天时",
  "没喝酒，午饭后安静地坐着",
  "自己开车，遇上堵车停几分钟时",
] as const;
