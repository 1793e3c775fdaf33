/*
 * Turns a night, a diary entry and the plan's record into the few words and figures of the
 * overview card. nightOverview speaks for a night by itself, while planOverview picks between
 * device, diary and check-in, and borrows nightOverview for the last. Values that are missing
 * become a dash or a phrase here, so the card can print each metric as it comes.
 */
import { twoDigits } from "@/core/time";
import { NIGHT_EXCLUSION_LABELS, nightFactSourceLabel } from "@/features/mind/cbti/store/nightFacts";
import { diaryToCore } from "@/features/mind/cbti/store/planStore";
import type { CbtiDiaryEntry, CbtiNightFact } from "@/features/mind/cbti/types";
import { analysisMetricValue } from "@/features/nights/sleep/nightAnalysis";
import type { SleepNight } from "@/features/nights/sleep/types";
import { checkInAnswers } from "@/features/nights/sleepWording/checkInAnswers";
import { formatMeasuredMinutes, LAIN } from "@/features/nights/sleepWording/format";
import { isToldByLying } from "@/features/nights/sleepWording/nightLead";
import { nightMetrics } from "@/features/user/planMode/diaryRules";

export interface Metric {
  label: string;
  value: string;
}

const NOTHING = "—";
const NOT_MEASURED = "未测得";

const heartMetric = (night: SleepNight | null): Metric => {
  const heart = night && analysisMetricValue(night, "heart");
  return { label: "夜间心率", value: heart === null ? NOT_MEASURED : `${Math.round(heart)}次/分` };
};

/** 7h05m, 6h */
function shortHours(minutes: number | null | undefined): string {
  // Rounding comes before the split into hours and minutes, so 59.6 becomes 1h and not 0h60m.
  // Null, zero and NaN all fail the next test and give the dash.
  const whole = Math.round(minutes ?? 0);
  if (!(whole > 0)) return NOTHING;
  const rest = whole % 60;
  return `${Math.floor(whole / 60)}h${rest ? `${twoDigits(rest)}m` : ""}`;
}

/**
 * Unlike in shortHours, zero is a real answer here: falling asleep at once reads 0分, and only a
 * missing value gives the dash.
 */
const shortMinutes = (minutes: number | null | undefined) =>
  typeof minutes === "number" ? `${Math.round(minutes)}分` : NOTHING;

interface NightOverview {
  score: number | null;
  /** How the night felt to the user, where it has no score. */
  feeling?: string;
  metrics: Metric[];
}

/** What was measured; of a night that nothing measured, what the user told of it. */
export function nightOverview(night: SleepNight): NightOverview {
  const duration = analysisMetricValue(night, "duration");
  const deep = analysisMetricValue(night, "deep");
  const score = analysisMetricValue(night, "score");
  const heart = heartMetric(night);
  // A share needs both values and a duration above zero, which keeps the division from yielding
  // Infinity or NaN. Deep sleep of 84 in 420 minutes gives 20%.
  const hasShare = deep !== null && duration !== null && duration > 0;
  const answers = checkInAnswers(night).map(([label, value]) => ({ label, value }));
  const told = answers.filter(({ label }) => label === "就寝" || label === "早上感觉");
  const isToldOnly = duration === null && heart.value === NOT_MEASURED && told.length > 0;
  // What stands first needs no second place.
  const { lainMinutes } = night;
  // Either a metric or false. When present, the time lain takes the first place instead of the
  // sleep duration, also among the told answers.
  const lain = lainMinutes !== undefined &&
    !isToldByLying(night) && { label: LAIN, value: formatMeasuredMinutes(lainMinutes) };
  const unknown = lainMinutes === undefined ? "未记录" : NOT_MEASURED;
  return {
    score,
    feeling: score === null ? answers.find(({ label }) => label === "感受")?.value : undefined,
    metrics: isToldOnly
      ? [...(lain ? [lain] : []), ...told]
      : [
          lain || { label: "睡眠", value: duration === null ? unknown : formatMeasuredMinutes(duration) },
          { label: "深睡占比", value: hasShare ? `${Math.round((deep / duration) * 100)}%` : NOT_MEASURED },
          heart,
        ],
  };
}

/** Last night as the plan counts it: by its main device where it has one, else by the diary. */
export function planOverview(input: {
  entry: CbtiDiaryEntry | null;
  fact: CbtiNightFact | null;
  /** The same date's night as a device measured it. */
  night: SleepNight | null;
}) {
  const { entry, fact, night } = input;
  // A device record without metrics gives way to a diary entry, but without an entry it stays, so
  // that its reason or the wait for a sync can be told.
  const measured = fact?.mode === "device" && !(entry && !fact.metrics) ? fact : null;
  // The check-in speaks only where neither the diary nor a device does, and only if it holds a
  // feeling; otherwise the texts below apply.
  const told = night && !entry && !measured ? nightOverview(night) : null;
  if (told?.feeling) return { eyebrow: "昨晚 · 按你的晨间打卡", line: told.feeling, metrics: told.metrics };
  const { tstMin, solMin } = measured
    ? (measured.metrics ?? {})
    : { tstMin: entry && nightMetrics(diaryToCore(entry))?.tstMin, solMin: entry?.solMin };
  // Diary times win the line even when the figures come from the device. An entry that lacks a
  // time still gives a line, with a dash in its place.
  const times = entry && `${entry.bedTime ?? NOTHING} 上床，${entry.wakeTime ?? NOTHING} 起床`;
  const why = measured?.reason ? (NIGHT_EXCLUSION_LABELS[measured.reason] ?? "这晚不计入计划") : null;
  // With neither diary times nor a reason, 450 minutes in bed read 在床 7h30m; a missing or zero
  // value falls through to the waiting text.
  const inBed = measured?.metrics?.tibMin;
  return {
    eyebrow: measured ? `昨晚 · ${nightFactSourceLabel(measured)}` : "昨晚 · 按你的日记",
    line: times ?? why ?? (inBed ? `在床 ${shortHours(inBed)}` : measured ? "等待设备同步" : "还没记昨晚"),
    metrics: [
      { label: measured ? "睡着（设备）" : "睡着（日记）", value: shortHours(tstMin) },
      { label: "入睡用时", value: shortMinutes(solMin) },
      heartMetric(night),
    ],
  };
}
