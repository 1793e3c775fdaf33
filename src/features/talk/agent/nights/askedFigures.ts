import { mean } from "@/core/mean";
import { bedtimeMinute, clockText, isSelfReported, wakeMinute } from "@/features/mind/insights/advice/figures";
import { formatBedtimeLabel } from "@/features/nights/sleep/checkInOptions";
import { hasToldStages, sleepClockDifference } from "@/features/nights/sleep/nightAnalysis";
import { sleepNightToRecord } from "@/features/nights/sleep/sleepRecords";
import type { SleepNight } from "@/features/nights/sleep/types";
import { formatMeasuredMinutes } from "@/features/nights/sleepWording/format";
import { FIGURE_NAMES, type NightFigure, readNightFigures } from "./nightFigures";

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
  // Devices tell it as they measure it, and never of a night.
  oxygen: () => undefined,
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
    .map((figure) => FIGURE_NAMES[figure])
    .join("、");

const ASKS_SHARE = /百分|占|比例|几成|%/;
/** "How much of it was deep sleep?" */
function tellDeepShare(question: string, night: SleepNight): string | undefined {
  if (!ASKS_SHARE.test(question)) return undefined;
  const { metricAvailability, deepRatio } = sleepNightToRecord(night);
  return metricAvailability.deepRatio ? `深睡占${about(night)}${Math.round(deepRatio * 100)}%` : undefined;
}

/** The answer to "when did I fall asleep?" and its like, in plain words; empty where no single figure is asked for. */
export function tellAskedFigures(question: string, night: SleepNight, name: string): string {
  const tell = (figure: NightFigure) => (figure === "deep" && tellDeepShare(question, night)) || TELLS[figure](night);
  const told = readNightFigures(question).flatMap((figure) => tell(figure) ?? []);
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
  score: ({ score }) => score,
  asleep: asleepMinute,
  wokenUp: wakeMinute,
  latency: ({ latencyMinutes }) => latencyMinutes,
  awakenings: ({ awakenings }) => awakenings,
  heartRate: ({ avgHeartRate }) => avgHeartRate || null,
  deep: ({ deepMinutes }) => deepMinutes,
  duration: ({ durationMinutes }) => durationMinutes || null,
};

/** A figure by which nights can be compared; null where it wasn't measured. */
export const measureOf = (figure: NightFigure, night: SleepNight): number | null => VALUES[figure]?.(night) ?? null;

/** "深睡 2小时"; undefined where it wasn't measured. */
export const tellFigure = (figure: NightFigure, night: SleepNight): string | undefined => TELLS[figure](night);

/** What the table of several nights doesn't show. */
const MEANS: readonly [NightFigure, tell: (values: readonly number[]) => string][] = [
  ["asleep", (values) => `平均 ${meanClock(values)} 睡着`],
  ["wokenUp", (values) => `平均 ${meanClock(values)} 醒`],
  ["latency", (values) => `平均躺下 ${Math.round(mean(values))} 分钟后睡着`],
  ["awakenings", (values) => `平均一晚醒 ${Math.round(mean(values) * 10) / 10} 次`],
  ["heartRate", (values) => `平均心率 ${Math.round(mean(values))} 次`],
  ["oxygen", () => ""],
  ["deep", (values) => `平均深睡 ${formatMeasuredMinutes(mean(values))}`],
];

/** "When do I fall asleep on the whole?", of several nights; empty for what their table shows. */
export function tellAskedMeans(question: string, nights: readonly SleepNight[], name: string): string {
  const asked = readNightFigures(question);
  return MEANS.filter(([figure]) => asked.includes(figure))
    .map(([figure, tell]) => {
      const values = nights.flatMap((night) => VALUES[figure]?.(night) ?? []);
      return values.length
        ? `${name}${tell(values)}（${values.length} 晚）。`
        : `${name}${FIGURE_NAMES[figure]}没有测到。`;
    })
    .join("");
}
