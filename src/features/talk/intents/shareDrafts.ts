import { buildConsumptionSleepState } from "@/features/nights/sleep/consumptionState";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { isSubjectiveEstimateNote } from "@/features/nights/sleepSafety/sleepSafety";
import { nightName } from "@/features/nights/sleepWording/nightName";
import { formatSleepDuration } from "@/features/nights/sleepWording/sleepDuration";
import { buildLastNightSummary } from "@/features/nights/sleepWording/sleepSummary";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import { defaultProfile } from "@/features/user/profile/profileStore";
import type { DiscoverIntent } from "./discoverIntent";

export interface MomentsDraft {
  publishType: "checkin" | "mood";
  text: string;
  sleepScore?: string;
  /** Hours. */
  sleepDuration?: string;
  nightDate?: string;
}

const GOOD_SCORE = 80;
const paragraphs = (...texts: (string | false | undefined)[]) => texts.filter(Boolean).join("\n\n");

const hoursOf = (duration: number): string => String(Number(duration.toFixed(1)));

/** A first sentence for a post about last night. */
export function buildMomentsDraft({ nickname }: { nickname?: string } = {}): MomentsDraft {
  const { lastRecord, lastNight, isSubjectiveEstimated } = buildConsumptionSleepState();
  const nightDate = lastNight?.nightDate;
  const prefix = nickname && nickname !== defaultProfile.nickname ? `${nickname} ` : "";
  const isPlanned = planBlocksNow("earlyBedPersonaCopy");
  const mood = (line: string) => `${prefix}${isPlanned ? "在跟Velmo做睡眠节律计划，每天按时起床…" : line}`;
  if (!lastRecord || !nightDate) {
    return { publishType: "mood", text: mood("今晚想早点睡，Velmo陪我从第一晚开始记录…") };
  }
  const { score, duration, note, metricAvailability: has } = lastRecord;
  if (score < GOOD_SCORE) return { publishType: "mood", text: mood("今晚想早点睡，Velmo陪我在调整节奏…"), nightDate };
  const mark = isSubjectiveEstimated || isSubjectiveEstimateNote(note) ? "（主观估算）" : "";
  return {
    publishType: "checkin",
    text: `${prefix}最近一晚睡眠分 ${score}${mark}，和Velmo一起继续观察趋势～`,
    sleepScore: String(score),
    sleepDuration: has.duration ? hoursOf(duration) : undefined,
    nightDate,
  };
}

/** The story of the last known night; nothing while there is none. Only what was measured is told in figures. */
export function buildLastNightStoryIntent({ nickname }: { nickname?: string }): DiscoverIntent | null {
  const { record, headline, oneLiner } = buildLastNightSummary();
  const nightDate = buildConsumptionSleepState().lastNight?.nightDate;
  if (!record || !nightDate) return null;
  const { metricAvailability: has, duration, deepRatio, score, note } = record;
  const figures = [
    has.duration && `睡了 ${formatSleepDuration(duration)}`,
    has.deepRatio && `深睡约 ${Math.round(deepRatio * 100)}%`,
    has.score && `睡眠分 ${score}`,
  ].filter(Boolean);
  const isNamed = nickname && nickname !== defaultProfile.nickname;
  const signature = `—— ${isNamed ? nickname : "我"} 与Velmo的${nightName(nightDate, getLastNightDate())}`;
  return {
    openPublish: true,
    publishType: "checkin",
    draftText: paragraphs(headline, oneLiner, figures.length > 0 && `${figures.join("，")}。`, note?.trim(), signature),
    sleepScorePrefill: has.score ? String(score) : undefined,
    sleepDurationPrefill: has.duration ? hoursOf(duration) : undefined,
    nightDate,
  };
}

export const buildSleepReportShareIntent = (text: string, title?: string): DiscoverIntent => ({
  openPublish: true,
  publishType: "tip",
  draftText: [title?.trim() || "Velmo睡眠周报", text.trim(), "—— 来自Velmo睡眠报告"].join("\n\n"),
});
