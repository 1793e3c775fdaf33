import { rollCivilDays } from "@/core/time";
import { sleepNightToRecord } from "@/features/nights/sleep/sleepRecords";
import type { SleepNight } from "@/features/nights/sleep/types";
import { comparableOf } from "@/features/nights/sleepWording/comparable";
import { buildSleepPeriodStats } from "@/features/nights/sleepWording/sleepSummary";
import type { NightFigure } from "./learnt/labels";
import { nightsOf } from "./nightComparison";
import { differenceOf, isCompared, measureOf, tellDifference, tellTogether } from "./nightFigures";

const WEEK = 7;
const FEWEST = 2;

const ESTIMATED = "这是设备估的，只能看个大概，白天的精神更要紧。";
const FOR_DOCTORS = "各人差很多，正不正常我不能替医生说。比平时一下子变了很多，或者头晕、胸闷，就去看医生。";
const LYING_AWAKE = "老是这样，白天又难受，就去睡眠门诊问问。";

/** What holds for everybody, and whom to ask: never that it is fine. */
export const NORMS: Readonly<Record<NightFigure, string>> = {
  asleep: "几点睡没有标准答案。",
  woke: "几点醒没有标准答案。",
  slept: "多少算够，各人不同。白天老犯困，多半是没睡够，或者没睡好。",
  deep: ESTIMATED,
  light: ESTIMATED,
  rem: ESTIMATED,
  awake: `夜里醒一会儿很常见。${LYING_AWAKE}`,
  times: `夜里醒几次很常见。${LYING_AWAKE}`,
  latency: `躺一会儿才睡着很常见。${LYING_AWAKE}`,
  score: "评分只适合跟自己比，白天的精神更要紧。",
  heart: FOR_DOCTORS,
  snore: "呼噜很响、白天老犯困，或者有人听见你停了气，就去看医生。",
  pauses: "",
  oxygen: FOR_DOCTORS,
  breath: FOR_DOCTORS,
  turns: "",
  moments: "",
  other: "",
};

/** The nights of the week before one that the same device has told. */
function usualNights(night: SleepNight): SleepNight[] {
  const { records } = buildSleepPeriodStats(WEEK, {
    calendarWindow: true,
    endDate: rollCivilDays(night.nightDate, -1),
  });
  const alike = comparableOf([...records, sleepNightToRecord(night)]);
  return nightsOf(records.filter((record) => alike.includes(record)));
}

/** "Is that normal?": his own mean, and what can be said of anybody's. */
export function tellNorm([figure = "score"]: readonly NightFigure[], night: SleepNight): string {
  if (measureOf(figure, night) === null) return "";
  const usual = usualNights(night).filter((other) => measureOf(figure, other) !== null);
  const isTold = usual.length >= FEWEST && isCompared(figure);
  return `${isTold ? `之前${tellTogether(figure, usual)}。` : ""}${NORMS[figure]}`;
}

/** From which difference on a night was worse than others. */
const WORSE: readonly (readonly [figure: NightFigure, difference: number])[] = [
  ["slept", -20],
  ["latency", 10],
  ["times", 1],
  ["awake", 10],
  ["deep", -10],
  ["snore", 10],
  ["asleep", 40],
];
const MOST_TOLD = 3;

/** The cause of a bad night no device knows. */
export const NO_CAUSE = "为什么，设备看不见：咖啡、酒、心事，它都记不到。";

/** "Why?": what was otherwise than in the nights before. */
export function tellWhy(night: SleepNight): string {
  const usual = usualNights(night);
  const told = WORSE.flatMap(([figure, least]) => {
    const sides = [[night], usual.filter((other) => measureOf(figure, other) !== null)];
    const difference = isCompared(figure) && (sides[1]?.length ?? 0) >= FEWEST ? differenceOf(figure, sides) : null;
    const isWorse = difference !== null && difference / least >= 1;
    return isWorse ? (tellDifference(figure, sides) ?? []) : [];
  });
  if (usual.length < FEWEST) return NO_CAUSE;
  const worse = told.slice(0, MOST_TOLD).join("，").replaceAll("平均", "");
  return `跟前几晚平均比，${worse || "没有哪一项差得明显"}。${NO_CAUSE}`;
}
