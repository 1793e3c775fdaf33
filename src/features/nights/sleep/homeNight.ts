/*
 * Picks the wording around home's night by whether it tells anything and whether its date is the
 * last night's. formatAdviceEvidence reuses that choice, so advice from an older night names the
 * date it rests on.
 */
import { getLastNightDate } from "./lastNight";
import { formatNightDateLabel } from "./nightDate";
import type { NightDate, SleepNight } from "./types";

export type HomeNightKind = "empty" | "last_night" | "recent";

/** The wording around the night that home shows: it must never call an older night the last one. */
export interface HomeNightPresentation {
  kind: HomeNightKind;
  dateLabel: string;
  nightNoun: string;
  overviewEyebrow: string;
  structureTitle: string;
  analysisSubtitle: string;
  analysisLoadingHeadline: string;
  analysisLoadingDetail: string;
  emptyObservation: string;
  factsHeading: string;
  basedOnPhrase: string;
  /**
   * True only beside an older night; without any night it stays false.
   */
  missedLastNight: boolean;
}

const FIRST_NIGHT_HINT = "有一晚记录后，Velmo会在这里读结构和近窗变化";

/**
 * One object shared by every empty answer, so callers must not change it.
 */
const EMPTY: HomeNightPresentation = {
  kind: "empty",
  dateLabel: "",
  nightNoun: "睡眠",
  overviewEyebrow: "睡眠概览",
  structureTitle: "睡眠结构",
  analysisSubtitle: FIRST_NIGHT_HINT,
  analysisLoadingHeadline: "还没有可分析的睡眠记录",
  analysisLoadingDetail: "戒指、雷达、手机监测或晨间打卡点亮第一晚后，观察会出现在这里。",
  emptyObservation: FIRST_NIGHT_HINT,
  factsHeading: "无睡眠归档",
  basedOnPhrase: "",
  missedLastNight: false,
};

export function resolveHomeNightPresentation(
  night: Pick<SleepNight, "nightDate" | "durationMinutes" | "lainMinutes" | "primarySource" | "checkInAt"> | null,
  lastNight: NightDate = getLastNightDate(),
): HomeNightPresentation {
  // Time lain steps in only for a missing duration; a duration of 0 stays 0.
  const minutes = night?.durationMinutes ?? night?.lainMinutes ?? 0;
  // A night that the user told of or checked in for counts even without minutes.
  const tellsNothing = night && minutes <= 0 && night.primarySource !== "user_self_report" && !night.checkInAt;
  if (!night || tellsNothing) return EMPTY;
  const label = formatNightDateLabel(night.nightDate);
  if (night.nightDate === lastNight) {
    return {
      kind: "last_night",
      dateLabel: label,
      nightNoun: "昨夜",
      overviewEyebrow: "昨夜概览",
      structureTitle: "昨夜睡眠结构",
      analysisSubtitle: "基于昨夜与近 7 夜生成",
      analysisLoadingHeadline: "Velmo正在整理昨夜观察…",
      analysisLoadingDetail: "综合睡眠结构、时长变化与近 7 夜基线。",
      emptyObservation: "",
      factsHeading: `昨夜 ${label}`,
      basedOnPhrase: "基于昨夜",
      missedLastNight: false,
    };
  }
  // Any other date lands here, so each text names it.
  return {
    kind: "recent",
    dateLabel: label,
    nightNoun: `${label}那晚`,
    overviewEyebrow: `${label} · 最近一晚`,
    structureTitle: `${label}睡眠结构`,
    analysisSubtitle: `基于 ${label} 那晚与近 7 夜生成`,
    analysisLoadingHeadline: `Velmo正在整理 ${label} 那晚的观察…`,
    analysisLoadingDetail: `综合 ${label} 的结构、时长变化与近 7 夜基线。`,
    emptyObservation: "",
    factsHeading: `最近一晚 ${label}`,
    basedOnPhrase: `基于 ${label} 那晚`,
    missedLastNight: true,
  };
}

/**
 * Blank evidence gives undefined instead of a label with nothing behind it.
 */
export function formatAdviceEvidence(
  evidence: string,
  night: SleepNight | null,
  lastNight?: NightDate,
): string | undefined {
  const text = evidence.trim();
  if (!text) return undefined;
  // An undefined lastNight falls back to the default there, the current last night.
  const { kind, basedOnPhrase } = resolveHomeNightPresentation(night, lastNight);
  return kind === "recent" ? `依据：${basedOnPhrase}，${text}` : `依据：${text}`;
}
