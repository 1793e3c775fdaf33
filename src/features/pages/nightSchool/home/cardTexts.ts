/*
 * Turns one `CardStanding` into the way, the button's label, the badge and the heading of the
 * card. `wayOfCard`, `callToAction` and `headingOf` first pass the phase through `withOpenDoors`,
 * while `statusBadge` weighs the raw phase and the always-open switch itself. A new phase or a
 * changed rule for open doors therefore has to be followed through all of them, or the label and
 * the way drift apart.
 */
import { CHAPTER7_BRAND, CHAPTER7_CTA, CHAPTER7_TAGLINE } from "@/features/play/garden/rules/constants";
import type { NightSchoolEpisode } from "@/features/play/nightSchool/classTypes";
import { withOpenDoors } from "@/features/play/nightSchool/entry";
import { isSeasonFinale, seasonShortLabel } from "@/features/play/nightSchool/lessons/curriculum";
import { episodePreviewLine } from "@/features/play/nightSchool/lessons/episode";
import type { NightSchoolPhase } from "@/features/play/nightSchool/lessons/phase";
import { episodeDisplayLabel } from "@/features/play/nightSchool/store/state";
import { formatCountdown, getMsUntilNightSchoolOpen } from "@/features/play/nightSchool/switches";
import { getDreamQuest } from "../quests/catalogue";

/**
 * The step to which the countdown is rounded up: 61,000 ms left become 2 × 60,000 = 120,000, so
 * the label holds still within a minute.
 */
const MINUTE_MS = 60_000;

export interface CardStanding {
  /**
   * The phase as resolved, before `isAlwaysOpen` is applied to it.
   */
  phase: NightSchoolPhase;
  episode: NightSchoolEpisode;
  /** Dream quests instead of classes. */
  isQuest: boolean;
  isLab: boolean;
  isAlwaysOpen: boolean;
  /**
   * Takes the place of the subtitle of a class; a quest's heading ignores it.
   */
  labLine?: string;
}

/** Where pressing the card leads; nowhere while the doors are shut. */
export const wayOfCard = ({ phase, isAlwaysOpen }: CardStanding): NightSchoolPhase | null => {
  const shown = withOpenDoors(phase, isAlwaysOpen);
  return shown === "locked" || shown === "completed_tonight" ? null : shown;
};

/** The time until class in whole minutes: the card is drawn anew with each of them. */
const untilOpen = () => formatCountdown(Math.ceil(getMsUntilNightSchoolOpen() / MINUTE_MS) * MINUTE_MS);

export function callToAction(standing: CardStanding): string {
  const { phase, episode, isQuest, isAlwaysOpen } = standing;
  const shown = withOpenDoors(phase, isAlwaysOpen);
  if (shown === "reveal_pending") return "晨间打卡 · 揭晓预言";
  if (shown === "locked") return `20:00 开课 · ${untilOpen()}`;
  // Asks the raw phase, not `shown`, so that a finished class keeps its own label even behind
  // doors that are always open.
  if (phase === "completed_tonight") return isAlwaysOpen ? "恒开门 · 再进一次" : "今晚已归档 ✓";
  if (shown === "between_seasons") return "查看周肖像";
  if (isQuest) return CHAPTER7_CTA;
  return isSeasonFinale(episode.episodeIndex) ? "进入结业夜课堂" : "进入今晚课堂";
}

export function statusBadge({ phase, episode, isQuest, isLab, isAlwaysOpen }: CardStanding): string {
  // The two phases left out keep their own badge, since they tell of something other than the
  // doors.
  if (isAlwaysOpen && phase !== "between_seasons" && phase !== "reveal_pending") return "恒开门";
  switch (phase) {
    case "reveal_pending":
      return isLab ? "实验待开奖" : "Velmo预言 · 待揭晓";
    case "locked":
      return "未开门";
    case "between_seasons":
      return "本周结业";
    case "completed_tonight":
      return "已完课";
    case "open":
      // The finale comes first, so on that night neither a quest nor the lab shows its own badge.
      if (isSeasonFinale(episode.episodeIndex)) return "结业夜 · 已开门";
      if (isQuest) return "今夜已开门";
      return isLab ? "今晚实验课" : "20:00 已开门";
  }
}

export function headingOf(standing: CardStanding): { title: string; subtitle: string; place: string } {
  const { phase, episode, isQuest, isAlwaysOpen, labLine } = standing;
  const { episodeIndex, season } = episode;
  // An index of 0 is the prologue, here and in the classes below, and gets a word instead of a
  // number.
  if (isQuest) {
    const quest = getDreamQuest(season, episodeIndex);
    return {
      title: `${CHAPTER7_BRAND} · ${episodeIndex ? `第 ${episodeIndex} 夜` : "序章夜"}`,
      subtitle: `${quest.title} · ${CHAPTER7_TAGLINE}`,
      place: quest.scene,
    };
  }
  const isShut = withOpenDoors(phase, isAlwaysOpen) === "locked";
  return {
    title: `Velmo夜校 · ${episodeDisplayLabel(episodeIndex, season)}`,
    subtitle: labLine ?? (isShut ? `今晚预告 · ${episodePreviewLine(episode)}` : episode.headline),
    place: `${seasonShortLabel(season)} · ${episodeIndex ? `${episodeIndex}/7 集` : "序章"}`,
  };
}
