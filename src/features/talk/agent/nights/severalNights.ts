import { plainText } from "@/core/plainText";
import { nightForAi } from "@/features/mind/memory/facts/nightForAi";
import { formatMoodLabel } from "@/features/nights/sleep/checkInOptions";
import type { SleepRecord } from "@/features/nights/sleep/types";
import { countMoods } from "@/features/nights/sleepWording/checkInAnswers";
import { buildSleepPeriodStats, buildSleepSummaryText, tellSignals } from "@/features/nights/sleepWording/sleepSummary";
import type { NightPeriod, ToolAnswer } from "../agentTypes";
import { tellNoNights, tellSince } from "./askedNights";
import { sortNights, tellAskedOfNights } from "./askedOfNights";
import type { NightFigure } from "./learnt/labels";
import { nightsOf } from "./nightComparison";
import { amountText, FIGURE_NAMES, measureOf } from "./nightFigures";
import { readNightQuestion } from "./nightQuestion";
import { LOCAL, MISSING, nightCells, problem, withoutGaps } from "./nightTables";
import { MOST_NIGHTS } from "./sleepPeriod";

const MOST_ROWS = 31;
/** Each table has these columns. */
const SHOWN: readonly NightFigure[] = ["score", "slept", "deep"];

/** Tells of several nights: what was asked for, or else how they were. The table shows the rest. */
export function tellSeveralNights(
  message: string,
  { days, endDate, periodName = `过去 ${days} 天` }: Partial<NightPeriod> & { days: number },
  explainScores?: boolean,
): ToolAnswer {
  const stats = buildSleepPeriodStats(days, { calendarWindow: true, endDate, name: periodName });
  const { records } = stats;
  if (!records.length) return problem(...tellNoNights(periodName, endDate));
  const nights = nightsOf(records);
  const known = () => nightsOf(buildSleepPeriodStats(MOST_NIGHTS, { calendarWindow: true, endDate }).records);
  const moods = countMoods(nights.map(nightForAi));
  const question = plainText(message);
  const asked = readNightQuestion(question);
  const answer = tellAskedOfNights(asked, question, { nights, known, name: periodName });
  const told =
    answer && !explainScores
      ? answer + tellSignals(records)
      : answer + buildSleepSummaryText(stats, { explainScores }) + (moods && `你打卡时的感受：${moods}。`);
  const summary = told + tellSince({ days, endDate });
  const others = asked.figures.filter((figure) => !SHOWN.includes(figure));
  const row = (record: SleepRecord) => {
    const night = nights.find(({ nightDate }) => nightDate === record.nightDate);
    const figures = others.map((figure) => amountText(figure, night ? measureOf(figure, night) : null));
    const mood = night?.subjectiveMood;
    return [...nightCells(record), ...figures, mood === undefined ? MISSING : formatMoodLabel(mood)];
  };
  return {
    summary,
    payload: {
      kind: "table",
      title: `${periodName} · ${records.length} 晚有记录${records.length > MOST_ROWS ? `，这里是最近 ${MOST_ROWS} 晚` : ""}`,
      ...withoutGaps(
        ["日期", "评分", "时长", "深睡", ...others.map((figure) => FIGURE_NAMES[figure]), "感受"],
        sortNights(question, records.slice(-MOST_ROWS)).map(row),
      ),
      summary,
      source: LOCAL,
    },
    followUpChips: ["睡眠连载进度", "昨晚怎么样", "喝咖啡影响深睡吗", "这周睡眠故事"],
  };
}
