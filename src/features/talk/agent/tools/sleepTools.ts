/*
 * Answers questions about stored sleep: last night, the last days, links between tags and sleep,
 * and progress of the sleep diary. The tools read the shared sleep state or the period statistics,
 * leave early with an explanation when data is lacking, and otherwise return a summary with a
 * table or text. The cell, percent and error helpers also serve the sleep report, so a change to
 * them shows there too.
 */
import {
  buildWeekNarrativePresentation,
  buildZeroDataNarrativePresentation,
} from "@/features/mind/insights/rollingWeek";
import { getRecentAttributions } from "@/features/mind/memory/facts/attributionStore";
import { computeCorrelations, getDisplayInsights } from "@/features/mind/memory/facts/tagCorrelations";
import { buildConsumptionSleepState } from "@/features/nights/sleep/consumptionState";
import { hasMorningCheckInToday } from "@/features/nights/sleep/morningCheckIn";
import type { SleepRecord } from "@/features/nights/sleep/types";
import { formatSleepDuration } from "@/features/nights/sleepWording/sleepDuration";
import {
  buildLastNightSummary,
  buildSleepPeriodStats,
  buildSleepSummaryText,
} from "@/features/nights/sleepWording/sleepSummary";
import { loadSleepPersona } from "@/features/user/profile/personaStore";
import type { AgentResult, AgentTool } from "../agentTypes";

const LOCAL = "本地睡眠记录";
/**
 * Takes a fraction, not a percentage: 0.236 becomes 24%.
 */
export const percent = (ratio: number): string => `${Math.round(ratio * 100)}%`;

/** What was not measured is a dash, never a zero. */
export const nightCells = ({ date, score, duration, deepRatio, metricAvailability: has }: SleepRecord): string[] => [
  date,
  has.score ? String(Math.round(score)) : "—",
  has.duration ? formatSleepDuration(duration) : "—",
  has.deepRatio ? percent(deepRatio) : "—",
];

/**
 * An error payload is still an ordinary result: summary is what the user is told, while message
 * and suggest go into the payload. Without followUpChips the field is present but undefined.
 */
export const problem = (
  toolId: string,
  summary: string,
  message: string,
  suggest: string,
  followUpChips?: string[],
): AgentResult => ({ toolId, summary, payload: { kind: "error", message, suggest }, followUpChips });

export const sleepLastNightTool: AgentTool = {
  id: "sleep.last_night",
  description: "查询昨夜睡眠评分、时长、深睡等",
  triggers: ["昨晚", "昨夜", "last night"],
  async run() {
    const { lastNight, targetNightDate, isSubjectiveEstimated } = buildConsumptionSleepState();
    const { record, headline, oneLiner, tableRows } = buildLastNightSummary();
    // A record alone is not enough. The newest night must also carry the date that is expected for
    // last night, or an older night would be presented as last night's.
    if (!record || lastNight?.nightDate !== targetNightDate) {
      return problem(
        "sleep.last_night",
        "还没有昨夜睡眠数据。连接戒指或开启监测，明早我就能帮你看。",
        "暂无昨夜睡眠记录",
        "试试说「帮我连接设备」或今晚开启睡眠监测",
      );
    }
    return {
      toolId: "sleep.last_night",
      summary: `${headline}。${oneLiner}`,
      payload: {
        kind: "table",
        title: `昨夜 · ${headline}`,
        columns: ["日期", "评分", "时长", "深睡", "入睡", "觉醒"],
        rows: tableRows,
        summary: oneLiner,
        source: isSubjectiveEstimated ? `${LOCAL} · 主观估算` : LOCAL,
      },
      followUpChips: ["最近7天怎么样", "今晚帮我安排", "有什么助眠好物"],
    };
  },
};

export const sleepSummaryTool: AgentTool = {
  id: "sleep.summary",
  description: "查询最近 N 天睡眠趋势与均值",
  triggers: ["最近", "趋势", "7天", "一周"],
  async run({ days = 7, explainScores }) {
    // The window is asked for by calendar here, while the sleep report calls the same builder
    // without this option. Keep that in mind when comparing the two for the same number of days.
    const stats = buildSleepPeriodStats(days, { calendarWindow: true });
    const { records } = stats;
    // Stops before the summary text is built, so buildSleepSummaryText is not called for an empty
    // period.
    if (!records.length) {
      return problem(
        "sleep.summary",
        `过去 ${days} 天没有可用的睡眠记录。`,
        `过去 ${days} 天暂无可用记录`,
        "先积累几晚监测数据，再来问我趋势",
      );
    }
    const summary = buildSleepSummaryText(stats, { explainScores });
    return {
      toolId: "sleep.summary",
      summary,
      payload: {
        kind: "table",
        title: `过去 ${days} 天 · ${records.length} 晚有记录`,
        columns: ["日期", "评分", "时长", "深睡"],
        rows: records.map(nightCells),
        summary,
        source: LOCAL,
      },
      followUpChips: ["睡眠连载进度", "昨晚怎么样", "喝咖啡影响深睡吗", "这周睡眠故事"],
    };
  },
};

export const sleepCorrelationTool: AgentTool = {
  id: "sleep.correlation",
  description: "分析归因标签与睡眠的关联",
  triggers: ["影响", "是不是因为", "规律"],
  async run() {
    // Takes the last 14 records, which can reach back further than 14 days when nights are
    // missing. Fewer than 14 are simply all used.
    const records = buildConsumptionSleepState().allRecords.slice(-14);
    const insights = getDisplayInsights(computeCorrelations(records, await getRecentAttributions(14)));
    // The first insight decides everything: without one the user is asked to mark more nights;
    // with one it becomes the summary, while the markdown lists the whole set.
    const [first] = insights;
    if (!first) {
      return {
        toolId: "sleep.correlation",
        summary: "数据还不够多，没法可靠判断规律。多标记几晚「可能原因」，Velmo会帮你找关联。",
        payload: {
          kind: "text",
          markdown: "再多积累几晚睡眠，并在首页标记可能原因（咖啡、运动、焦虑等），我就能告诉你哪些习惯在影响深睡。",
          source: "归因关联分析",
        },
      };
    }
    return {
      toolId: "sleep.correlation",
      summary: first.text,
      payload: {
        kind: "text",
        markdown: ["本周发现：", ...insights.map(({ text }) => `· ${text}`)].join("\n"),
        source: "归因标签 × 睡眠评分",
      },
      followUpChips: ["最近7天怎么样", "今晚帮我安排"],
    };
  },
};

export const sleepDiaryProgressTool: AgentTool = {
  id: "sleep.diary_progress",
  description: "查询睡眠连载日记进度（第几章/归档几晚）",
  triggers: ["连载", "第几章", "归档", "合订本"],
  async run() {
    const { allRecords } = buildConsumptionSleepState();
    // The persona is loaded only when the week's presentation comes back null or undefined. Both
    // builders must offer the fields taken apart below, because the rest of the method does not
    // know which one answered.
    const week =
      buildWeekNarrativePresentation(allRecords) ?? buildZeroDataNarrativePresentation(await loadSleepPersona());
    const { dataNightCount, progressLabel, progressHint, narrative, timeline } = week;
    // The chapter number is the count of nights with data, so 3 nights give chapter 3 and none
    // gives the prologue.
    const chapter = dataNightCount ? `第 ${dataNightCount} 章` : "序章";
    // Two kinds of gap are kept apart: a day without data reads as blank, and a day with data but
    // no score shows a dash.
    const days = timeline.map(
      ({ weekday, date, hasData, score }) => `- ${weekday} ${date} · ${hasData ? `${score ?? "—"}分` : "空白"}`,
    );
    const checkIn = hasMorningCheckInToday() ? "✅ 今日已晨间打卡" : "⏳ 今日尚未打卡，30 秒可补一格";
    return {
      toolId: "sleep.diary_progress",
      summary: `${progressLabel}。${progressHint}`,
      payload: {
        kind: "text",
        markdown: [
          `**睡眠故事 · ${chapter}**`,
          progressLabel,
          "",
          narrative.headline,
          narrative.body,
          "",
          "近 7 日时间轴：",
          ...days,
          "",
          checkIn,
        ].join("\n"),
        source: "睡眠连载日记",
      },
      followUpChips: ["看睡眠报告", "昨晚怎么样", "30秒打卡"],
    };
  },
};
