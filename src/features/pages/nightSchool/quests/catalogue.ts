/*
 * Builds the list of quests once, at load, from season one, and looks single evenings up in it.
 * Seasons 2 and 3 are copies with their own ids, titles, scenes and teases, and they leave out the
 * prologue. What the list lacks is answered from season one.
 */
import { SEASON_ONE } from "./seasonOne";
import type { DreamQuest } from "./types";

const FIRST: readonly DreamQuest[] = SEASON_ONE.map((quest) => ({ ...quest, season: 1 }));
const [LAST_EPISODE, MARKS] = [7, { 2: "潮汐", 3: "星尘" } as const];

/** A later season: the same evenings in another light. */
const again = (season: 2 | 3): DreamQuest[] =>
  FIRST.filter(({ episode }) => episode > 0).map((quest) => ({
    ...quest,
    season,
    id: quest.id.replace(/^s1_/, `s${season}_`),
    title: `S${season} · ${quest.title}`,
    scene: `${MARKS[season]}·${quest.scene}`,
    nextTease: season === 2 ? quest.nextTease.replace("S2", "S3") : "入夜长廊继续为你亮着。",
  }));

const QUESTS: readonly DreamQuest[] = [...FIRST, ...again(2), ...again(3)];

/** The prologue, and then the seasons. */
export const listDreamQuests = (): readonly DreamQuest[] => QUESTS;

/**
 * Season 4, evening 3 isn't listed and gives season 1, evening 3. Evening 9 is brought down to 7,
 * and evening 0 gives the one prologue in whatever season.
 */
export function getDreamQuest(season: number, episode: number): DreamQuest {
  const find = (inSeason: number, wanted: number) =>
    QUESTS.find((quest) => quest.season === inSeason && quest.episode === wanted);
  const nearest = Math.min(LAST_EPISODE, Math.max(1, episode));
  // The cast holds as long as season one has the episodes 0 to 7 without a gap.
  return (find(season, episode) ?? find(1, episode === 0 ? 0 : nearest)) as DreamQuest;
}
