import { getAnalysisNightState } from "./nightAnalysis";
import { isStillPhone } from "./phoneMotion";
import { effectiveSleepDurationMinutes } from "./sleepMinutes";
import type { SleepNight, StageMetric, StoredNight } from "./types";

const TOLERANCE_MINUTES = 3;

/** Only stages that make up the sleep are known. The user's own are estimates, and told as such. */
function knowsStages(night: StoredNight, durationMinutes: number): boolean {
  const asleep = night.deepMinutes + night.lightMinutes + night.remMinutes;
  const isWhole = Math.abs(asleep - durationMinutes) <= TOLERANCE_MINUTES;
  return asleep > 0 && (isWhole || night.primarySource === "user_self_report");
}

/** Beds and phones count by the half minute, which nobody can tell of sleep. */
const inWholeMinutes = (night: StoredNight): StoredNight => ({
  ...night,
  durationMinutes: Math.round(night.durationMinutes),
  deepMinutes: Math.round(night.deepMinutes),
  lightMinutes: Math.round(night.lightMinutes),
  remMinutes: Math.round(night.remMinutes),
  awakeMinutes: Math.round(night.awakeMinutes),
  latencyMinutes: night.latencyMinutes === undefined ? undefined : Math.round(night.latencyMinutes),
});

function tell(measured: StoredNight): SleepNight {
  const night = inWholeMinutes(measured);
  const durationMinutes = effectiveSleepDurationMinutes(night) || night.durationMinutes;
  const isStill = night.primarySource === "phone_motion" && isStillPhone(night.deepMinutes, durationMinutes);
  const isStaged = !isStill && knowsStages(night, durationMinutes);
  /** A stage without any minutes is a result only where somebody looked for it. */
  const minutesOf = (stage: StageMetric) =>
    night[stage] > 0 || night.fieldSources?.sleepStages?.recordedMetrics?.includes(stage) ? night[stage] : undefined;
  const hasScore = !isStill && night.score > 0 && night.score <= 100 && getAnalysisNightState(night) !== "fragment";
  return {
    ...night,
    durationMinutes: isStill ? undefined : durationMinutes,
    lainMinutes: isStill ? durationMinutes : undefined,
    score: hasScore ? night.score : undefined,
    deepMinutes: isStaged ? minutesOf("deepMinutes") : undefined,
    lightMinutes: isStaged ? minutesOf("lightMinutes") : undefined,
    remMinutes: isStaged ? minutesOf("remMinutes") : undefined,
    awakeMinutes: minutesOf("awakeMinutes"),
    latencyMinutes: isStill ? undefined : night.latencyMinutes,
    // The phone was taken up, or its user wrote at three: that somebody was awake is known, but not that nobody was.
    awakenings: isStill ? night.awakenings || undefined : night.awakenings,
  } as object as SleepNight;
}

/** Who compares nights by identity finds the same one as long as nothing new is stored. */
const made = new WeakMap<StoredNight, SleepNight>();

/** The one place where it is decided what a night's figures are worth. */
export function toldNight(stored: StoredNight): SleepNight {
  const night = made.get(stored) ?? tell(stored);
  made.set(stored, night);
  return night;
}
