import { rollCivilDays } from "@/core/time";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { byNightDate } from "@/features/nights/sleep/nightAnalysis";
import { formatNightDateLabel } from "@/features/nights/sleep/nightDate";
import { getSleepNight } from "@/features/nights/sleep/nightStore";
import { sleepNightToRecord } from "@/features/nights/sleep/sleepRecords";
import type { SleepNight, SleepRecord } from "@/features/nights/sleep/types";
import { comparableOf } from "@/features/nights/sleepWording/comparable";
import { averageText, buildSleepPeriodStats, type SleepPeriodStats } from "@/features/nights/sleepWording/sleepSummary";
import type { NightPeriod, ToolAnswer } from "../agentTypes";
import type { Trouble } from "./askedNights";
import type { NightFigure } from "./learnt/labels";
import { FIGURE_NAMES, isCompared, measureOf, tellDifference } from "./nightFigures";

const SHOWN = [
  ["评分", "score", "score"],
  ["时长", "duration", "slept"],
  ["深睡", "deepRatio", "deep"],
] as const;

const isSingle = ({ days, periodName }: NightPeriod) => days === 1 && !periodName;

function nameOf(nights: NightPeriod): string {
  const { days, endDate, periodName } = nights;
  if (!isSingle(nights)) return periodName ?? `过去 ${days} 天`;
  return endDate === getLastNightDate() ? "昨夜" : `${formatNightDateLabel(rollCivilDays(endDate, -1))}晚上`;
}

export const nightsOf = (records: readonly SleepRecord[]): SleepNight[] =>
  records.flatMap(({ nightDate }) => getSleepNight(nightDate) ?? []);

/** The nights of both sides of which a figure was measured, and by one source. */
function alikeIn(figure: NightFigure, sides: readonly SleepPeriodStats[]) {
  const measured = sides.map(({ records }) =>
    nightsOf(records)
      .filter((night) => measureOf(figure, night) !== null)
      .map(sleepNightToRecord),
  );
  const alike = comparableOf(measured.flat().sort(byNightDate));
  const nights = measured.map((records) => nightsOf(records.filter((record) => alike.includes(record))));
  return { nights, isMixed: measured.every(({ length }) => length) && nights.some(({ length }) => !length) };
}

/**
 * What is asked for, then the score and the length. Where one side has none that the other's could stand beside, `aside` is told of
 * each.
 */
function tellDifferences(sides: readonly SleepPeriodStats[], asked: readonly NightFigure[], aside: string): string {
  const names = sides.map(({ name }) => name);
  const told: string[] = [];
  const unknown: string[] = [];
  for (const figure of new Set<NightFigure>([...asked, "score", "slept"])) {
    if (!isCompared(figure)) continue;
    const { nights, isMixed } = alikeIn(figure, sides);
    if (isMixed) return `${names.join("和")}不是同一个设备记的，高低不好比。${aside}`;
    const difference = tellDifference(figure, nights, told.length ? undefined : names);
    if (difference) told.push(difference);
    else if (asked.includes(figure)) unknown.push(FIGURE_NAMES[figure]);
  }
  const missing = unknown.length ? `${unknown.join("、")}没有都测到。` : "";
  return missing + (told.length ? `${told.join("，")}。` : aside);
}

/** Two nights, or stretches of nights, beside each other; a trouble when one of them has no records. */
export function compareNights(
  one: NightPeriod,
  other: NightPeriod,
  source: string,
  asked: readonly NightFigure[] = [],
): ToolAnswer | Trouble {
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
  const rows = SHOWN.filter(([, , figure]) => isCompared(figure))
    .map(([label, metric, figure]) => {
      // The table tells the same nights as the sentence above it.
      const { nights, isMixed } = alikeIn(figure, sides);
      const compared = isMixed ? sides.map(({ records }) => records) : nights.map((one) => one.map(sleepNightToRecord));
      return [mean + label, ...compared.map((records) => averageText(records, metric) ?? "—")];
    })
    .filter(([, ...cells]) => cells.some((cell) => cell !== "—"));
  const told = sides.map(({ name, records }, side) => {
    const known = rows.flatMap(([label, ...cells]) => (cells[side] === "—" ? [] : `${label} ${cells[side]}`));
    const count = areSingle ? [] : [`${records.length} 晚有记录`];
    return `${name}：${[...count, ...known].join("，") || "没有测到的数据"}。`;
  });
  const names = sides.map(({ name }) => name);
  return {
    summary: tellDifferences(sides, asked, told.join("")),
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
