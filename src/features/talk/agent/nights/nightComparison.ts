import { rollCivilDays } from "@/core/time";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { formatNightDateLabel } from "@/features/nights/sleep/nightDate";
import { formatMeasuredMinutes } from "@/features/nights/sleepWording/format";
import { averageText, buildSleepPeriodStats, type SleepPeriodStats } from "@/features/nights/sleepWording/sleepSummary";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import type { NightPeriod, ToolAnswer } from "../agentTypes";
import type { Trouble } from "./askedNights";

const FIGURES = [
  ["评分", "score"],
  ["时长", "duration"],
  ["深睡", "deepRatio"],
] as const;

const isSingle = ({ days, periodName }: NightPeriod) => days === 1 && !periodName;

function nameOf(nights: NightPeriod): string {
  const { days, endDate, periodName } = nights;
  if (!isSingle(nights)) return periodName ?? `过去 ${days} 天`;
  return endDate === getLastNightDate() ? "昨夜" : `${formatNightDateLabel(rollCivilDays(endDate, -1))}晚上`;
}

/** What the scores and lengths say of two periods; nothing where one of them has none. */
function tellDifference([one, other]: readonly SleepPeriodStats[]): string {
  if (!one || !other) return "";
  const areKnown = (metric: "score" | "duration") => [one, other].every(({ records }) => averageText(records, metric));
  const points = one.avgScore - other.avgScore;
  const minutes = Math.round((one.avgDuration - other.avgDuration) * 60);
  const told: string[] = [];
  if (areKnown("score") && points)
    told.push(`${one.name}的评分比${other.name}${points > 0 ? "高" : "低"} ${Math.abs(points)} 分`);
  else if (areKnown("score")) told.push(`${one.name}和${other.name}评分持平`);
  if (areKnown("duration") && minutes && !planBlocksNow("weeklyDurationNarrative")) {
    const names = told.length ? "" : `${one.name}比${other.name}`;
    const mean = one.days > 1 ? "平均" : "";
    told.push(`${names}${mean}${minutes > 0 ? "多" : "少"}睡 ${formatMeasuredMinutes(Math.abs(minutes))}`);
  }
  return told.length ? `${told.join("，")}。` : "";
}

/** Two nights, or stretches of nights, beside each other; a trouble when one of them has no records. */
export function compareNights(one: NightPeriod, other: NightPeriod, source: string): ToolAnswer | Trouble {
  const sides = [one, other].map((side) =>
    buildSleepPeriodStats(side.days, { calendarWindow: true, endDate: side.endDate, name: nameOf(side) }),
  );
  const empty = sides.find(({ records }) => !records.length);
  if (empty) {
    const message = `${empty.name}没有记录`;
    return [`${message}，比不了。`, message, "说「最近7天怎么样」看看有记录的几晚"];
  }
  const areSingle = isSingle(one) && isSingle(other);
  const mean = areSingle ? "" : "平均";
  // In the programme the diary counts: lengths are then not compared.
  const figures = FIGURES.filter(([, metric]) => metric !== "duration" || !planBlocksNow("weeklyDurationNarrative"));
  const rows = figures
    .map(([label, metric]) => [mean + label, ...sides.map(({ records }) => averageText(records, metric) ?? "—")])
    .filter(([, ...cells]) => cells.some((cell) => cell !== "—"));
  const told = sides.map(({ name, records }, side) => {
    const known = rows.flatMap(([label, ...cells]) => (cells[side] === "—" ? [] : `${label} ${cells[side]}`));
    const count = areSingle ? [] : [`${records.length} 晚有记录`];
    return `${name}：${[...count, ...known].join("，") || "没有测到的数据"}。`;
  });
  const names = sides.map(({ name }) => name);
  return {
    summary: tellDifference(sides) + told.join(""),
    payload: {
      kind: "table",
      title: names.join("和"),
      columns: ["", ...names],
      rows: [...(areSingle ? [] : [["记录", ...sides.map(({ records }) => `${records.length} 晚`)]]), ...rows],
      source,
    },
    followUpChips: ["最近7天怎么样", "昨晚怎么样"],
  };
}
