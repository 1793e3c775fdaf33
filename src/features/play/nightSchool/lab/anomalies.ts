/*
 * Picks the one thing in somebody's sleep on which tonight's experiment is built. The context's
 * source decides whether ring nights, the diary or the stated concern is read. Each reader tries
 * its cases in a fixed order, returns the first that fits and ends in a fallback, so there is
 * always an anomaly. Last of all findAnomaly takes out whatever would move the user's hours, if
 * the sleep programme forbids that.
 */
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import type { LabExperimentKind, LabMetric, LabSleepContext } from "../labTypes";
import { shortNumber } from "../measures";
import type { HypothesisId } from "./hypotheses";
import { labMetricText, labMetricValue, median } from "./metrics";

/** What stands out of the nights, and what may lie behind it. */
export interface Anomaly {
  kind: LabExperimentKind;
  /**
   * Also becomes the experiment's verificationMetric, so it decides what the morning is measured
   * by.
   */
  dimension: LabMetric;
  text: string;
  evidence: string;
  /**
   * Order matters: buildSleepExperiment selects the first one until the user chooses another.
   */
  hypotheses: readonly HypothesisId[];
  expected: string;
}

const SLOW: readonly HypothesisId[] = ["rumination_shutdown", "phone_boundary", "body_downshift"];
const WAKING: readonly HypothesisId[] = ["emotion_archive", "sound_masking", "wake_repair"];
const RACING_TEXT = "脑子睡前还在转，迟迟停不下来";
/**
 * How many nights before the last one may make up the usual value.
 */
const MOST_EARLIER = 6;

function deviceAnomaly({ lastRecord, recentRecords, recentExperiments, dataFacts }: LabSleepContext): Anomaly {
  // The newest record is dropped first, so that last night does not weigh in the median it is
  // compared with. This needs the records oldest first: of eight nights the first slice leaves
  // seven, the second the latest six.
  const earlier = recentRecords.slice(0, -1).slice(-MOST_EARLIER);
  // A missing record or a record without a date is spoken of as last night too.
  const isLastNight = !lastRecord?.nightDate || lastRecord.nightDate === getLastNightDate();
  const night = isLastNight ? "昨晚" : "最近一晚";
  /** Last night's value beside the usual one. */
  const read = (metric: LabMetric) => ({
    value: lastRecord ? labMetricValue(lastRecord, metric) : undefined,
    usual: median(earlier.map((record) => labMetricValue(record, metric))),
  });
  // With no usable earlier night there is no median, and the evidence then gives last night's
  // value alone.
  const beside = (usual: number | null, text: (value: number) => string) =>
    usual === null ? "" : `，近几晚中位数${text(usual)}`;

  const latency = read("latency");
  // The limit is 35 minutes or ten above the usual, whichever is lower. A usual 18 gives 28, so 30
  // minutes stand out; a usual 25 gives 35, and the same 30 do not. Without earlier nights
  // Infinity leaves 35 as the limit.
  if (latency.value !== undefined && latency.value >= Math.min(35, (latency.usual ?? Infinity) + 10)) {
    // If one of the last three experiments was already about falling asleep, only the kind
    // changes; the finding and its hypotheses stay the same.
    const wasTried = recentExperiments.slice(-3).some(({ kind }) => kind === "sleep_onset_lab");
    const minutes = (value: number) => `约 ${Math.round(value)} 分钟`;
    return {
      kind: wasTried ? "emotion_archive_lab" : "sleep_onset_lab",
      dimension: "latency",
      text: "入睡刹车偏慢",
      evidence: `${night}入睡${minutes(latency.value)}${beside(latency.usual, minutes)}`,
      hypotheses: SLOW,
      expected: "明早验证入睡时间是否缩短 8 到 15 分钟",
    };
  }
  const awakenings = read("awakenings");
  // Two wakings are enough in any case, fewer if they are one above the usual. A usual 0 makes a
  // single waking count, a usual 0.5 puts the limit at 1.5 and does not.
  if (awakenings.value !== undefined && awakenings.value >= Math.min(2, (awakenings.usual ?? Infinity) + 1)) {
    return {
      kind: "wake_repair_lab",
      dimension: "awakenings",
      text: "夜间断点偏多",
      evidence: `${night}记录夜醒 ${awakenings.value} 次${beside(awakenings.usual, (value) => `约 ${value.toFixed(1)} 次`)}`,
      hypotheses: WAKING,
      expected: "明早验证夜醒次数或醒后清醒感是否下降",
    };
  }
  const deep = read("deep_ratio");
  // Below 20 percent, or five points under the usual: with a usual 0.31 the limit is 0.26. Without
  // earlier nights the second test compares with -0.05, which no share reaches.
  const isShallow = deep.value !== undefined && (deep.value < 0.2 || deep.value <= (deep.usual ?? 0) - 0.05);
  // isShallow already implies a value; testing again lets TypeScript treat deep.value as a number
  // inside the block.
  if (deep.value !== undefined && isShallow) {
    const share = (value: number) => ` ${labMetricText("deep_ratio", value)}`;
    return {
      kind: "deep_sleep_lab",
      dimension: "deep_ratio",
      text: "深睡承接偏弱",
      evidence: `${night}深睡占比${share(deep.value)}${beside(deep.usual, share)}`,
      hypotheses: ["body_downshift", "fixed_bedtime", "sound_masking"],
      expected: "明早验证深睡占比或醒来恢复感是否改善",
    };
  }
  const duration = read("duration");
  // Under six hours, or 0.8 below the usual: 6.5 hours after a usual 7.5 miss the limit of 6.7 and
  // count as short.
  const isShort = duration.value !== undefined && (duration.value < 6 || duration.value <= (duration.usual ?? 0) - 0.8);
  // When the programme sets the schedule, a short night is passed over here and ends in the small
  // trial below.
  if (duration.value !== undefined && isShort && !planBlocksNow("nightSchoolDefaultSchedule")) {
    const hours = (value: number) => ` ${labMetricText("duration", value)}`;
    return {
      kind: "bedtime_boundary_lab",
      dimension: "duration",
      text: "睡眠时长被压缩",
      evidence: `${night}睡眠${hours(duration.value)}${beside(duration.usual, hours)}`,
      hypotheses: ["fixed_bedtime", "phone_boundary", "rumination_shutdown"],
      expected: "明早验证总睡眠时长是否回升",
    };
  }
  // Reached when no measure stood out, so the experiment is a small one that needs no complaint.
  const smallTrial = {
    kind: "emotion_archive_lab",
    text: "今晚做一次微调实验",
    hypotheses: ["rumination_shutdown", "body_downshift", "dream_seed"],
  } as const;
  // In the sleep programme it is falling asleep that counts, and no score is named.
  if (planBlocksNow("sleepScorePrimary")) {
    const evidence = "已有睡眠记录，可验证一个小变量";
    return { ...smallTrial, dimension: "latency", evidence, expected: "明早验证入睡和醒来精神是否更稳定" };
  }
  const evidence = dataFacts[0] ?? "已有睡眠记录，可验证一个小变量";
  return { ...smallTrial, dimension: "score", evidence, expected: "明早验证综合评分和醒来精神是否更稳定" };
}

function diaryAnomaly({ diary }: LabSleepContext): Anomaly {
  // A missing diary or field counts as no trouble. Only morningEnergy stays undefined, so that the
  // evidence does not quote a number nobody gave.
  const { estimatedLatencyMin = 0, awakenings = 0, morningEnergy } = diary ?? {};
  // Falling asleep goes before waking: a diary with 30 minutes and two wakings is read as slow to
  // fall asleep.
  if (estimatedLatencyMin >= 30) {
    return {
      kind: "sleep_onset_lab",
      dimension: "latency",
      text: "主观入睡偏慢",
      evidence: `你记录昨晚大约 ${estimatedLatencyMin} 分钟才睡着`,
      hypotheses: SLOW,
      expected: "明早用睡眠日记验证入睡体感是否更快",
    };
  }
  if (awakenings > 0) {
    return {
      kind: "wake_repair_lab",
      dimension: "awakenings",
      text: "主观夜醒干扰",
      evidence: `你记录夜里醒过 ${shortNumber(awakenings)} 次`,
      hypotheses: WAKING,
      expected: "明早用睡眠日记验证夜醒后的恢复感",
    };
  }
  return {
    kind: "emotion_archive_lab",
    dimension: "subjective_energy",
    text: "醒来精神需要修复",
    evidence: morningEnergy === undefined ? "来自你的睡眠日记" : `你记录醒来精神 ${morningEnergy}/5`,
    hypotheses: ["emotion_archive", "rumination_shutdown", "dream_seed"],
    expected: "明早用精神评分验证这次睡前动作",
  };
}

/** Without nights, what the user said of himself. */
function seedAnomaly({ mainConcern }: LabSleepContext): Anomaly {
  // With neither ring nor diary to compare, each of these experiments is measured by how the user
  // feels in the morning.
  const dimension = "subjective_energy";
  switch (mainConcern) {
    case "maintenance":
      return {
        kind: "wake_repair_lab",
        dimension,
        text: "夜里容易醒，睡得不连续",
        evidence: "你当前主诉更接近睡浅易醒，今晚先做低成本验证",
        hypotheses: WAKING,
        expected: "明早用主观记录验证夜醒体感",
      };
    case "irregular":
    case "early_wake":
      return {
        kind: "bedtime_boundary_lab",
        dimension,
        text: "入睡时间不稳，身体还没形成固定节奏",
        evidence: "当前数据还不够，Velmo先帮你固定一个睡前入口",
        hypotheses: ["fixed_bedtime", "phone_boundary", "dream_seed"],
        expected: "明早记录精神和大概入睡时间",
      };
    // Takes the remaining concerns, onset among them, and a concern that is not set.
    default:
      return {
        kind: "dream_seed_lab",
        dimension,
        text: RACING_TEXT,
        evidence: "当前数据还不够，今晚先验证脑子停不下来这个变量",
        hypotheses: ["rumination_shutdown", "emotion_archive", "dream_seed"],
        expected: "明早用主观入睡感验证这个变量",
      };
  }
}

const BY_SOURCE = { device: deviceAnomaly, diary: diaryAnomaly, seed: seedAnomaly };

/** The sleep programme sets the hours: no experiment may move them. */
export function findAnomaly(context: LabSleepContext): Anomaly {
  const anomaly = BY_SOURCE[context.source](context);
  if (!planBlocksNow("nightSchoolDefaultSchedule")) return anomaly;
  // The device reader holds this kind back by itself, but the seed reader does not: early_wake
  // arrives here as a bedtime experiment and leaves as a dream seed one.
  if (anomaly.kind === "bedtime_boundary_lab") {
    const hypotheses: readonly HypothesisId[] = ["rumination_shutdown", "emotion_archive", "dream_seed"];
    return { ...anomaly, kind: "dream_seed_lab", text: RACING_TEXT, hypotheses };
  }
  // Other kinds keep their finding and lose one option; weak deep sleep is left with
  // body_downshift and sound_masking.
  return { ...anomaly, hypotheses: anomaly.hypotheses.filter((id) => id !== "fixed_bedtime") };
}
