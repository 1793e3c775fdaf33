import type { MINIGAME_CATALOG } from "@/features/play/garden/rules/constants";

export interface DreamQuestClue {
  id: string;
  title: string;
  /** What there is to see. */
  body: string;
  lessonLines: readonly [string, string];
}

/** An evening's page of the picture book: a place, something found there, and a seed to take along. */
export interface DreamQuest {
  season: 1 | 2 | 3;
  id: string;
  /** 0 is the prologue. */
  episode: number;
  title: string;
  scene: string;
  enterLines: readonly string[];
  clues: readonly [DreamQuestClue, DreamQuestClue, DreamQuestClue];
  classmatePrompt: string;
  minigame: (typeof MINIGAME_CATALOG)[number]["id"];
  minigameIntro: string;
  ceremonyLines: readonly string[];
  seedId: string;
  seedLabel: string;
  seedHint: string;
  nextTease: string;
}
