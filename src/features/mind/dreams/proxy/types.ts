export type StandinPersona = "adventurer" | "child_self" | "cat" | "custom";
export type StandinRisk = "calm" | "curious" | "wild";
export type StandinStatus = "dispatched" | "generating" | "choice_pending" | "revealed";
export type StandinSource = "user" | "continuation" | "autonomous" | "completion" | "lazy_bed" | "story";

export interface StandinBranches {
  a: string;
  b: string;
}

export interface StandinProfile {
  /** Letters so far. */
  totalDispatches: number;
  consecutiveNights: number;
  /** Like all dates here, by the UTC calendar. */
  lastDispatchDate: string;
  unlockedDiary: boolean;
  topImagery: Readonly<Record<string, number>>;
  /** Missions so far. */
  seriesEpisode: number;
  collectedKeepsakes: Readonly<Record<string, number>>;
  discoveredRareEvents: readonly string[];
  customKeepsakeNames: Readonly<Record<string, string>>;
  personaArcProgress: Readonly<Partial<Record<StandinPersona, number>>>;
  lastSideNote?: string;
  lastSideNoteUpdatedAt?: number;
  lastAutonomousCheckDate?: string;
  lastLazyBedEpisodeDate?: string;
  lastRareEventAt?: number;
}

/** Velmo on her way through a dream in the user's place. */
export interface StandinMission {
  /** "standin_" and the moment of the departure. */
  id: string;
  wish: string;
  persona: StandinPersona;
  personaLabel: string;
  risk: StandinRisk;
  dispatchedAt: number;
  revealAfter: number;
  status: StandinStatus;
  isContinuation?: boolean;
  continuationOfId?: string;
  continuationChoice?: string;
  isAutonomous?: boolean;
  seriesEpisode: number;
  /** A sentence left before sleep, which the letter answers. */
  bedtimeClosing?: string;
  source: StandinSource;
  linkedDreamId?: string;
  linkedStoryEpisodeId?: string;
  isRareEvent?: boolean;
  branchPrompt?: StandinBranches;
  branchChoice?: "a" | "b";
}

/** The letter that she brings along in the morning. */
export interface StandinReport {
  id: string;
  missionId: string;
  title: string;
  acts: string[];
  standinMessage: string;
  keywords: string[];
  mood: string;
  item: string;
  contrastNote: string;
  imageUris: string[];
  panelCaptions: string[];
  revealedAt: number;
  isRareEvent: boolean;
  isAutonomous?: boolean;
  branchChoices?: StandinBranches;
  seriesEpisode: number;
  bedtimeClosing?: string;
  keepsakeId: string;
  rareEventId?: string;
  source: StandinSource;
  linkedDreamId?: string;
  dreamDebtNote?: string;
  /** Something she added by herself; `accepted` once the user has said what he thinks of it. */
  fabrication?: { detail: string; accepted?: boolean };
  personaArcBeat?: string;
  seasonTag: string;
  deepSleepBonus?: string;
  gardenSeedId?: string;
  gardenSeedName?: string;
  energyEarned: number;
  mergedToDiary?: boolean;
  mergeText?: string;
  /** Whether all that it earns was claimed; a letter without a note of this is one of the time before. */
  isRewarded?: boolean;
  /** Whether it lies in the conversation; a letter without a note of this is one of the time before. */
  isPosted?: boolean;
}

/** An object from a dream. */
export interface Keepsake {
  readonly id: string;
  readonly name: string;
  readonly emoji: string;
  /** Told once somebody has it. */
  readonly lore: string;
  /** Each of them names it inside a text. */
  readonly aliases: readonly string[];
  readonly energyValue: number;
}

export interface RareEvent {
  readonly id: string;
  readonly title: string;
  readonly emoji: string;
  readonly lore: string;
  readonly titleAliases: readonly string[];
  readonly item: string;
  readonly standinMessage: string;
}
