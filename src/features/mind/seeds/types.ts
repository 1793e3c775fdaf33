export type NightEventTag = "seal" | "soothe" | "body" | "social" | "thought" | "anger" | "empty";
export type NightEventPlay = "seal_bottle" | "night_post" | "ritual";

/** One of the thirty acts that may close an evening. */
export interface NightEvent {
  readonly id: string;
  readonly name: string;
  readonly verb: string;
  readonly seedId: string;
  readonly seedName: string;
  /** The name of the grown plant. */
  readonly seedStageReady: string;
  readonly blurb: string;
  /** What the event answers; the first one is named as the reason for drawing it. */
  readonly tags: readonly NightEventTag[];
  /** How ready for sleep somebody is whom the event suits, from 0 to 1. */
  readonly gateRange: readonly [low: number, high: number];
  readonly baseWeight: number;
  readonly playable: NightEventPlay;
}

export interface SeedMeta {
  readonly id: string;
  readonly name: string;
  readonly stageReady: string;
  readonly source: string;
  readonly blurb: string;
}

/** What can be picked to be put away. The last one of each list is "other", with a line of one's own. */
export interface ResidueCard {
  readonly id: string;
  readonly title: string;
  readonly body: string;
}

/** How many of each kind lie in the bag. */
export type SeedInventory = Readonly<Record<string, number>>;

export interface NightActRecord {
  nightDate: string;
  eventId: string;
  seedId: string;
  residueId?: string;
  residueNote?: string;
  seEarned: number;
}

/** By night and event: "2025-01-31:E07". */
export type NightActs = Readonly<Record<string, NightActRecord>>;

/** A seed that came with a letter. */
export interface LetterSeed {
  nightDate: string;
  seedId: string;
  reportId: string;
}

/** What the cloud holds of the bag, and of where its seeds came from. */
export interface GardenSeedsSyncPayload {
  inventory: SeedInventory;
  nightActs: NightActs;
  letterSeeds: readonly LetterSeed[];
}

export type SeenStage = "seed" | "sprout" | "half" | "ready" | "harvested" | "wither";

export interface SleepAtlasEntry {
  seedId: string;
  unlockedAt: string;
  timesPlanted: number;
  timesHarvested: number;
  totalSeEarned: number;
  stagesSeen: readonly SeenStage[];
  sourceEvent: string;
  lastResidueNote?: string;
}

export type SleepAtlas = Readonly<Record<string, SleepAtlasEntry>>;
