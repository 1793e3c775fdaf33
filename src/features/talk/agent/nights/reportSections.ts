/*
 * Builds the sleep report from the stored nights of a period, along with a plain-text version of
 * the same facts for the AI. Period stats come first, then a narrative made from their records;
 * without a narrative the report is empty but for one sentence. Otherwise averages, nightly
 * tables, observations, highlights and advice are put in order, each leaving out what was not
 * measured. While a programme blocks comparisons, wording about patterns, best and worst nights
 * disappears from both versions, so a new line of that sort needs the same check.
 */
import { rollCivilDays } from "@/core/time";
import {
  generateWeeklyNarrative,
  type WeeklyNarrative,
  type WeekPattern,
} from "@/features/mind/insights/weeklyNarrative";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { liesAwake } from "@/features/nights/sleep/lyingAwake";
import { nightDateToLegacyDate } from "@/features/nights/sleep/nightDate";
import { getSleepNight } from "@/features/nights/sleep/nightStore";
import type { NightDate, SleepRecord } from "@/features/nights/sleep/types";
import { isFarTooLittle, SEE_DOCTOR } from "@/features/nights/sleepSafety/farTooLittle";
import { buildSleepSafetyContextFromRecords } from "@/features/nights/sleepSafety/sleepSafety";
import { hasBreathSignal } from "@/features/nights/sleepWording/breathSignal";
import { countMoods, tellCheckIn } from "@/features/nights/sleepWording/checkInAnswers";
import {
  averageText,
  buildLastNightSummary,
  buildSleepPeriodStats,
  type SleepPeriodStats,
} from "@/features/nights/sleepWording/sleepSummary";
import { isWholeNight } from "@/features/nights/sleepWording/sleepWeather";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import type { ReportSection } from "../agentTypes";
import { nightCells, withoutGaps } from "./nightTables";
import { usual } from "./usual";

const PATTERNS: Record<WeekPattern, string> = {
  insufficient_data: "样本积累中",
  steady: "时长波动较小",
  slipping: "逐日滑落",
  weekend_effect: "周末效应",
  rollercoaster: "时长有波动",
};

/**
 * `narrative` is null exactly when there was too little to tell, and `sections` is then empty;
 * `templateSummary` is filled either way.
 */
export interface SleepReportModel {
  sections: ReportSection[];
  stats: SleepPeriodStats;
  narrative: WeeklyNarrative | null;
  templateSummary: string;
}

/** In the programme the diary counts: lengths and bedtimes are then neither compared nor advised on. */
const comparesLengths = () => !planBlocksNow("weeklyDurationNarrative");

const WEEK = 7;
const ENOUGH_FOR_RHYTHM = 3;
type Texts = readonly (string | false | undefined)[];
/**
 * Lets conditions stand directly in a list of lines: false, undefined and empty strings all drop
 * out.
 */
const known = (texts: Texts): string[] => texts.filter((text): text is string => Boolean(text));
/**
 * The start itself is excluded, which leaves seven nights: if last night was 9 June, the 3rd to
 * the 9th count. One older night is enough to lose the wording 本周.
 */
const isOfThisWeek = (records: readonly SleepRecord[]): boolean => {
  const start = rollCivilDays(getLastNightDate(), -WEEK);
  return records.every(({ nightDate }) => nightDate > start);
};

/**
 * The labels must follow the order of `metrics`. An average that can't be given vanishes with its
 * label, and the others keep theirs, since the index is that of the metric.
 */
const averagesOf = (records: readonly SleepRecord[], labels: [score: string, duration: string, deep: string]) => {
  const metrics = ["score", "duration", "deepRatio"] as const;
  return metrics.flatMap((metric, index) => {
    const value = averageText(records, metric);
    return value === undefined ? [] : { label: labels[index] ?? "", value };
  });
};

/**
 * A night that isn't whole is told without its headline. False or an empty line is dropped by the
 * caller.
 */
function lastNightLine(): string | false {
  const { record, headline, oneLiner } = buildLastNightSummary();
  return (
    record !== null && oneLiner !== "" && (isWholeNight(record) ? `${headline}。${oneLiner}` : `最近一晚：${oneLiner}`)
  );
}

function observations(narrative: WeeklyNarrative, { records, trendVsPrior }: SleepPeriodStats): string[] {
  const means = averagesOf(records, ["均分 ", "平均睡 ", "深睡约 "]).map(({ label, value }) => label + value);
  return known([
    means.length > 0 && `${isOfThisWeek(records) ? "本周" : `这 ${records.length} 晚`}${means.join("，")}。`,
    ...(comparesLengths()
      ? [
          `模式识别：${PATTERNS[narrative.pattern]} — ${narrative.headline}`,
          narrative.keyObservation,
          narrative.patternWarning,
        ]
      : []),
    trendVsPrior !== null &&
      (trendVsPrior === 0
        ? "对比前一段，均分差不多。"
        : trendVsPrior > 0
          ? `对比前一段，均分高约 ${trendVsPrior} 分。`
          : `对比前一段，均分低约 ${-trendVsPrior} 分，值得留意。`),
    lastNightLine(),
  ]);
}

/**
 * The order is one of urgency. Far too little sleep sends the user to a doctor even during a
 * programme; only then does the programme silence the 7-hour goal, and lying awake comes before
 * the plain advice to sleep longer, which could keep such a sleeper in bed still longer.
 */
function durationAdvice(records: SleepRecord[], isAwake: boolean): string | undefined {
  const safety = buildSleepSafetyContextFromRecords(records);
  const { healthAdequacy, statisticalStability, nightCount, averageDurationMinutes } = safety;
  if (healthAdequacy === "adequate" || healthAdequacy === "unknown") return undefined;
  if (isFarTooLittle(nightCount, averageDurationMinutes)) return `${SEE_DOCTOR.title}。${SEE_DOCTOR.text}`;
  if (planBlocksNow("durationAdviceCopy")) return "计划期间不按 7 小时评价，重点看入睡用时和起床时间是否稳定。";
  if (isAwake) return "睡着的时间偏短，躺着醒的时间偏长：困了再上床，起床时间每天差不多。";
  return statisticalStability === "stable"
    ? "时长波动虽小，但属于稳定地不足；先逐步把每晚总时长拉向 7 小时。"
    : "当前总睡眠时长不足，优先拉长时长，再评价深睡等阶段结构。";
}

function advice(narrative: WeeklyNarrative, records: SleepRecord[]): string[] {
  // Passes the values that exist and the number of all nights, so a single slow evening among five
  // does not set the advice.
  const usualOf = (read: (night: SleepRecord) => number | undefined) =>
    usual(
      records.flatMap((night) => read(night) ?? []),
      records.length,
    );
  // `deepRatio` is a number even when unmeasured, so its availability flag must be asked; latency
  // and awakenings are simply undefined then.
  const deep = usualOf((night) => (night.metricAvailability.deepRatio ? night.deepRatio : undefined));
  const latency = usualOf((night) => night.latency);
  const awakenings = usualOf((night) => night.awakenings);
  const signals = records.filter(hasBreathSignal).length;
  // Needs the stored nights rather than the records; dates without a stored night are skipped.
  const isAwake = liesAwake(records.flatMap(({ nightDate }) => getSleepNight(nightDate) ?? []));
  const lines = known([
    signals > 0 && `有 ${signals} 晚记到可疑的呼吸事件，是什么要请医生看，可以把记录带去。`,
    durationAdvice(records, isAwake),
    deep > 0 &&
      deep < 0.24 &&
      `深睡偏少：${comparesLengths() && !isAwake ? "试试固定上床时间，" : ""}睡前 30 分钟少碰屏幕。`,
    latency > 35 && "入睡偏慢：478 呼吸或助眠音律可能有帮助。",
    awakenings >= 2.5 && "夜醒偏多：留意室温与光线，睡前少饮茶咖啡。",
    narrative.streak.type === "late" && `近 ${narrative.streak.count} 晚入睡偏晚，身体在等一个更确定的「该睡了」信号。`,
  ]);
  // Praise needs both no advice and at least three measured lengths. With two good nights the user
  // just hears that more records would help.
  const isGood = !lines.length && narrative.sampleCounts.duration >= ENOUGH_FOR_RHYTHM;
  return known([
    ...lines,
    isGood && "整体节奏不错，保持现在的睡前仪式就好。",
    records.length < 5 && "再多记录几晚，Velmo能给你更准的周报解读。",
  ]);
}

/**
 * Six cells in the order of the table's columns. `tellNight` labels them by position as well, so a
 * new cell must be added in all three places.
 */
const detailCells = (record: SleepRecord) => [
  ...nightCells(record),
  record.latency === undefined ? "—" : `${record.latency}分`,
  record.awakenings === undefined ? "—" : `${record.awakenings}次`,
];

const heading = (text: string): ReportSection => ({ type: "heading", text });

/** The measured figures of each night, and what was answered; of either only what there is. */
function nightTables(records: SleepRecord[]): ReportSection[] {
  // The date is left out of the test, otherwise a night without a single figure would still get a
  // row.
  const cells = records.map(detailCells).filter(([, ...figures]) => figures.some((figure) => figure !== "—"));
  const checkIns = records
    .flatMap(({ nightDate }) => getSleepNight(nightDate) ?? [])
    .filter((night) => tellCheckIn(night) !== "");
  const tables: ReportSection[] = [];
  if (cells.length) {
    tables.push({ type: "table", ...withoutGaps(["日期", "评分", "时长", "深睡", "入睡", "觉醒"], cells) });
  }
  // Check-ins get their own table, marked private, so a night that was only answered still shows
  // up in the report.
  if (checkIns.length) {
    const rows = checkIns.map((night) => [nightDateToLegacyDate(night.nightDate), tellCheckIn(night)]);
    const title = `你的打卡 · ${countMoods(checkIns)}`;
    tables.push({ type: "table", title, columns: ["日期", "回答"], rows, isPrivate: true });
  }
  return tables;
}

function highlights(
  records: SleepRecord[],
  { bestNight: best, worstNight: worst, sampleCounts }: WeeklyNarrative,
): ReportSection[] {
  // With fewer than two lengths there is no best and worst to set apart.
  if (sampleCounts.duration < 2 || !comparesLengths()) return [];
  const rows = [
    ["最佳", best.day, best.metric, best.value],
    ["最低", worst.day, worst.metric, worst.value],
  ];
  const columns = ["类型", "日期", "指标", "数值"];
  return [
    heading(`${isOfThisWeek(records) ? "本周" : ""}亮点与低谷`),
    { type: "table", title: "最佳 / 最低", columns, rows },
  ];
}

/** The latest nights, whenever they were; with an end date, those of the days until then. */
export function buildSleepReportSections(days = WEEK, endDate?: NightDate): SleepReportModel {
  // Without an end date the nights need not be recent, which is why the headings ask
  // `isOfThisWeek` before they speak of a week.
  const stats = buildSleepPeriodStats(days, { calendarWindow: endDate !== undefined, endDate });
  const { records } = stats;
  const narrative = generateWeeklyNarrative(records);
  if (!narrative) {
    const templateSummary = "还没有足够的睡眠记录。完成晨间打卡或同步戒指，连载就会开始。";
    return { sections: [], stats, narrative, templateSummary };
  }
  const nights = { label: "记录", value: `${records.length} 晚` };
  const sections: ReportSection[] = [
    { type: "metrics", items: [...averagesOf(records, ["均分", "均时长", "均深睡"]), nights] },
    heading(isOfThisWeek(records) ? "近一周明细" : "逐晚明细"),
    ...nightTables(records),
    heading("Velmo解读"),
    ...(comparesLengths() ? [{ type: "paragraph", text: narrative.body } as const] : []),
    { type: "bullets", items: observations(narrative, stats) },
    ...highlights(records, narrative),
    heading("温柔建议"),
    { type: "bullets", items: advice(narrative, records) },
  ];
  const score = averageText(records, "score");
  const told = known([score && `均分 ${score}`, comparesLengths() && `模式「${PATTERNS[narrative.pattern]}」`]);
  // The colon comes from the join, so it is missing when neither score nor pattern can be told.
  const templateSummary = `${[`为你整理了近 ${records.length} 晚睡眠报告`, told.join("，")].filter(Boolean).join("：")}。`;
  return { sections, stats, narrative, templateSummary };
}

function tellNight(record: SleepRecord): string {
  const [date, ...figures] = detailCells(record);
  // The length has an empty label because its text explains itself. A night with only a score of
  // 82 and a deep ratio of 0.23 reads 评分82, 深睡23% after the date.
  const labels = ["评分", "", "深睡", "入睡", "觉醒"];
  const told = figures.flatMap((figure, index) => (figure === "—" ? [] : `${labels[index]}${figure}`));
  return `${date}: ${told.join(", ") || "没有测量"}`;
}

/** What the AI is told of the week when it writes about it. */
export function buildSleepReportFactsBlock({ records }: SleepPeriodStats, narrative: WeeklyNarrative): string {
  const { bestNight: best, worstNight: worst, sampleCounts } = narrative;
  const means = averagesOf(records, ["均分", "均时长", "均深睡"]).map(({ label, value }) => label + value);
  // Asked once, so that pattern, best and worst are either all open to the AI or all withheld.
  const isCompared = comparesLengths();
  return known([
    buildSleepSafetyContextFromRecords(records).factsDisclosure,
    means.length > 0 && `近${records.length}晚${means.join(", ")}`,
    ...(isCompared
      ? [
          `模式: ${PATTERNS[narrative.pattern]} / ${narrative.headline}`,
          narrative.keyObservation,
          narrative.patternWarning,
        ]
      : []),
    "逐晚:",
    ...records.map(tellNight),
    isCompared && sampleCounts.duration > 0 && `最佳: ${best.day} ${best.value}`,
    isCompared && sampleCounts.duration > 0 && `最低: ${worst.day} ${worst.value}`,
  ]).join("\n");
}
