/*
 * Picks the one invitation that fits the moment and decides separately whether it may be spoken.
 * The choice runs down a fixed order and stops at the first match, while speaking depends on a
 * record of what was said since 17:00. The functions keep no state: callers pass in the time and
 * the record and store the new record themselves. They must also bring the record to the current
 * day key first, because the speaking check does not compare it.
 */
import { HOUR_MS, localClock, rollCivilDays } from "@/core/time";
import type { Chapter7Step } from "@/features/play/ritual/tonight/types";

export type PetInviteId =
  | "ritual_resume"
  | "garden_harvest"
  | "garden_wither"
  | "seed_unplanted"
  | "ritual_start"
  | "morning_checkin"
  | "last_night_rough"
  | "inbox_unread";

/** The one thing that is worth doing now. */
export interface PetInvite {
  id: PetInviteId;
  text: string;
  action: "chapter7" | "garden" | "morning_checkin" | "report" | "inbox";
}

export interface PetInviteContext {
  /** Epoch milliseconds. */
  now: number;
  chapter7Step: Chapter7Step;
  canHarvest: boolean;
  hasWither: boolean;
  unusedSeedCount: number;
  emptyPlots: number;
  /** The check-in is done, or nobody asks for one. */
  morningCheckInDone: boolean;
  /**
   * Missing and 0 both mean that there is no score to judge, so neither counts as a rough night.
   */
  lastNightScore?: number;
  hasUnreadInbox: boolean;
}

export interface PetInviteSpeakRecord {
  dayKey: string;
  spokenIds: readonly string[];
  /**
   * The budget counts these times, not the ids, which are kept without duplicates.
   */
  spokenAt: readonly number[];
}

export const PET_INVITE_MAX_SPEAK = 2;
export const PET_INVITE_SPEAK_GAP_MS = 3 * HOUR_MS;
const EVENING = 17;
const ROUGH_SCORE = 60;

/** From 17:00 to 17:00, named after its evening. */
export function petInviteDayKey(at: number): string {
  const { date, hour } = localClock(at);
  return hour < EVENING ? rollCivilDays(date, -1) : date;
}

export const isTaskInviteQuietHour = (hour: number): boolean => hour >= 11 && hour < EVENING;
/**
 * This window crosses midnight, hence "or" where the other windows use "and".
 */
export const hourInRitualStartWindow = (hour: number): boolean => hour >= 19 || hour < 2;
export const hourInMorningCheckInWindow = (hour: number): boolean => hour >= 5 && hour < 11;
export const hourInRoughSleepWindow = (hour: number): boolean => hour >= EVENING && hour < 23;

const UNFINISHED: Partial<Record<string, string>> = {
  mood: "心情还没点完。",
  smash: "泄压还没倒完。",
  feel: "感受还没留下。",
  portrait: "今夜态还在桌上。",
  draw: "签还没抽。",
  event: "这一幕还没做完。",
  planted: "种子可以去花园了。",
};

/**
 * The order of the checks is the priority. A ritual left halfway beats all else, at any hour; the
 * unread inbox comes last.
 */
export function resolvePetInvite(context: PetInviteContext): PetInvite | null {
  const { now, chapter7Step: step, unusedSeedCount, emptyPlots, lastNightScore = 0 } = context;
  const { hour } = localClock(now);
  if (step !== "intro" && step !== "done") {
    const text = UNFINISHED[step] ?? "今晚还没走完。";
    return { id: "ritual_resume", text, action: step === "planted" ? "garden" : "chapter7" };
  }
  if (context.canHarvest) return { id: "garden_harvest", text: "露水可以采了。", action: "garden" };
  if (context.hasWither) return { id: "garden_wither", text: "有一株在蔫，去看看？", action: "garden" };
  // Seeds are mentioned only after the ritual is done, and only if a plot is free for them.
  if (unusedSeedCount > 0 && emptyPlots > 0 && step === "done") {
    return { id: "seed_unplanted", text: "种子还在抽屉，种下去才会长。", action: "garden" };
  }
  if (hourInRitualStartWindow(hour) && step === "intro") {
    return { id: "ritual_start", text: "今晚仪式还没走，三分钟就好。", action: "chapter7" };
  }
  if (hourInMorningCheckInWindow(hour) && !context.morningCheckInDone) {
    return { id: "morning_checkin", text: "醒了的话，留一句昨晚就行。", action: "morning_checkin" };
  }
  // 59 is rough and 60 is not.
  const isRough = lastNightScore > 0 && lastNightScore < ROUGH_SCORE;
  if (hourInRoughSleepWindow(hour) && isRough && step === "intro") {
    return { id: "last_night_rough", text: "昨晚有点碎。要不要先看一眼？", action: "report" };
  }
  return context.hasUnreadInbox ? { id: "inbox_unread", text: "有一封没拆。", action: "inbox" } : null;
}

export const emptySpeakRecord = (dayKey: string): PetInviteSpeakRecord => ({ dayKey, spokenIds: [], spokenAt: [] });

export function canSpeakInvite({ id }: PetInvite, { spokenIds, spokenAt }: PetInviteSpeakRecord, now: number): boolean {
  if (isTaskInviteQuietHour(localClock(now).hour) || spokenIds.includes(id)) return false;
  // With nothing said yet the gap becomes infinite, so the first invitation passes.
  const last = spokenAt.at(-1) ?? Number.NEGATIVE_INFINITY;
  return spokenAt.length < PET_INVITE_MAX_SPEAK && now - last >= PET_INVITE_SPEAK_GAP_MS;
}

/**
 * Returns a new record and leaves the given one untouched. It checks no limits, so canSpeakInvite
 * has to come first.
 */
export const markInviteSpoken = (
  { dayKey, spokenIds, spokenAt }: PetInviteSpeakRecord,
  { id }: PetInvite,
  now: number,
): PetInviteSpeakRecord => ({
  dayKey,
  spokenIds: [...new Set([...spokenIds, id])],
  spokenAt: [...spokenAt, now],
});
