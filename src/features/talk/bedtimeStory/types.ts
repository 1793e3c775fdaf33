import type { SpeechBookmark } from "@/features/sound/voice/speak/speechTypes";

/** The evenings that belong together. There is at most one. */
export interface BedtimeStorySeries {
  id: string;
  worldId: string;
  customTheme?: string;
  /** The number of the latest episode, 0 before the first. */
  episode: number;
  startedAt: number;
  lastPlayedAt: number;
  status: string;
}

export interface BedtimeStoryEpisode {
  id: string;
  seriesId: string;
  worldId: string;
  /** The episode's number, from 1 on. */
  episode: number;
  title: string;
  /** The parts of the story, told one after another. */
  segments: string[];
  recipeId: string;
  createdAt: number;
  /** When the story was last heard to its end. */
  playedAt?: number;
  choiceMade?: "a" | "b";
  choiceText?: string;
  standinMissionId?: string;
  /** What a dream that goes on from here is told. */
  cliffhanger?: string;
  hookItem?: string;
  standinWish?: string;
  bedtimeClosing?: string;
  choice?: { a: string; b: string };
}

export interface BedtimeStoryPayload {
  series: BedtimeStorySeries | null;
  episodes: BedtimeStoryEpisode[];
}

/** Where somebody stopped listening; only of the last story, and only on this phone. */
export interface StoryPlayback {
  episodeId: string;
  owner: string;
  bookmark: SpeechBookmark;
}
