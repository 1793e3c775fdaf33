/*
 * Rates a sleep record as one of five weathers and puts the night into words. The weather is the
 * worse of two verdicts, one from the length and one from the other metrics, and it picks the
 * headline, colours, question and tags. The one-line sentence doesn't use the weather: it goes
 * down its own ladder of lengths. Both leave out what wasn't measured, follow the plan mode and
 * hold back praise when there is a breath signal.
 */
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import type { NightDate, SleepRecord } from "@/features/nights/sleep/types";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import { VERY_SHORT_SLEEP_MIN } from "@/features/user/planMode/planRules";
import { hasBreathSignal, tellBreathSignal } from "./breathSignal";
import { tellLain } from "./format";
import { nightName } from "./nightName";
import { formatSleepDuration } from "./sleepDuration";

/** Hours. */
const LEAST_OF_NIGHT = 0.25;

/** From worst to best. */
const RANKS = ["storm", "rain", "cloudy", "partly_cloudy", "clear"] as const;
export type SleepWeatherType = (typeof RANKS)[number];

export interface SleepWeatherMeta {
  type: SleepWeatherType;
  emoji: string;
  headline: string;
  subtext: string;
  color: string;
  glowColor: string;
  bgAccent: string;
}

const row = (
  type: SleepWeatherType,
  emoji: string,
  headline: string,
  subtext: string,
  [color, glowColor, bgAccent]: [string, string, string],
): SleepWeatherMeta => ({ type, emoji, headline, subtext, color, glowColor, bgAccent });

export const WEATHER_META: Record<SleepWeatherType, SleepWeatherMeta> = {
  clear: row("clear", "🌊", "昨夜·深海潜水", "✅ 恭喜，你下去了", ["#6C7BFF", "rgba(108,123,255,0.4)", "#0f1535"]),
  partly_cloudy: row("partly_cloudy", "⛅", "昨夜·多云转醒", "睡眠断断续续，像云层间忽隐忽现的月光", [
    "#8B9DFF",
    "rgba(139,157,255,0.35)",
    "#111a30",
  ]),
  cloudy: row("cloudy", "🏖️", "昨夜·浅滩夜航", "你一直在表层漂，没有沉入深海", [
    "#A0B0FF",
    "rgba(160,176,255,0.3)",
    "#14192B",
  ]),
  rain: row("rain", "🌧️", "昨夜·下了一场雨", "辗转反侧也是身体在与你说话", [
    "#C4CDFF",
    "rgba(196,205,255,0.25)",
    "#1a1d30",
  ]),
  storm: row("storm", "⛈️", "昨夜·雷阵雨", "那会儿发生了什么？", ["#E0E4FF", "rgba(224,228,255,0.2)", "#1c1c2e"]),
};

/** The best weather that so short a night can have. In the programme no length is held against a night. */
function durationCap({ duration, metricAvailability }: SleepRecord): SleepWeatherType {
  // An unmeasured length sets no cap, so the other metrics decide alone.
  if (!metricAvailability.duration || planBlocksNow("durationAdviceCopy")) return "clear";
  if (duration < 2.5) return "storm";
  if (duration < 4) return "rain";
  if (duration < 5.5) return "cloudy";
  return duration < 6.5 ? "partly_cloudy" : "clear";
}

/** What was not measured speaks neither for nor against the night. */
function byMetrics(record: SleepRecord): SleepWeatherType {
  // A missing latency or count of awakenings becomes 0, which crosses none of the limits below.
  const { metricAvailability: has, latency = 0, awakenings = 0 } = record;
  // Infinity passes every "less than" test below, so an unmeasured score or deep share can't pull
  // the night down.
  const score = has.score ? record.score : Infinity;
  const deep = has.deepRatio ? record.deepRatio : Infinity;
  // The tests run from worst to best and the first hit wins: a score of 70 with 3 awakenings gets
  // past this line and ends as rain.
  if (awakenings >= 4 || score < 65) return "storm";
  if (latency > 60 || awakenings >= 3 || score < 72) return "rain";
  if (latency > 30 || deep < 0.23 || score < 78 || hasBreathSignal(record)) return "cloudy";
  return latency > 15 || deep < 0.27 || score < 85 ? "partly_cloudy" : "clear";
}

export function getWeatherType(record: SleepRecord): SleepWeatherType {
  // RANKS runs from worst to best, so the smaller index is the worse verdict. Five hours with a
  // score of 90, quick sleep and much deep sleep give cloudy (2) and clear (4), hence cloudy.
  const rank = Math.min(RANKS.indexOf(durationCap(record)), RANKS.indexOf(byMetrics(record)));
  return RANKS[rank] ?? "clear";
}

/** Score, duration and deep sleep were all measured: only such a night has a weather. */
export const isWholeNight = ({ metricAvailability: has }: SleepRecord): boolean =>
  has.score && has.duration && has.deepRatio;

export function getWeatherMeta(record: SleepRecord, lastNight = getLastNightDate()): SleepWeatherMeta {
  const meta = WEATHER_META[getWeatherType(record)];
  // Type and colours still come from the weather worked out above; only the emoji and the words
  // turn neutral.
  if (!isWholeNight(record)) return { ...meta, emoji: "🌙", headline: "睡眠记录", subtext: "部分指标没有测到" };
  if (hasBreathSignal(record)) return { ...meta, emoji: "🌙", headline: "睡眠记录", subtext: "这一晚只记数字" };
  // The headlines in WEATHER_META must contain 昨夜 for this to work: for an older night it is
  // swapped for the date, as in 1月5日那晚·浅滩夜航.
  return { ...meta, headline: meta.headline.replace("昨夜", nightName(record.nightDate, lastNight)) };
}

export const ATTRIBUTION_TAGS = {
  tea: "睡前喝了茶/咖啡",
  exercise: "下午运动过量",
  overtime: "加班到很晚",
  phone: "刷了手机/屏幕",
  stress: "有心事/焦虑",
  late_eat: "睡前吃了东西",
  noise: "环境有噪音",
  warm: "房间太热/太亮",
  nap: "白天睡多了",
  alcohol: "睡前喝了酒",
} as const;
export type AttributionTagId = keyof typeof ATTRIBUTION_TAGS;

export interface AttributionPrompt {
  question: string;
  tags: { id: AttributionTagId; label: string; selected: false }[];
}

const QUESTIONS: Record<SleepWeatherType, string> = {
  clear: "昨晚睡得真好，有什么特别的事让你放松了吗？",
  partly_cloudy: "昨天傍晚那杯茶？还是那条没回的消息？",
  cloudy: "睡前在想什么？那条没回的消息，还是明天的会议？",
  rain: "是心里有事，还是身体不太舒服？对自己温柔一点。",
  storm: "昨天发生了什么？让你在夜里也被追着跑。",
};

/**
 * The first match wins, so a night with a latency of 50 and 4 awakenings gets the tags for slow
 * falling asleep, and a clear night gets its own pair whatever its latency.
 */
function likelyTags({ latency = 0, awakenings = 0 }: SleepRecord, weather: SleepWeatherType): AttributionTagId[] {
  if (weather === "clear") return ["exercise", "nap"];
  if (latency > 45) return ["tea", "phone", "stress", "late_eat", "alcohol"];
  if (awakenings >= 3) return ["stress", "noise", "warm", "alcohol"];
  return ["tea", "exercise", "overtime", "phone", "stress"];
}

export function getAttribution(record: SleepRecord): AttributionPrompt {
  const weather = getWeatherType(record);
  const tags = likelyTags(record, weather).map((id) => ({ id, label: ATTRIBUTION_TAGS[id], selected: false as const }));
  return { question: QUESTIONS[weather], tags };
}

/** The line for others to read. A signal is the user's and his doctor's, but nobody hears a night praised that has one. */
export function lineForOthers(record: SleepRecord, lastNight = getLastNightDate()): string {
  const { metricAvailability } = record;
  // Without latency and deep share, lineOf can reach none of its praising branches. A night of 7.2
  // hours then reads 共睡 7h12m.
  const lengthAlone = {
    ...record,
    latency: undefined,
    metricAvailability: { ...metricAvailability, deepRatio: false },
  };
  return lineOf(hasBreathSignal(record) ? lengthAlone : record, lastNight);
}

/** After so little sleep nobody should drive, in the programme or without it. What is shorter still was hardly a night. */
const isTooShortToDrive = ({ duration, metricAvailability: has }: SleepRecord): boolean =>
  has.duration && duration >= LEAST_OF_NIGHT && duration * 60 < VERY_SHORT_SLEEP_MIN;

/** A sentence or two on a night, of what was measured alone; empty when not even its length was. */
export function getOneLiner(record: SleepRecord, lastNight = getLastNightDate()): string {
  // The warning is about today, so an older night never carries it. It is added outside lineOf,
  // and so it follows the plan's wording too and stays out of the line for others.
  const warning = record.nightDate === lastNight && isTooShortToDrive(record) && "今天别开车";
  return [tellBreathSignal(record), lineForOthers(record, lastNight), warning].filter(Boolean).join("。");
}

/**
 * Picks one sentence by length, shortest first. Each branch returns, so a later one can rely on
 * the night being at least as long as the limits before it.
 */
function lineOf(record: SleepRecord, lastNight: NightDate): string {
  const { duration, latency, metricAvailability: has, comparisonSource, nightDate, layAwake } = record;
  if (!has.duration) return tellLain(record) ?? "";
  const isDeep = (share: number) => has.deepRatio && record.deepRatio >= share;
  const isDeepAndQuick = latency !== undefined && latency <= 12 && isDeep(0.3);
  const slept = formatSleepDuration(duration);
  const isLast = nightDate === lastNight;
  // Advice for today or tonight makes sense for last night alone; for an older night it becomes an
  // empty string and the sentence ends earlier.
  const advice = (text: string) => (isLast ? text : "");
  // Nobody who lay awake is told to sleep longer, even for last night.
  const sleepLonger = (text: string) => (layAwake ? "" : advice(text));
  if (duration < LEAST_OF_NIGHT) {
    const night = nightName(nightDate, lastNight, "昨晚");
    if (latency !== undefined && latency > 40)
      return `${night}入睡用了 ${latency} 分钟${isLast ? "，今晚试试提前放松" : ""}`;
    return `${night}数据较短${isLast ? "，今晚开启监测让Velmo帮你记录" : ""}`;
  }
  // Whoever follows the plan is told what was measured, and no more: his diary counts.
  if (duration < 7 && planBlocksNow("durationAdviceCopy")) {
    // Only the start is compared, since the source may be followed by more parts, as in a device's
    // key with its adapter and id.
    const isOwnEstimate = comparisonSource?.startsWith("user_self_report");
    return `${isOwnEstimate ? "你记下" : "设备估计"}睡了 ${slept}，计划期间按你的日记来看`;
  }
  if (duration < 3) return `只睡了 ${slept}，远远不够${sleepLonger("——今晚尽量把时长补回来")}`;
  if (duration < 4.5) {
    return isDeep(0.28) ? `仅 ${slept}，深睡比例不错但总量严重不足` : `总睡眠只有 ${slept}，身体和大脑都还没修好`;
  }
  if (duration < 5.5) return `睡了 ${slept}，离 7 小时建议差一截${advice("，今天别硬撑")}`;
  if (duration < 6.5) {
    // The remark on deep sleep is dropped below when the share wasn't measured, because isDeep is
    // false then too and would read as too little.
    const stages = isDeep(0.25) ? "——阶段结构还可以" : "——深睡也偏少";
    return `共 ${slept}，时长略欠${has.deepRatio ? stages : ""}`;
  }
  if (duration < 7) {
    if (!isDeepAndQuick) return `睡了 ${slept}，接近建议时长${isLast ? "，今晚再稳一点" : ""}`;
    return `${slept}，结构不错${sleepLonger("，再多睡半小时更理想")}`;
  }
  // From here on the night has at least 7 hours. A share of 0.31 with a latency of 10 stops here;
  // the same share with a latency of 30 goes on to the next line.
  if (isDeepAndQuick) return `沾枕即眠，${slept} 深睡修复不错`;
  if (isDeep(0.28)) return `深睡充足，${slept} 质量尚可`;
  // The lines below compare and print the latency, so a missing one has to leave here.
  if (latency === undefined) return `共睡 ${slept}`;
  if (latency <= 20) return `入睡顺利，共睡 ${slept}`;
  return latency <= 40 ? `躺了 ${latency} 分钟才睡着，但总算睡够了` : `${latency} 分钟才睡着，辛苦了——但你完成了`;
}
