import { mean } from "@/core/mean";
import { bedtimeMinute, clockText, isSelfReported, wakeMinute } from "@/features/mind/insights/advice/figures";
import { formatBedtimeLabel } from "@/features/nights/sleep/checkInOptions";
import { hasToldStages, sleepClockDifference } from "@/features/nights/sleep/nightAnalysis";
import type { SleepNight } from "@/features/nights/sleep/types";
import { formatMeasuredMinutes } from "@/features/nights/sleepWording/format";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import { type NightFigure, readNightFigures } from "../requests/nightFigures";
import { nightOf } from "./askedNights";

/** What a figure is called where a night hasn't got it. */
const NAMES: Readonly<Record<NightFigure, string>> = {
  latency: "多久睡着",
  wokenUp: "几点醒",
  asleep: "几点睡着",
  awakeFor: "醒了多久",
  awakenings: "醒了几次",
  deep: "深睡",
  light: "浅睡",
  rem: "快速眼动",
  score: "评分",
  heartRate: "心率",
  breathRate: "呼吸",
  snore: "打呼",
  duration: "睡了多久",
};

const isOfPhone = ({ primarySource }: SleepNight): boolean => primarySource === "phone_motion";

/** A phone is laid down before somebody sleeps, and only one that felt him move knows when he did. */
function asleepMinute(night: SleepNight): number | null {
  const laidDown = bedtimeMinute(night);
  if (laidDown === null || !isOfPhone(night)) return laidDown;
  return night.latencyMinutes === undefined ? null : laidDown + night.latencyMinutes;
}

/** Hours that the user typed in stay in the note of the night: "23:30 睡，07:00 醒". */
const noted = ({ userNote = "" }: SleepNight, what: string): string | undefined =>
  new RegExp(`(\\d\\d:\\d\\d) ${what}`).exec(userNote)?.[1];

function tellAsleep(night: SleepNight): string | undefined {
  const minute = asleepMinute(night);
  if (minute !== null) return `${clockText(minute)} 睡着`;
  const typed = noted(night, "睡");
  if (typed) return `你记的是 ${typed} 睡`;
  if (night.bedtimeBucket) return `你打卡说 ${formatBedtimeLabel(night.bedtimeBucket)}睡下`;
  const laidDown = bedtimeMinute(night);
  return laidDown === null ? undefined : `手机从 ${clockText(laidDown)} 开始记，几点睡着它分不出来`;
}

function tellWokenUp(night: SleepNight): string | undefined {
  const minute = wakeMinute(night);
  if (minute !== null) return isOfPhone(night) ? `手机记到 ${clockText(minute)}` : `${clockText(minute)} 醒`;
  const typed = noted(night, "醒");
  return typed && `你记的是 ${typed} 醒`;
}

const known = (value: number | undefined, tell: (value: number) => string): string | undefined =>
  value !== undefined && Number.isFinite(value) ? tell(value) : undefined;

/** The user's own figures are estimates, and the stages beside the deep one are only reckoned from it. */
const about = (night: SleepNight) => (isSelfReported(night) ? "约 " : " ");
const measured = (night: SleepNight): Partial<SleepNight> => (isSelfReported(night) ? {} : night);

const TELLS: Readonly<Record<NightFigure, (night: SleepNight) => string | undefined>> = {
  latency: ({ latencyMinutes }) => known(latencyMinutes, (minutes) => `躺下 ${minutes} 分钟后睡着`),
  wokenUp: tellWokenUp,
  asleep: tellAsleep,
  awakeFor: ({ awakeMinutes }) => known(awakeMinutes, (minutes) => `中间醒着 ${formatMeasuredMinutes(minutes)}`),
  awakenings: ({ awakenings }) => known(awakenings, (times) => (times ? `醒了 ${times} 次` : "中间没有醒")),
  deep: (night) => known(night.deepMinutes, (minutes) => `深睡${about(night)}${formatMeasuredMinutes(minutes)}`),
  light: (night) => known(measured(night).lightMinutes, (minutes) => `浅睡 ${formatMeasuredMinutes(minutes)}`),
  rem: (night) => known(measured(night).remMinutes, (minutes) => `快速眼动 ${formatMeasuredMinutes(minutes)}`),
  score: (night) => known(night.score, (score) => `评分${about(night)}${score} 分`),
  heartRate: ({ avgHeartRate }) => known(avgHeartRate || undefined, (rate) => `平均心率 ${Math.round(rate)} 次`),
  breathRate: ({ avgBreathRate }) =>
    known(avgBreathRate || undefined, (rate) => `平均每分钟呼吸 ${Math.round(rate)} 次`),
  snore: ({ snoreMinutes }) =>
    known(snoreMinutes, (minutes) => (minutes ? `打呼 ${formatMeasuredMinutes(minutes)}` : "没有听到打呼")),
  duration: (night) =>
    known(night.durationMinutes || undefined, (minutes) =>
      isOfPhone(night) && !hasToldStages(night)
        ? `手机记了 ${formatMeasuredMinutes(minutes)}，当中睡了多久它分不出来`
        : `睡了${about(night)}${formatMeasuredMinutes(minutes)}`,
    ),
};

/** What is asked of a night that nobody knows: "醒了几次、深睡". */
export const nameUnknown = (question: string, night: SleepNight): string =>
  readNightFigures(question)
    .filter((figure) => TELLS[figure](night) === undefined)
    .map((figure) => NAMES[figure])
    .join("、");

/** The answer to "when did I fall asleep?" and its like, in plain words; empty where no single figure is asked for. */
export function tellAskedFigures(question: string, night: SleepNight, name: string): string {
  const told = readNightFigures(question).flatMap((figure) => TELLS[figure](night) ?? []);
  const unknown = nameUnknown(question, night);
  const missing = unknown && `${told.length ? "" : name}${unknown}没有测到。`;
  const facts = told.join("，");
  return (facts && `${name}${/^\d/.test(facts) ? " " : ""}${facts}。`) + missing;
}

/** 23:50 and 00:10 have midnight between them, not noon. */
function meanClock(minutes: readonly number[]): string {
  const [first = 0] = minutes;
  return clockText(first + mean(minutes.map((minute) => sleepClockDifference(minute, first))));
}

const VALUES: Partial<Record<NightFigure, (night: SleepNight) => number | null | undefined>> = {
  asleep: asleepMinute,
  wokenUp: wakeMinute,
  latency: ({ latencyMinutes }) => latencyMinutes,
  awakenings: ({ awakenings }) => awakenings,
  heartRate: ({ avgHeartRate }) => avgHeartRate || null,
  deep: ({ deepMinutes }) => deepMinutes,
  duration: ({ durationMinutes }) => durationMinutes || null,
};

/** What the table of several nights doesn't show. */
const MEANS: readonly [NightFigure, tell: (values: readonly number[]) => string][] = [
  ["asleep", (values) => `平均 ${meanClock(values)} 睡着`],
  ["wokenUp", (values) => `平均 ${meanClock(values)} 醒`],
  ["latency", (values) => `平均躺下 ${Math.round(mean(values))} 分钟后睡着`],
  ["awakenings", (values) => `平均一晚醒 ${Math.round(mean(values) * 10) / 10} 次`],
  ["heartRate", (values) => `平均心率 ${Math.round(mean(values))} 次`],
];

/** "When do I fall asleep on the whole?", of several nights; empty for what their table shows. */
export function tellAskedMeans(question: string, nights: readonly SleepNight[], name: string): string {
  const asked = readNightFigures(question);
  return MEANS.filter(([figure]) => asked.includes(figure))
    .map(([figure, tell]) => {
      const values = nights.flatMap((night) => VALUES[figure]?.(night) ?? []);
      return values.length ? `${name}${tell(values)}（${values.length} 晚）。` : `${name}${NAMES[figure]}没有测到。`;
    })
    .join("");
}

/** "On which night did I sleep least?" */
const FURTHEST: readonly [NightFigure, asks: RegExp, isMost: boolean, name: string][] = [
  ["deep", /深睡\S*[多长久高]/, true, "深睡最多"],
  ["deep", /深睡\S*[少短低]/, false, "深睡最少"],
  ["awakenings", /醒\S*[多勤]/, true, "夜里醒得最多"],
  ["awakenings", /醒\S*少/, false, "夜里醒得最少"],
  ["asleep", /[睡困]\S{0,3}晚(?!上)/, true, "睡得最晚"],
  ["asleep", /[睡困]\S{0,3}早(?!上)/, false, "睡得最早"],
  ["duration", /[睡困]\S{0,3}[多长久]/, true, "睡得最久"],
  ["duration", /[睡困]\S{0,3}[少短]/, false, "睡得最少"],
];

const NOON = 12 * 60;

/** Names the night that somebody looks for by one of its figures; empty for all other questions. */
export function tellFurthestNight(question: string, nights: readonly SleepNight[]): string {
  const [figure, , isMost, name] =
    (/哪一?[天晚夜宿]/.test(question) && FURTHEST.find(([, asks]) => asks.test(question))) || [];
  // In the programme the diary counts: lengths are then not compared.
  if (!figure || (figure === "duration" && planBlocksNow("weeklyDurationNarrative"))) return "";
  const rank = (value: number) => {
    // An evening begins at noon: one in the morning is later than eleven at night.
    const amount = figure === "asleep" ? (value + NOON) % (2 * NOON) : value;
    return isMost ? -amount : amount;
  };
  const [first] = nights
    .flatMap((night) => {
      const value = VALUES[figure]?.(night) ?? null;
      return value === null ? [] : [{ night, rank: rank(value) }];
    })
    .toSorted((one, other) => one.rank - other.rank);
  return first ? `${name}的是${nightOf(first.night.nightDate)}，${TELLS[figure](first.night)}。` : "";
}
