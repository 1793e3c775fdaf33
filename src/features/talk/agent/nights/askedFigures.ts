import { bedtimeMinute, clockText, isSelfReported, wakeMinute } from "@/features/mind/insights/advice/figures";
import { formatBedtimeLabel } from "@/features/nights/sleep/checkInOptions";
import { sleepNightToRecord } from "@/features/nights/sleep/sleepRecords";
import type { SleepNight } from "@/features/nights/sleep/types";
import { formatMeasuredMinutes, tellLain } from "@/features/nights/sleepWording/format";
import type { NightFigure, ToldFigure } from "./learnt/labels";
import { asleepMinute, FIGURE_NAMES, isOfPhone } from "./nightFigures";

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

function tellWoke(night: SleepNight): string | undefined {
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
type Tell = (night: SleepNight) => string | undefined;
const TELLS: Readonly<Record<ToldFigure, Tell>> = {
  asleep: tellAsleep,
  woke: tellWoke,
  slept: (night) =>
    tellLain(night) ??
    known(night.durationMinutes || undefined, (minutes) => `睡了${about(night)}${formatMeasuredMinutes(minutes)}`),
  deep: (night) => known(night.deepMinutes, (minutes) => `深睡${about(night)}${formatMeasuredMinutes(minutes)}`),
  light: (night) => known(measured(night).lightMinutes, (minutes) => `浅睡 ${formatMeasuredMinutes(minutes)}`),
  rem: (night) => known(measured(night).remMinutes, (minutes) => `快速眼动 ${formatMeasuredMinutes(minutes)}`),
  awake: ({ awakeMinutes }) => known(awakeMinutes, (minutes) => `中间醒着 ${formatMeasuredMinutes(minutes)}`),
  times: ({ awakenings }) => known(awakenings, (times) => (times ? `醒了 ${times} 次` : "中间没有醒")),
  latency: ({ latencyMinutes }) => known(latencyMinutes, (minutes) => `躺下 ${minutes} 分钟后睡着`),
  score: (night) => known(night.score, (score) => `评分${about(night)}${score} 分`),
  heart: ({ avgHeartRate }) => known(avgHeartRate || undefined, (rate) => `平均心率 ${Math.round(rate)} 次`),
  snore: ({ snoreMinutes }) =>
    known(snoreMinutes, (minutes) => (minutes ? `打呼 ${formatMeasuredMinutes(minutes)}` : "没有听到打呼")),
  breath: ({ avgBreathRate }) => known(avgBreathRate || undefined, (rate) => `平均每分钟呼吸 ${Math.round(rate)} 次`),
};

/** "深睡 2小时"; undefined where it wasn't measured. */
export const tellFigure = (figure: NightFigure, night: SleepNight): string | undefined =>
  (TELLS as Partial<Record<NightFigure, Tell>>)[figure]?.(night);

/** What is asked of a night that nobody knows: "醒了几次、深睡". */
export const nameUnknown = (figures: readonly NightFigure[], night: SleepNight): string =>
  figures
    .filter((figure) => figure !== "pauses" && tellFigure(figure, night) === undefined)
    .map((figure) => FIGURE_NAMES[figure])
    .join("、");

const WHEN_TO_ASK = "有人听见你憋气，或者白天总犯困，就去问问医生。";
/** Whether it was a pause in breathing no device can say, and that it heard none proves nothing. */
export function tellPauses(night: SleepNight | null | undefined): string {
  const { suspectedBreathEvents: events } = night ?? {};
  if (!night || (isSelfReported(night) && !events)) return `没有设备在听，有没有呼吸暂停说不准。${WHEN_TO_ASK}`;
  if (!events) return `没有记到可疑的呼吸事件。没记到不等于没有，设备不一定听得出来。${WHEN_TO_ASK}`;
  return `记到 ${events} 次可疑的呼吸事件。是不是呼吸暂停，只有医生能判断，可以把记录带去。`;
}

const ASKS_SHARE = /百分|占|比例|几成|%/;
/** "How much of it was deep sleep?" */
function tellDeepShare(question: string, night: SleepNight): string | undefined {
  if (!ASKS_SHARE.test(question)) return undefined;
  const { metricAvailability, deepRatio } = sleepNightToRecord(night);
  return metricAvailability.deepRatio ? `深睡占${about(night)}${Math.round(deepRatio * 100)}%` : undefined;
}

/** "The lowest pulse", "the longest stretch of sleep": nobody keeps more of a night than its mean, or the whole. */
const ASKS_EXTREME = /最(?:[高低快慢大小长久])/;
const OF_MEANS: readonly NightFigure[] = ["heart", "breath", "slept"];
export const tellNoExtreme = (figures: readonly NightFigure[], question: string): string => {
  const [extreme] = figures.some((figure) => OF_MEANS.includes(figure)) ? (ASKS_EXTREME.exec(question) ?? []) : [];
  return extreme ? `${extreme}的没有单独记。` : "";
};

/** "When was it that I woke?": only how often is known, or that he didn't. */
function withTimes(figures: readonly NightFigure[], { awakenings }: SleepNight): readonly NightFigure[] {
  if (!figures.includes("moments")) return figures;
  const others = figures.filter((figure) => figure !== "times" && (figure !== "moments" || awakenings !== 0));
  return ["times", ...others];
}

/** The answer to "when did I fall asleep?" and its like, in plain words; empty where no single figure is asked for. */
export function tellAskedFigures(
  asked: readonly NightFigure[],
  question: string,
  night: SleepNight,
  name: string,
): string {
  const figures = withTimes(asked, night);
  const tell = (figure: NightFigure) =>
    (figure === "deep" && tellDeepShare(question, night)) || tellFigure(figure, night);
  const told = figures.flatMap((figure) => tell(figure) ?? []);
  const pauses = figures.includes("pauses") ? `${name}${tellPauses(night)}` : "";
  const missing = nameUnknown(figures, night);
  const unmeasured = missing && `${told.length ? "" : name}${missing}没有测到。`;
  const facts = told.join("，");
  return (
    pauses +
    (facts && `${name}${/^\d/.test(facts) ? " " : ""}${facts}。${tellNoExtreme(figures, question)}`) +
    unmeasured
  );
}
