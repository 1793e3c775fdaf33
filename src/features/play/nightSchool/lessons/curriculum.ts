/*
 * Turns a count of nights into a season and an episode, and those into the lesson, title and
 * labels of a class. Lookups go through getCurriculumTemplate, which picks the shared lesson, lays
 * the one for the user's concern over it and falls back to the first class when nothing fits. The
 * count is cleaned before it is split, so callers may pass a missing, negative or broken number.
 */
import type { HomeInsightAction } from "@/features/mind/insights/pipeline/dailyBundle";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import type { MainConcern } from "@/features/user/profile/types";
import { getForcedNightSchoolEpisodeSync } from "../preferences";
import { CONCERN_LESSONS, type Lesson, OWN_LESSONS, PROLOGUE, SEASONS } from "./seasons";

export const NIGHT_SCHOOL_EPISODES_PER_SEASON = 7;
export const NIGHT_SCHOOL_MAX_SEASON = 3;
/** Five years of nights. */
const MOST_PROGRESS = 1825;

/** Episode 0 is the prologue of all seasons. */
export interface SeasonEpisode {
  season: number;
  episode: number;
}

export interface CurriculumTemplate {
  episodeIndex: number;
  headline: string;
  bodyByConcern: Partial<Record<MainConcern, string>>;
  defaultBody: string;
  action: HomeInsightAction;
  actionLabel: string;
  enableProphecy: boolean;
}

type Concern = MainConcern | null | undefined;

export function resolveSeasonEpisode(chapterProgress?: number): SeasonEpisode {
  // A missing count or NaN becomes 0, 7.9 becomes 7 and a negative count becomes 0. Beyond the cap
  // the place stands still: 1825 and 1826 both give season 3, episode 5.
  const nights = Math.min(MOST_PROGRESS, Math.max(0, Math.floor(chapterProgress || 0)));
  if (nights === 0) return { season: 1, episode: 0 };
  // One is taken off first so that night 7 still closes season 1 (6 / 7 gives 0), while night 8
  // opens season 2. The season stops at the last one but the episodes go round: night 22 is season
  // 3, episode 1.
  const season = Math.floor((nights - 1) / NIGHT_SCHOOL_EPISODES_PER_SEASON) + 1;
  return {
    season: Math.min(NIGHT_SCHOOL_MAX_SEASON, season),
    episode: ((nights - 1) % NIGHT_SCHOOL_EPISODES_PER_SEASON) + 1,
  };
}

/** Tonight's episode: the developer's, else that of the nights recorded so far. */
export function resolveEffectiveSeasonEpisode(chapterProgress?: number): SeasonEpisode {
  const forced = getForcedNightSchoolEpisodeSync();
  // A forced episode is placed in the first season whatever the progress. The test is for null
  // because 0, the prologue, is a valid choice.
  return forced === null ? resolveSeasonEpisode(chapterProgress) : { season: 1, episode: forced };
}

/**
 * The argument is a count across seasons: 7 leads to season 2, episode 1.
 */
export const nextSeasonEpisode = (episode = 0): SeasonEpisode => resolveSeasonEpisode(episode + 1);

export const isSeasonFinale = (episode: number): boolean => episode === NIGHT_SCHOOL_EPISODES_PER_SEASON;

const SEASON_LABELS: Readonly<Record<number, string>> = {
  1: "第一季 · 打基础",
  2: "第二季 · 进阶",
  3: "第三季 · 维持",
};
export const seasonLabel = (season: number): string => SEASON_LABELS[season] ?? `第 ${season} 季`;
export const seasonShortLabel = (season: number): string => ["第一季", "第二季"][season - 1] ?? "第三季";
export const episodeShortLabel = (episode: number): string => (episode === 0 ? "序章" : `第 ${episode} 集`);
export const seasonEpisodeLabel = ({ season, episode }: SeasonEpisode): string =>
  episode === 0 ? "序章" : `${seasonShortLabel(season)} · ${episodeShortLabel(episode)}`;

/** In the first season every title has its number; later the finale has only the season's name. */
function placeOf({ season, episode }: SeasonEpisode): string {
  if (episode === 0) return "序章";
  const finale = isSeasonFinale(episode) && "结业";
  if (season === 1) return [episodeShortLabel(episode), finale].filter(Boolean).join(" · ");
  return `${seasonShortLabel(season)} · ${finale || episodeShortLabel(episode)}`;
}

/**
 * A lesson's own text for a concern wins over the general one for that concern, since it is spread
 * last.
 */
const templateOf = (lesson: Lesson, place: SeasonEpisode): CurriculumTemplate => ({
  episodeIndex: place.episode,
  headline: `${placeOf(place)} · ${lesson.title}`,
  bodyByConcern: { ...CONCERN_LESSONS, ...lesson.bodies },
  defaultBody: lesson.body,
  action: lesson.action,
  actionLabel: lesson.actionLabel,
  enableProphecy: place.episode > 1,
});

export function getCurriculumTemplate(concern: Concern, season: number, episode: number): CurriculumTemplate {
  if (episode === 0) return templateOf(PROLOGUE, { season: 1, episode });
  // An unknown season is read as the first, with the episode number kept.
  const known = SEASONS[season - 1] ? season : 1;
  const lesson = SEASONS[known - 1]?.[episode - 1];
  // An episode past the end, such as 9, gives the first class without a concern. That lesson has
  // to exist, or this call would repeat without end.
  if (!lesson) return getCurriculumTemplate(null, 1, 1);
  // Lessons for a concern replace shared ones in the first season alone; fields they leave out
  // stay as in the shared lesson.
  const own = known === 1 && concern ? OWN_LESSONS[concern]?.[episode] : undefined;
  return templateOf({ ...lesson, ...own }, { season: known, episode });
}

/** In the sleep programme no score counts, and so none is foretold. */
export const curriculumEnablesProphecy = (concern: Concern, season: number, episode: number): boolean =>
  getCurriculumTemplate(concern, season, episode).enableProphecy && !planBlocksNow("sleepScorePrimary");

export const lessonBody = ({ bodyByConcern, defaultBody }: CurriculumTemplate, concern: Concern): string =>
  (concern && bodyByConcern[concern]) || defaultBody;

/** The season that the user is in; before its first night, the prologue with it. */
export function listCurriculumForSheet(
  chapterProgress: number,
  concern: Concern = null,
): { template: CurriculumTemplate; season: number }[] {
  const { season, episode } = resolveSeasonEpisode(chapterProgress);
  const first = episode === 0 ? 0 : 1;
  // With no nights yet the list runs from 0 to 7, later from 1 to 7.
  return Array.from({ length: NIGHT_SCHOOL_EPISODES_PER_SEASON + 1 - first }, (_, index) => ({
    template: getCurriculumTemplate(concern, season, index + first),
    season,
  }));
}
