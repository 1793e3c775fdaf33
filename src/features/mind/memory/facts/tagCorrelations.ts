import { mean } from "@/core/mean";
import { sleepNightToRecord } from "@/features/nights/sleep/sleepRecords";
import type { SleepNight, SleepRecord } from "@/features/nights/sleep/types";
import { comparableOf } from "@/features/nights/sleepWording/comparable";
import { ATTRIBUTION_TAGS } from "@/features/nights/sleepWording/sleepWeather";

/** What the user may name as the cause of a night. */
export const TAG_LABELS: Readonly<Record<string, string>> = ATTRIBUTION_TAGS;

export const tagLabel = (tag: string): string => (Object.hasOwn(TAG_LABELS, tag) ? TAG_LABELS[tag] : undefined) ?? tag;

/** How the nights with one tag differ from those without it. */
export interface AttributionCorrelation {
  tagId: string;
  tagLabel: string;
  nightsWithTag: number;
  nightsWithoutTag: number;
  avgScoreWith: number;
  avgScoreWithout: number;
  avgDeepWith: number;
  avgDeepWithout: number;
  /** Points of the score, with minus without. */
  delta: number;
  confidence: "high" | "medium" | "low";
  text: string;
}

type Night = Pick<SleepRecord, "date" | "score" | "deepRatio" | "comparisonSource">;
type Tagged = { date: string; tags: readonly string[] };

const FEWEST_NIGHTS = 4;
const MOST_SHOWN = 3;
const LEAST_DELTA = 2;
const LEAST_DEEP_POINTS = 5;

function confidenceOf(tagged: number, all: number): AttributionCorrelation["confidence"] {
  if (all >= 7 && tagged >= 4) return "high";
  return all >= 5 && tagged >= 3 ? "medium" : "low";
}

function describe(label: string, nights: number, delta: number, deepPoints: number): string {
  if (Math.abs(delta) < LEAST_DELTA) return `${label} 似乎对你没什么影响`;
  const [direction, sign] = delta < 0 ? ["低", -1] : ["高", 1];
  const isDeep = sign * deepPoints >= LEAST_DEEP_POINTS;
  const difference = isDeep
    ? `深睡占比平均${direction} ${sign * deepPoints}%`
    : `平均睡眠分${direction} ${sign * delta} 分`;
  return `${nights}天${label}的夜晚，${difference}`;
}

function compareNights(tagId: string, withTag: Night[], without: Night[]): AttributionCorrelation | undefined {
  if (withTag.length < 2 || !without.length) return undefined;
  const [scoreWith, scoreWithout] = [withTag, without].map((nights) => mean(nights.map(({ score }) => score)));
  // A night of which the deep sleep was not measured has a share of 0.
  const [deepWith = 0, deepWithout = 0] = [withTag, without].map(
    (nights) => mean(nights.map(({ deepRatio }) => deepRatio).filter((ratio) => ratio > 0)) || 0,
  );
  if (scoreWith === undefined || scoreWithout === undefined) return undefined;
  const deepPoints = deepWith && deepWithout ? Math.round((deepWith - deepWithout) * 100) : 0;
  const delta = Math.round(scoreWith - scoreWithout);
  const label = tagLabel(tagId);
  return {
    tagId,
    tagLabel: label,
    nightsWithTag: withTag.length,
    nightsWithoutTag: without.length,
    avgScoreWith: Math.round(scoreWith),
    avgScoreWithout: Math.round(scoreWithout),
    avgDeepWith: deepWith,
    avgDeepWithout: deepWithout,
    delta,
    confidence: confidenceOf(withTag.length, withTag.length + without.length),
    text: describe(label, withTag.length, delta, deepPoints),
  };
}

/**
 * The tags that go with the greatest difference in sleep, the greatest first. The records come in their order; those that
 * another device has told than the newest one count for nothing, or its scores would be taken for the coffee's doing.
 */
export function computeCorrelations(records: readonly Night[], entries: readonly Tagged[]): AttributionCorrelation[] {
  const tagsOf = (date: string) => entries.find((entry) => entry.date === date)?.tags ?? [];
  // A night that nothing measured has no score, not a bad one.
  const nights = comparableOf(records.filter(({ score }) => score > 0)).map((night) => ({
    night,
    tags: tagsOf(night.date),
  }));
  if (nights.length < FEWEST_NIGHTS) return [];
  const allTags = new Set(entries.flatMap(({ tags }) => tags));
  return [...allTags]
    .flatMap((tag) => {
      const [withTag, without] = [true, false].map((isTagged) =>
        nights.filter(({ tags }) => tags.includes(tag) === isTagged).map(({ night }) => night),
      );
      return compareNights(tag, withTag ?? [], without ?? []) ?? [];
    })
    .sort((a, b) => Math.abs(b.delta) - Math.abs(a.delta))
    .slice(0, MOST_SHOWN);
}

/** What the morning check-in asks of the day before; undefined where nobody answered. */
const ASKED: readonly [cause: string, answerOf: (night: SleepNight) => boolean | undefined][] = [
  ["下午喝了茶/咖啡", ({ caffeineAfter14 }) => caffeineAfter14],
  ["午睡过", ({ napMinutes: nap }) => (nap === undefined ? undefined : nap > 0)],
];

/** How the answers of the morning check-in go with sleep. A night without an answer belongs to neither side. */
export const correlateAnswers = (nights: readonly SleepNight[]): AttributionCorrelation[] =>
  ASKED.flatMap(([cause, answerOf]) => {
    const answered = nights.filter((night) => answerOf(night) !== undefined);
    const records = answered.map(sleepNightToRecord);
    const tagged = records.flatMap(({ date }, index) => (answerOf(answered[index]!) ? [{ date, tags: [cause] }] : []));
    return computeCorrelations(records, tagged);
  });

/** The correlations that are clear enough to be told. */
export const getDisplayInsights = (correlations: readonly AttributionCorrelation[]): AttributionCorrelation[] =>
  correlations.filter(({ delta, confidence }) => Math.abs(delta) >= LEAST_DELTA && confidence !== "low");
