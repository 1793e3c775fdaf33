/*
 * Scores the home tasks for the present moment and returns the best of them, each with a line that
 * says why. One row per task is built afresh from the clock, the ring, last night and the diary;
 * rows that can't be done now are dropped, the rest sorted by score and cut to length. The hints
 * come from the same ranking with a longer cut. Nothing is kept between calls, so the order can
 * change with the hour.
 */
import { NIGHT_SCHOOL_ENTRY_ENABLED } from "@/core/buildSettings";
import { localClock } from "@/core/time";
import { dreamDiary } from "@/features/mind/dreams/diary/diaryStore";
import { currentLiveSensor } from "@/features/nights/devices/liveSensor";
import { getLastNight } from "@/features/nights/sleep/lastNight";
import { mustNotHurryToBed } from "@/features/nights/sleep/lyingAwake";
import { hasMorningCheckInToday } from "@/features/nights/sleep/morningCheckIn";
import { sleepNightToRecord } from "@/features/nights/sleep/sleepRecords";
import { NIGHT_SCHOOL_CLOSE_HOUR, NIGHT_SCHOOL_OPEN_HOUR } from "@/features/play/nightSchool/switches";
import { isToolAvailable } from "@/features/talk/creativeTools/creativeTools";
import type { HomeTaskId } from "./types";

/**
 * Also the size of a page in the evening tool: its first answer takes ranks 1 to 3, and "others"
 * takes ranks 4 to 6.
 */
export const TONIGHT_TASK_COUNT = 3;
const HINTED = 6;

export interface TonightRecommendation {
  id: HomeTaskId;
  score: number;
  hint?: string;
}

/** What can't be done in this app yet isn't proposed, nor an early night to who must not go to bed earlier. */
export function isOffered(id: HomeTaskId): boolean {
  if (id === "dream_record") return isToolAvailable("dream_recorder");
  if (id === "night_school_complete") return NIGHT_SCHOOL_ENTRY_ENABLED;
  return id !== "early_sleep" || !mustNotHurryToBed();
}

type Candidate = [id: HomeTaskId, isCandidate: boolean, score: number, hint: string];

/**
 * Scores only matter relative to each other. At 21:00 with no ring, no known night, no check-in
 * and night school shut, check-in has 18, early sleep 16 and sounds 14, so these three win over
 * meditation (13) and breathing (10).
 */
function candidates(): Candidate[] {
  const { hour } = localClock();
  const { connected, snapshot } = currentLiveSensor();
  // What the hints tell of is last night, not the latest one that is known.
  const night = getLastNight();
  const record = night && sleepNightToRecord(night);
  const isMorning = hour < 12;
  const hasRingSleep = (snapshot.sleepTotalMinutes ?? 0) > 0;
  // The ratio counts only when the record marks it as available. Without a night or a measured
  // ratio, breathing keeps its ordinary 10 points.
  const isShallow = record?.metricAvailability.deepRatio === true && record.deepRatio < 0.25;
  const isLateOnset = (night?.latencyMinutes ?? 0) > 30;
  // Joined by "or" because the opening hours run past midnight. This holds only while the opening
  // hour is the larger number.
  const isSchoolOpen = hour >= NIGHT_SCHOOL_OPEN_HOUR || hour < NIGHT_SCHOOL_CLOSE_HOUR;
  return [
    [
      "morning_report_checkin",
      !hasMorningCheckInToday() && hour >= 5 && hour <= 21,
      isMorning ? 28 : 18,
      isMorning ? "30 秒告诉Velmo昨晚睡得怎样，点亮连载" : "今日还没打卡，补一格睡眠故事",
    ],
    [
      "ring_sync",
      connected,
      hasRingSleep ? 12 : 18,
      hasRingSleep ? "戒指已有睡眠数据，同步即可领取" : "连接戒指后点刷新，同步昨夜睡眠",
    ],
    ["early_sleep", !connected && isOffered("early_sleep"), hour >= 17 ? 16 : 8, "23:00 前开始睡眠监测并记录"],
    ["breathing", true, isShallow ? 20 : 10, isShallow ? "昨晚深睡偏少，试试 478 呼吸" : "睡前 5 分钟放松呼吸"],
    [
      "sound_listen",
      true,
      isLateOnset ? 19 : hour >= 19 ? 14 : 6,
      isLateOnset ? "昨晚入睡偏晚，今晚听 10 分钟助眠音律" : "播放助眠音律满 10 分钟",
    ],
    [
      "dream_record",
      isOffered("dream_record"),
      dreamDiary.get().length ? 11 : isMorning ? 15 : 7,
      isMorning ? "晨起记梦，Velmo帮你留住画面" : "写下今晚或今早的梦",
    ],
    ["meditation", true, hour >= 20 && hour < 23 ? 13 : 5, "选一种冥想方式，跟着Velmo放松"],
    [
      "night_school_complete",
      isOffered("night_school_complete") && isSchoolOpen,
      hour >= 20 ? 22 : 14,
      "Velmo夜校 3 分钟，完课 +10 梦能量",
    ],
  ];
}

/** Best first. There are always enough: breathing, sounds and meditation can be done at any hour. */
export const getTonightRecommendations = (count = TONIGHT_TASK_COUNT): TonightRecommendation[] =>
  candidates()
    .filter(([, isCandidate]) => isCandidate)
    .map(([id, , score, hint]) => ({ id, score, hint }))
    .sort((one, other) => other.score - one.score)
    .slice(0, count);

/** Why to do them, for the best six. */
export const getRecommendationHints = (): ReadonlyMap<string, string | undefined> =>
  new Map(getTonightRecommendations(HINTED).map(({ id, hint }) => [id, hint]));
/**
 * Ranks everything again on each call, so take the whole map when several tasks are asked about.
 * Tasks below sixth place have no hint.
 */
export const getRecommendationHint = (taskId: string): string | undefined => getRecommendationHints().get(taskId);
