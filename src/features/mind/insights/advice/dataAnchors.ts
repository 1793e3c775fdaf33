/*
 * Picks the few figures that back up an advice on its detail page. Each builder takes the shared
 * basis and returns an anchor, or null when the data can't carry it, and a table maps an advice id
 * to the builders that suit it. The final step lines up those figures, then a vital sign, a
 * duration trend and the history count, and cuts the list to the limit, so the order is the
 * priority. The vital is also returned by itself, because the caller reads its quality for the
 * limitations.
 */
import { addCivilDays, analysisMetricValue, selectNightWindow } from "@/features/nights/sleep/nightAnalysis";
import { formatNightDateLabel } from "@/features/nights/sleep/nightDate";
import type { FieldRef, SleepNight } from "@/features/nights/sleep/types";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import type { AdviceBasis } from "./basis";
import { LEAST_NIGHTS } from "./entries";
import {
  bedtimeMinute,
  bedtimesOf,
  clockSpread,
  clockText,
  durationText,
  isSelfReported,
  meanOf,
  valuesOf,
  wakeMinute,
} from "./figures";
import { findBreathingSignal } from "./selection";
import type { AdviceDataAnchor } from "./types";

const MOST_ANCHORS = 3;
/**
 * A trend needs this many nights within 14 days, and each half of that window must also reach
 * LEAST_NIGHTS.
 */
const LEAST_TREND_NIGHTS = 8;
/**
 * Minutes, equal to the 7 hours named in the comparison text. The test is strict: a mean of 419 is
 * called short and 420 is not.
 */
const SHORT_DURATION = 420;

const nightLabel = ({ nightDate }: SleepNight, what: string) => `${formatNightDateLabel(nightDate)}那晚${what}`;

/**
 * Self-reporting is checked first, so a diary night is subjective whatever its confidence. A
 * device night below high confidence stays objective, and only its label tells of the limit.
 */
function sourceOf(night: SleepNight): Pick<AdviceDataAnchor, "sourceLabel" | "quality"> {
  if (isSelfReported(night)) return { sourceLabel: "主观估算", quality: "subjective" };
  return { sourceLabel: night.confidence === "high" ? "设备记录" : "设备记录·置信度有限", quality: "objective" };
}

/**
 * Null means there is nothing to show. The builders return it freely, and it is filtered out
 * before the list is cut, so a gap never takes up a place.
 */
type Anchor = AdviceDataAnchor | null;

/** A figure of the user's own past. */
const usual = (id: string, label: string, value: string, comparison?: string): AdviceDataAnchor => ({
  id,
  label,
  value,
  sourceLabel: "个人睡眠历史",
  quality: "calculated",
  ...(comparison && { comparison }),
});

function lastDuration({ observed }: AdviceBasis): Anchor {
  const duration = observed && analysisMetricValue(observed, "duration");
  if (!observed || duration === null) return null;
  return {
    id: "last-duration",
    label: nightLabel(observed, "总睡"),
    value: durationText(duration),
    ...sourceOf(observed),
  };
}

/**
 * The label counts the durations that went into the mean, not the nights in recent, so nights
 * without a duration don't inflate it.
 */
function averageDuration({ recent }: AdviceBasis): Anchor {
  const durations = valuesOf(recent, "duration");
  const mean = meanOf(durations);
  if (mean === null) return null;
  const comparison = mean < SHORT_DURATION ? "低于 7 小时参考线" : undefined;
  return usual("seven-duration", `近 ${durations.length} 晚平均`, durationText(mean), comparison);
}

/**
 * The id and label come from the caller, because two advices show this same mean under different
 * ids.
 */
function averageLatency({ recent }: AdviceBasis, id: string, label: string): Anchor {
  const mean = meanOf(valuesOf(recent, "latency"));
  return mean === null ? null : usual(id, label, `${mean}分钟`);
}

function lastLatency({ observed }: AdviceBasis): Anchor {
  const latency = observed && analysisMetricValue(observed, "latency");
  if (!observed || latency === null) return null;
  const value = `${Math.round(latency)}分钟`;
  return { id: "last-latency", label: nightLabel(observed, "入睡用时"), value, ...sourceOf(observed) };
}

/**
 * The field to check is found by comparing minuteOf with bedtimeMinute itself. A wrapper around
 * bedtimeMinute would be taken for the wake time and checked against sleepEndTimeMs.
 */
function lastClock({ observed }: AdviceBasis, id: string, what: string, minuteOf: typeof bedtimeMinute): Anchor {
  if (!observed || (minuteOf === bedtimeMinute ? observed.sleepStartTimeMs : observed.sleepEndTimeMs) === undefined) {
    return null;
  }
  // A missing timestamp has already ended in no anchor. A timestamp whose minute can't be told
  // still gets an anchor, which says that it was not measured.
  const minute = minuteOf(observed);
  const value = minute === null ? "未测得" : clockText(minute);
  return { id, label: nightLabel(observed, what), value, ...sourceOf(observed) };
}

/**
 * Takes the same recent nights and the same spread as the baseline text for bedtime regularity, so
 * the page shows one number in both places.
 */
function bedtimeVariation({ recent }: AdviceBasis): Anchor {
  const spread = clockSpread(bedtimesOf(recent));
  return spread === null ? null : usual("bedtime-variation", "近 7 晚时点波动", `约${Math.round(spread)}分钟`);
}

function deepRatio({ recent }: AdviceBasis): Anchor {
  const measured = recent.filter((night) => !isSelfReported(night));
  // The share is worked out per night before averaging, so a long night weighs no more than a
  // short one. 60 of 400 minutes gives 15, 100 of 500 gives 20, and those two are averaged. A
  // duration of 0 is skipped, which avoids dividing by it, while a deep value of 0 counts.
  const ratios = measured.flatMap((night) => {
    const [deep, duration] = [analysisMetricValue(night, "deep"), analysisMetricValue(night, "duration")];
    return deep !== null && duration ? [(deep / duration) * 100] : [];
  });
  const percent = meanOf(ratios);
  if (percent === null) return null;
  return {
    id: "deep-ratio",
    label: "近几晚设备深睡占比",
    value: `${percent}%`,
    sourceLabel: `${ratios.length} 晚客观记录`,
    quality: "calculated",
    comparison: "阶段比例仅作趋势参考",
  };
}

function breathEvents({ observed, recent }: AdviceBasis): Anchor {
  // The observed night is added by hand because recent is drawn from the list of nights, which
  // need not contain it.
  const signal = observed && findBreathingSignal([...recent, observed], observed.nightDate);
  if (!signal) return null;
  return {
    id: "breath-events",
    label: nightLabel(observed, "设备信号"),
    value: `${signal.events}次`,
    sourceLabel: "设备可疑呼吸事件",
    quality: "objective",
    comparison: "仅用于提示复核",
  };
}

/** Counts what the choice of advice counts, so that both tell the same number. */
function validNights({ week: { length: count } }: AdviceBasis): AdviceDataAnchor {
  // The count is capped for display. With a threshold of 3, five nights read 3/3, and one night
  // reads 1/3 with two still to go.
  return {
    id: "valid-nights",
    label: "有效睡眠记录",
    value: `${Math.min(count, LEAST_NIGHTS)}/${LEAST_NIGHTS}晚`,
    sourceLabel: "近 7 晚",
    quality: count ? "calculated" : "insufficient",
    comparison: count >= LEAST_NIGHTS ? "已达到趋势门槛" : `还差 ${LEAST_NIGHTS - count} 晚`,
  };
}

/**
 * Keep each list to two figures at most. The vital sign comes right after them, and a third would
 * push it past the limit of three. An id without an entry here falls back to the last duration.
 */
const OWN_ANCHORS: Readonly<Record<string, (basis: AdviceBasis) => Anchor[]>> = {
  "breathing-risk-follow-up": (basis) => [breathEvents(basis)],
  "short-nights-follow-up": (basis) => [lastDuration(basis), averageDuration(basis)],
  "collect-three-nights": (basis) => [validNights(basis)],
  "protect-sleep-opportunity": (basis) => [lastDuration(basis), averageDuration(basis)],
  "reduce-evening-screen": (basis) => [lastLatency(basis), averageLatency(basis, "seven-latency", "近几晚平均入睡")],
  "stabilize-bedtime": (basis) => [
    lastClock(basis, "last-bedtime", "入睡时点", bedtimeMinute),
    bedtimeVariation(basis),
  ],
  "lower-pre-sleep-arousal": (basis) => [deepRatio(basis), averageLatency(basis, "average-latency", "平均入睡用时")],
  "morning-light-anchor": (basis) => [
    lastClock(basis, "last-wake-time", "结束记录", wakeMinute),
    bedtimeVariation(basis),
  ],
};

/**
 * Ties a rate to the place where its origin is recorded, so that one routine can compare either
 * rate with nights from the same source.
 */
interface Vital {
  id: string;
  what: string;
  field: "avgHeartRate" | "avgBreathRate";
  refOf(night: SleepNight): FieldRef | undefined;
}

/**
 * Tried in this order, and the first that yields an anchor wins. The breathing rate is shown only
 * when the heart rate has no usable baseline.
 */
const VITALS: readonly Vital[] = [
  {
    id: "night-heart-rate",
    what: "平均心率",
    field: "avgHeartRate",
    refOf: ({ fieldSources }) => fieldSources?.vitals,
  },
  {
    id: "night-breath-rate",
    what: "呼吸率",
    field: "avgBreathRate",
    // The breathing rate may have its own source. The general vitals source is the fallback when
    // none is recorded.
    refOf: ({ fieldSources }) => fieldSources?.breathRate ?? fieldSources?.vitals,
  },
];

/** The device that measured a vital, or null where nobody can say. */
function vitalSource(night: SleepNight, { refOf }: Vital): string | null {
  // Unknown parts get a fixed placeholder, so two nights with the same gaps and the same role
  // still match each other.
  const ref = refOf(night);
  if (ref) return [ref.adapterId ?? "unknown-adapter", ref.deviceId ?? "unknown-device", ref.role].join(":");
  // Without a field source, a single contributing device is clear enough. With several, nobody can
  // tell which one measured the rate, so the answer is null and the night is not compared.
  const [device, ...others] = night.contributingDevices ?? [];
  return device && !others.length ? `${night.primarySource}:${device}` : null;
}

function vitalAnchor(observed: SleepNight, history: readonly SleepNight[], vital: Vital): Anchor {
  const { id, what, field } = vital;
  const rate = observed[field];
  const source = vitalSource(observed, vital);
  if (!rate || !source) return null;
  // Peers are device nights from the same source with a rate above zero. The observed night is
  // left out, since otherwise it would pull the mean towards itself and shrink the difference.
  const peers = history.flatMap((night) => {
    const isPeer = !isSelfReported(night) && night.nightDate !== observed.nightDate;
    return isPeer && (night[field] ?? 0) > 0 && vitalSource(night, vital) === source ? [night[field] as number] : [];
  });
  if (peers.length < LEAST_NIGHTS) return null;
  // A rate of 62 against a mean of 58 gives +4. The plus sign is added by hand below, while a
  // negative number brings its own. A difference that rounds to 0 is worded as close to the mean.
  const difference = Math.round(rate - (meanOf(peers) ?? 0));
  return {
    id,
    label: nightLabel(observed, what),
    value: `${Math.round(rate)}次/分`,
    sourceLabel: `${peers.length} 晚个人基线`,
    quality: "objective",
    comparison: difference ? `较个人均值${difference > 0 ? "+" : ""}${difference}次/分` : "与个人均值接近",
  };
}

/**
 * Returns an anchor in every case. The two fallbacks carry the quality "insufficient", which makes
 * the detail page add its limitation about missing vitals.
 */
function nightVitals({ observed, recent }: AdviceBasis): AdviceDataAnchor {
  const missing = { id: "night-vitals-missing", label: "夜间体征", quality: "insufficient" } as const;
  if (!observed || isSelfReported(observed)) {
    return { ...missing, value: "暂无可靠数据", sourceLabel: "未进入本次判断" };
  }
  for (const vital of VITALS) {
    const anchor = vitalAnchor(observed, recent, vital);
    if (anchor) return anchor;
  }
  return { ...missing, value: "暂无可靠基线", sourceLabel: "至少需要 3 晚同源数据" };
}

function durationTrend({ sameSource }: AdviceBasis): Anchor {
  if (planBlocksNow("durationAdviceCopy")) return null;
  // Relies on sameSource being in date order with the newest night last. The window ends at that
  // night, not at the anchor date.
  const latest = sameSource.at(-1)?.nightDate;
  const nights = latest ? selectNightWindow(sameSource, latest, 14) : [];
  if (!latest || nights.length < LEAST_TREND_NIGHTS) return null;
  // Both ends count, so a latest night on the 20th puts the 14th to the 20th in the later week and
  // the nights before the 14th in the earlier part.
  const lastWeek = addCivilDays(latest, -6);
  const [before, after] = [
    nights.filter(({ nightDate }) => nightDate < lastWeek),
    nights.filter(({ nightDate }) => nightDate >= lastWeek),
  ];
  const [earlier, later] = [meanOf(valuesOf(before, "duration")), meanOf(valuesOf(after, "duration"))];
  // The total alone isn't enough. With a minimum of 3, eight nights split seven to one would set a
  // mean against a single night, so the trend is dropped.
  if (before.length < LEAST_NIGHTS || after.length < LEAST_NIGHTS || earlier === null || later === null) return null;
  // Positive means longer sleep lately. A move from 405 to 420 minutes gives +15, which already
  // counts as a rise because only changes below 15 are called small.
  const delta = later - earlier;
  return {
    id: "fourteen-duration-trend",
    label: "近 7 晚对比此前",
    value: `${delta > 0 ? "+" : ""}${delta}分钟`,
    sourceLabel: `${nights.length} 晚个人历史`,
    quality: "calculated",
    comparison: Math.abs(delta) < 15 ? "变化较小" : delta > 0 ? "时长有所回升" : "时长有所回落",
  };
}

/**
 * Stands last in the list, so it appears only when the figures before it leave a place free.
 */
const historyCount = ({ history: { length: count } }: AdviceBasis): AdviceDataAnchor => ({
  id: "history-count",
  label: "个人历史样本",
  value: `${count}晚`,
  sourceLabel: "最多回看近 30 晚",
  quality: count >= LEAST_NIGHTS ? "calculated" : "insufficient",
});

/** At most three of the user's own figures that speak for the advice, and the one of the night's heart or breath. */
export function buildAdviceDataAnchors(adviceId: string, basis: AdviceBasis) {
  const own = (OWN_ANCHORS[adviceId]?.(basis) ?? []).filter((anchor) => anchor !== null);
  // The last duration steps in when an advice has no figures of its own. The breathing advice is
  // left out, as a sleep duration says nothing about breathing events.
  const fallback = own.length || adviceId === "breathing-risk-follow-up" ? null : lastDuration(basis);
  const vitals = nightVitals(basis);
  const anchors = [...own, fallback, vitals, durationTrend(basis), historyCount(basis)]
    .filter((anchor) => anchor !== null)
    .slice(0, MOST_ANCHORS);
  return { anchors, vitals };
}
