/*
 * Builds the sleep report from the stored nights: tables, averages, observations and advice for
 * the user, and a plain block of facts for the AI. Period statistics come first, the weekly
 * narrative is made from their records, and the sections are put together from both. Without a
 * narrative there are no sections, so a caller must look at narrative before it uses the model.
 * The tool checks for enough data before building, and again once the narrative is known.
 */
import {
  generateWeeklyNarrative,
  type WeeklyNarrative,
  type WeekPattern,
} from "@/features/mind/insights/weeklyNarrative";
import { buildConsumptionSleepState } from "@/features/nights/sleep/consumptionState";
import { hasMorningCheckInToday } from "@/features/nights/sleep/morningCheckIn";
import type { SleepRecord } from "@/features/nights/sleep/types";
import { buildSleepSafetyContext, isSubjectiveEstimateNote } from "@/features/nights/sleepSafety/sleepSafety";
import { formatSleepDuration } from "@/features/nights/sleepWording/sleepDuration";
import {
  buildLastNightSummary,
  buildSleepPeriodStats,
  type SleepPeriodStats,
} from "@/features/nights/sleepWording/sleepSummary";
import { getOneLiner, getWeatherMeta } from "@/features/nights/sleepWording/sleepWeather";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import type { AgentTool, ReportSection } from "../agentTypes";
import { nightCells, percent, problem } from "./sleepTools";

const PATTERNS: Record<WeekPattern, string> = {
  insufficient_data: "样本积累中",
  steady: "时长波动较小",
  slipping: "逐日滑落",
  weekend_effect: "周末效应",
  rollercoaster: "分数过山车",
};

export interface SleepReportModel {
  sections: ReportSection[];
  stats: SleepPeriodStats;
  narrative: WeeklyNarrative | null;
  templateSummary: string;
}

/**
 * An empty list gives 0 rather than NaN, because its length of 0 is replaced by a divisor of 1.
 */
const mean = (values: number[]) => values.reduce((sum, value) => sum + value, 0) / (values.length || 1);

/**
 * Durations are kept in hours and this context wants minutes: 7.5 hours go in as 450. Both the
 * advice and the AI's facts take their judgement from here, so the two rest on the same input.
 */
export const safetyOf = (records: SleepRecord[]) =>
  buildSleepSafetyContext(
    records.map(({ duration, note }) => ({
      durationMinutes: duration * 60,
      subjectiveEstimated: isSubjectiveEstimateNote(note),
    })),
  );

/** Averages over what was measured: a night without a score is not a night of zero. */
function averages(records: SleepRecord[]) {
  // Filters for one metric at a time, so a night with a duration but no score still counts towards
  // the average duration. With nothing measured the answer is undefined, which must stay apart
  // from a real average of 0.
  const of = (metric: "score" | "duration" | "deepRatio") => {
    const values = records.filter(({ metricAvailability }) => metricAvailability[metric]).map((night) => night[metric]);
    return values.length ? mean(values) : undefined;
  };
  const [score, duration, deepRatio] = [of("score"), of("duration"), of("deepRatio")];
  // deepRatio stays a raw fraction beside its printed form, because advice compares it with 0.24.
  // An unmeasured score or deep share prints as a dash, while an unmeasured duration is formatted
  // as 0.
  return {
    deepRatio,
    score: score === undefined ? "—" : String(Math.round(score)),
    duration: formatSleepDuration(duration ?? 0),
    deep: deepRatio === undefined ? "—" : percent(deepRatio),
  };
}

function observations(narrative: WeeklyNarrative, { records, trendVsPrior }: SleepPeriodStats): string[] {
  const { score, duration, deep } = averages(records);
  const { record } = buildLastNightSummary();
  // Optional lines are written as conditions that can leave null, false or undefined in the list;
  // the filter at the end keeps only non-empty strings. A trend of -4 is negated for the text,
  // which then says lower by 4.
  const lines = [
    `本周均分 ${score}，平均睡 ${duration}，深睡约 ${deep}。`,
    `模式识别：${PATTERNS[narrative.pattern]} — ${narrative.headline}`,
    narrative.keyObservation,
    narrative.patternWarning,
    trendVsPrior !== null &&
      (trendVsPrior >= 0
        ? `对比前一段，均分高约 ${trendVsPrior} 分。`
        : `对比前一段，均分低约 ${-trendVsPrior} 分，值得留意。`),
    record && `昨夜：${getWeatherMeta(record).headline}。${getOneLiner(record)}`,
  ];
  return lines.filter((line) => typeof line === "string" && line !== "") as string[];
}

function advice(narrative: WeeklyNarrative, records: SleepRecord[]): string[] {
  const { healthAdequacy, statisticalStability } = safetyOf(records);
  const { deepRatio } = averages(records);
  // An unrecorded latency counts as 30 minutes and unrecorded awakenings as 1, both below their
  // limits, so gaps alone never bring up these lines. Latencies of 60, missing and missing average
  // (60 + 30 + 30) / 3 = 40, which is over 35 and does.
  const lines = [
    deepRatio !== undefined && deepRatio < 0.24 && "深睡偏少：试试固定上床时间，睡前 30 分钟少碰屏幕。",
    mean(records.map(({ latency = 30 }) => latency)) > 35 && "入睡偏慢：478 呼吸或助眠音律可能有帮助。",
    mean(records.map(({ awakenings = 1 }) => awakenings)) >= 2.5 && "夜醒偏多：留意室温与光线，睡前少饮茶咖啡。",
    narrative.streak.type === "late" && `近 ${narrative.streak.count} 晚入睡偏晚，身体在等一个更确定的「该睡了」信号。`,
  ].filter((line) => line !== false);
  // Too little sleep outranks the other advice, so its line is put at the front. The cheerful line
  // appears only when duration is adequate and nothing else was found.
  if (healthAdequacy !== "adequate") {
    // The plan's block is asked before the stability, so that a user on a plan is not measured
    // against 7 hours.
    const first = planBlocksNow("durationAdviceCopy")
      ? "计划期间不按 7 小时评价，重点看入睡用时和起床时间是否稳定。"
      : statisticalStability === "stable"
        ? "时长波动虽小，但属于稳定地不足；先逐步把每晚总时长拉向 7 小时。"
        : "当前总睡眠时长不足，优先拉长时长，再评价深睡等阶段结构。";
    lines.unshift(first);
  } else if (!lines.length) lines.push("整体节奏不错，保持现在的睡前仪式就好。");
  if (records.length < 5) lines.push("再多记录几晚，Velmo能给你更准的周报解读。");
  return lines;
}

/**
 * Adds latency and awakenings to the four shared cells; the order must match the six columns of
 * the detail table.
 */
const detailCells = (record: SleepRecord) => [
  ...nightCells(record),
  record.latency === undefined ? "—" : `${record.latency}分`,
  record.awakenings === undefined ? "—" : `${record.awakenings}次`,
];

export function buildSleepReportSections(days = 7): SleepReportModel {
  const stats = buildSleepPeriodStats(days);
  const { records } = stats;
  const narrative = generateWeeklyNarrative(records);
  // Stats are still returned here, so the caller gets the same shape, with the explanation in
  // templateSummary.
  if (!narrative) {
    const templateSummary = "还没有足够的睡眠记录。完成晨间打卡或同步戒指，连载就会开始。";
    return { sections: [], stats, narrative, templateSummary };
  }
  const { score, duration, deep } = averages(records);
  const { bestNight: best, worstNight: worst } = narrative;
  const heading = (text: string): ReportSection => ({ type: "heading", text });
  const sections: ReportSection[] = [
    {
      type: "metrics",
      items: [
        { label: "均分", value: score },
        { label: "均时长", value: duration },
        { label: "均深睡", value: deep },
        { label: "记录", value: `${records.length} 晚` },
      ],
    },
    heading("近一周明细"),
    { type: "table", columns: ["日期", "评分", "时长", "深睡", "入睡", "觉醒"], rows: records.map(detailCells) },
    heading("Velmo解读"),
    { type: "paragraph", text: narrative.body },
    { type: "bullets", items: observations(narrative, stats) },
    heading("本周亮点与低谷"),
    {
      type: "table",
      title: "最佳 / 最低",
      columns: ["类型", "日期", "指标", "数值"],
      rows: [
        ["最佳", best.day, best.metric, best.value],
        ["最低", worst.day, worst.metric, worst.value],
      ],
    },
    heading("温柔建议"),
    { type: "bullets", items: advice(narrative, records) },
  ];
  const templateSummary = `为你整理了近 ${records.length} 晚睡眠报告：均分 ${score}，模式「${PATTERNS[narrative.pattern]}」。`;
  return { sections, stats, narrative, templateSummary };
}

/** What the AI is told of the week when it writes about it. */
export function buildSleepReportFactsBlock({ records }: SleepPeriodStats, narrative: WeeklyNarrative): string {
  const { score, duration, deep } = averages(records);
  const { bestNight: best, worstNight: worst } = narrative;
  // The safety disclosure leads the block, ahead of the averages. Empty entries, such as a missing
  // pattern warning, are filtered out before joining so they leave no blank lines.
  return [
    safetyOf(records).factsDisclosure,
    `近${records.length}晚均分${score}, 均时长${duration}, 均深睡${deep}`,
    `模式: ${PATTERNS[narrative.pattern]} / ${narrative.headline}`,
    narrative.keyObservation,
    narrative.patternWarning,
    "逐晚:",
    ...records.map((record) => {
      // Taken by position, so a changed order in nightCells would put values under the wrong words
      // here.
      const [date, nightScore, slept, deepShare] = nightCells(record);
      const { latency = "—", awakenings = "—" } = record;
      return `${date}: 评分${nightScore}, ${slept}, 深睡${deepShare}, 入睡${latency}分, 觉醒${awakenings}次`;
    }),
    `最佳: ${best.day} ${best.value}`,
    `最低: ${worst.day} ${worst.value}`,
  ]
    .filter(Boolean)
    .join("\n");
}

/**
 * Counts the whole history, not the period asked for. The report tool can therefore pass this
 * check and still get no narrative from its shorter span.
 */
export const hasSleepReportData = (): boolean => buildConsumptionSleepState().allRecords.length >= 2;

export const sleepReportTool: AgentTool = {
  id: "sleep.report",
  description: "生成并解读睡眠周报（表格+分析）",
  triggers: ["睡眠报告", "看报告", "解读报告"],
  async run({ days = 7 }) {
    if (!hasSleepReportData()) {
      // The hint depends on today's check-in: whoever has done it is told to keep going, the
      // others are pointed to the check-in or a device.
      const [summary, suggest] = hasMorningCheckInToday()
        ? ["连载才刚开始，再记几晚我就能写完整周报。", "继续每天晨间打卡，3 晚后趋势会更清楚"]
        : ["睡眠故事还没开篇——先完成一次 30 秒晨间打卡，或连接戒指同步。", "说「帮我打卡」或「连接设备」开始第一格"];
      const chips = ["睡眠连载进度", "昨晚怎么样", "帮我连接设备"];
      return problem("sleep.report", summary, "数据不足，无法生成睡眠报告", suggest, chips);
    }
    const { sections, stats, narrative, templateSummary } = buildSleepReportSections(days);
    // Needed besides the first check, since that one looked at all records and this one at the
    // chosen days; it also narrows narrative to non-null.
    if (!narrative) return problem("sleep.report", templateSummary, "暂无足够记录", "多记录几晚后再来看报告");
    return {
      toolId: "sleep.report",
      summary: templateSummary,
      payload: {
        kind: "report",
        title: `睡眠报告 · 近 ${stats.records.length} 晚`,
        sections,
        source: "本地睡眠记录 + 周报引擎",
      },
      followUpChips: ["睡眠连载进度", "我是什么睡眠类型", "最近7天怎么样", "今晚帮我安排"],
    };
  },
};
