/*
 * Decides which facts follow from a night's measurements and from the answers given about it. A
 * night is first turned into drafts, with unknown values left out, and the drafts then get their
 * stable key, time and source and go to the ledger in one batch. The answer facts are shared with
 * the check-in path, which tells all of them, while the night's batch takes only those marked as
 * the night's own.
 */
import { answersOf, type CheckInAnswers, ofEachAnswer } from "@/features/nights/sleep/checkInAnswers";
import { formatMoodLabel } from "@/features/nights/sleep/checkInOptions";
import type { SleepNight } from "@/features/nights/sleep/types";
import { emitUserFacts } from "./emitUserFacts";
import type { UserFactInput } from "./types";

/**
 * The fixed offset gives one moment on every phone, whatever its time zone: 2026-06-08 becomes
 * midnight UTC of that day.
 */
export const morningOf = (nightDate: string): string => `${nightDate}T08:00:00.000+08:00`;

interface AnswerFact extends Pick<UserFactInput, "key" | "value" | "displayText"> {
  /**
   * Read by the check-in path, where a missing one means high; the night's drafts set their own.
   */
  confidence?: UserFactInput["confidence"];
  /** Tells several facts of one key apart. */
  suffix?: string;
  /** The night's own facts tell this, too, whoever told of the night. */
  isOfNight?: true;
}

/**
 * Each answer gives a list, possibly empty, and flat() joins them. A new kind of answer needs its
 * entry here before it can become a fact.
 */
export const answerFacts = (answers: Partial<CheckInAnswers>): AnswerFact[] =>
  ofEachAnswer<AnswerFact[]>(answers, {
    // Moods 1 to 4 count down to a stress of 3 to 0, so 1 gives 3 and 4 gives 0. Any other mood
    // gives 1, as 7 does.
    mood: (mood) => [
      {
        key: "behavior.stress.level",
        value: mood >= 1 && mood <= 4 ? 4 - mood : 1,
        displayText: `晨间感受：${formatMoodLabel(mood)}`,
      },
    ],
    // A rough guess: the night has its own times.
    bedtimeBucket: () => [],
    // Zero minutes is an answer too and is told as no nap.
    napMinutes: (minutes) => [
      {
        key: "behavior.nap.minutes",
        value: minutes,
        displayText: minutes > 0 ? `昨日午睡约 ${minutes} 分钟` : "昨日没有午睡",
        isOfNight: true,
      },
    ],
    caffeineAfter14: (had) => [
      {
        key: "behavior.caffeine.after_14",
        value: had,
        displayText: had ? "昨天 14 点后摄入了咖啡因" : "昨天 14 点后没有咖啡因",
        isOfNight: true,
      },
    ],
    // All tags share one key, so without the suffix only the last of a night would remain.
    tags: (tags) =>
      tags.map((tag) => ({
        key: "behavior.attribution.tag",
        value: tag,
        displayText: `晨起标签：${tag}`,
        confidence: "medium",
        suffix: `:${tag}`,
      })),
  }).flat();

/**
 * Zero counts as not measured. Latency isn't tested with this, because falling asleep in 0 minutes
 * is a valid value.
 */
const positive = (value: number | undefined): value is number => value !== undefined && value > 0;

/**
 * The parts of the source that differ between drafts; the rest of it is the same for the whole
 * night.
 */
type Draft = Pick<UserFactInput, "key" | "domain" | "value" | "displayText" | "confidence"> & {
  from: UserFactInput["source"]["type"];
  label: string;
};

function nightDrafts(night: SleepNight): Draft[] {
  const { nightDate, durationMinutes, latencyMinutes, score, avgHeartRate } = night;
  const isSelfReported = night.primarySource === "user_self_report";
  // A night that isn't self-reported counts as estimated only when its confidence is low and it
  // has no start time; low confidence with a known start doesn't suffice.
  const isEstimated = isSelfReported || (night.confidence === "low" && night.sleepStartTimeMs === undefined);
  const reporter = isSelfReported ? "checkin" : "device";
  // An entry whose condition fails becomes false and is filtered out at the end. The data quality
  // entry has no condition, so even an empty night gives one fact.
  const drafts: (Draft | false)[] = [
    positive(durationMinutes) && {
      key: "sleep.last_night.duration_min",
      domain: "sleep",
      value: durationMinutes,
      displayText: `${nightDate} 总睡眠 ${durationMinutes} 分钟`,
      confidence: isSelfReported ? "low" : "high",
      from: reporter,
      label: isSelfReported ? "主观估算" : "设备同步",
    },
    latencyMinutes !== undefined &&
      latencyMinutes >= 0 && {
        key: "sleep.last_night.latency_min",
        domain: "sleep",
        value: latencyMinutes,
        displayText: `${nightDate} 入睡潜伏期约 ${latencyMinutes} 分钟`,
        confidence: isSelfReported ? "low" : "medium",
        from: reporter,
        label: "睡眠合成",
      },
    positive(score) && {
      key: "sleep.last_night.score",
      domain: "sleep",
      value: score,
      displayText: `${nightDate} 睡眠评分 ${score}`,
      confidence: "medium",
      from: "system_inferred",
      label: "睡眠合成",
    },
    positive(avgHeartRate) && {
      key: "vitals.night.hr_avg",
      domain: "vitals",
      value: avgHeartRate,
      displayText: `${nightDate} 夜间平均心率 ${avgHeartRate} bpm`,
      confidence: "high",
      from: "device",
      label: "设备体征",
    },
    {
      key: "constraint.sleep.subjective_estimated",
      domain: "constraint",
      value: isEstimated,
      displayText: `${nightDate} 睡眠数据${isEstimated ? "含主观估算" : "来自设备或客观观测"}`,
      confidence: "high",
      from: "system_inferred",
      label: "数据质量",
    },
    ...answerFacts(answersOf(night)).map(
      ({ key, value, displayText, isOfNight }): Draft | false =>
        isOfNight === true && {
          key,
          domain: "behavior",
          value,
          displayText,
          confidence: "high",
          from: "checkin",
          label: "晨间打卡",
        },
    ),
  ];
  return drafts.filter((draft) => draft !== false);
}

/** Tells the companion's knowledge of the user about one night; a later batch of the same night replaces it. */
export async function emitFactsFromSleepNight(night: SleepNight): Promise<void> {
  // An empty synthesizedAt falls back to the morning as well, since an unreadable observation time
  // would make the whole batch fail.
  const { nightDate, synthesizedAt } = night;
  // With the night in the stable key, a new batch replaces only the facts it contains; one that is
  // missing this time keeps its former value.
  await emitUserFacts(
    nightDrafts(night).map(({ from, label, ...fact }) => ({
      ...fact,
      stableKey: `${fact.key}@${nightDate}`,
      observedAt: synthesizedAt || morningOf(nightDate),
      source: { type: from, refType: "night", refId: nightDate, label },
    })),
  );
}
