import { cutText } from "@/core/cutText";
import { buildConsumptionSleepState } from "@/features/nights/sleep/consumptionState";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { liesAwakeLately } from "@/features/nights/sleep/lyingAwake";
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
  /** The hours slept. */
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
  // Whoever follows the plan isn't measured by a score.
  if (score < GOOD_SCORE || planBlocksNow("sleepScorePrimary")) {
    return { publishType: "mood", text: mood(`${liesAwakeLately() ? "" : "今晚想早点睡，"}Velmo陪我在调整节奏…`) };
  }
  const mark = isSubjectiveEstimated || isSubjectiveEstimateNote(note) ? "（主观估算）" : "";
  return {
    publishType: "checkin",
    text: `${prefix}最近一晚睡眠分 ${score}${mark}，和Velmo一起继续观察趋势～`,
    sleepScore: String(score),
    sleepDuration: has.duration ? hoursOf(duration) : undefined,
    nightDate,
  };
}

/**
 * The story of the last known night, for others; nothing while there is none. Only what was measured is told in figures, and
 * nothing of what the user noted for himself and Velmo. A night without a score is no check-in.
 */
export function buildLastNightStoryIntent({ nickname }: { nickname?: string }): DiscoverIntent | null {
  const { record, headline, publicLine } = buildLastNightSummary();
  const nightDate = buildConsumptionSleepState().lastNight?.nightDate;
  if (!record || !nightDate) return null;
  const { metricAvailability: has, duration, deepRatio, score } = record;
  // Whoever follows the plan isn't measured by a score.
  const hasScore = has.score && !planBlocksNow("sleepScorePrimary");
  const slept = formatSleepDuration(duration);
  const figures = [
    has.duration && `睡了 ${slept}`,
    has.deepRatio && `深睡约 ${Math.round(deepRatio * 100)}%`,
    hasScore && `睡眠分 ${score}`,
  ].filter(Boolean);
  // Whoever follows the plan doesn't tell everybody so; and no length is told twice.
  const isForAll = !planBlocksNow("durationAdviceCopy") && publicLine !== `共睡 ${slept}`;
  const isNamed = nickname && nickname !== defaultProfile.nickname;
  const night = nightName(nightDate, getLastNightDate());
  const story = figures.length
    ? [headline, isForAll && publicLine, `${figures.join("，")}。`]
    : [`${night}没有数字，只有感觉。`];
  return {
    openPublish: true,
    publishType: hasScore ? "checkin" : "mood",
    draftText: paragraphs(...story, `—— ${isNamed ? nickname : "我"} 与Velmo的${night}`),
    sleepScorePrefill: hasScore ? String(score) : undefined,
    sleepDurationPrefill: has.duration ? hoursOf(duration) : undefined,
    nightDate,
  };
}

export const buildSleepReportShareIntent = (text: string, title?: string): DiscoverIntent => ({
  openPublish: true,
  publishType: "tip",
  draftText: [title?.trim() || "Velmo睡眠周报", text.trim(), "—— 来自Velmo睡眠报告"].join("\n\n"),
});

const TOOL_TEXT = 500;
const DREAM_TEXT = 160;

/** What a tool made of a dream. Letters in the diary begin with a sign that the app draws, and many phones can't. */
export const buildToolDreamIntent = (text: string): DiscoverIntent => ({
  openPublish: true,
  publishType: "dream",
  draftText: cutText(text.replaceAll("🫳 ", ""), TOOL_TEXT),
});

export interface SharedDream {
  text: string;
  imageUris: readonly string[];
  mood?: string;
}

export const buildDreamMomentsIntent = ({ text, imageUris, mood }: SharedDream): DiscoverIntent => ({
  openPublish: true,
  publishType: "dream",
  draftText: [
    `昨晚梦见：${text.length > DREAM_TEXT ? `${cutText(text, DREAM_TEXT)}…` : text}`,
    ...(mood ? [`醒来时感觉：${mood}`] : []),
  ].join("\n"),
  draftImages: [...imageUris],
});

/** A post for who has no night to tell of yet, or wants only a first sentence. */
export function buildMomentsIntent(profile: { nickname?: string }): DiscoverIntent {
  const { publishType, text, sleepScore, sleepDuration, nightDate } = buildMomentsDraft(profile);
  return {
    openPublish: true,
    publishType,
    draftText: text,
    sleepScorePrefill: sleepScore,
    sleepDurationPrefill: sleepDuration,
    nightDate,
  };
}
