/** What kind of day a night makes for the garden. */
export type NourishKind = "harvest_rich" | "harvest_care" | "holding" | "hurt";
export type Vigor = "bud" | "half" | "bloom";

/** What a night does to the garden. */
export interface NourishResult {
  /** 0 to 100 */
  score: number;
  kind: NourishKind;
  /** Whether this garden day lets one harvest. */
  canHarvest: boolean;
  /** What every grown plant becomes. */
  vigor: Vigor;
  witherDelta: number;
  /** Nothing measured this night: it makes plants wither, but takes no life. */
  isUnmeasured?: true;
  /** Nobody knows how long the night was. */
  isUntold?: true;
}

export interface GardenPlant {
  /** 0 to 6; no two plants of a garden share a plot. */
  plotIndex: number;
  seedId: string;
  seedLabel: string;
  /** Where it came from: "event:E07", "inventory:calm_seed" or a quest's id. */
  questId: string;
  /** The date of sowing on the phone's own clock. */
  plantedNightDate: string;
  plantedAt: string;
  vigor: Vigor;
  /** 0 is healthy. */
  wither: number;
  /** The garden day of the last harvest. */
  lastHarvestDay?: string;
}

/** A pressure monster that has settled on a garden. */
export interface GardenPest {
  id: string;
  /** The plant that it weighs on. */
  plotIndex: number;
  /** 0 to 5: where it stands; no two pests of a garden share a place. */
  slot: number;
  monsterId: string;
  spawnedDay: string;
}

/** On how many nights each monster was the first one smashed. */
export type SmashCounts = Readonly<Record<string, number>>;

/** The newest night that fed the garden. Its record may still come, or change: then the plants are fed anew. */
export interface Feeding {
  nightDate: string;
  verdict: string;
  /** The plants as they were before it. */
  before: readonly GardenPlant[];
  /** Those among them on which a pest had been left standing. */
  infested: readonly string[];
}

/** The user's own garden. Its days are UTC dates: in China a garden day begins at 08:00. */
export interface DreamGardenState {
  plants: readonly GardenPlant[];
  overflowDew: number;
  overflowDewDay?: string;
  /** What harvests have brought on `gardenSeEarnedDay`. */
  gardenSeEarned: number;
  gardenSeEarnedDay?: string;
  /** Pests driven out of others' gardens on `dewVisitsDay`. */
  dewVisits: number;
  dewVisitsDay?: string;
  pests: readonly GardenPest[];
  pestSpawnDay?: string;
  /** When the server last told which pests another phone had found. */
  pestsHeardDay?: string;
  nourishKind?: NourishKind;
  lastNourishDay?: string;
  fed?: Feeding;
  /** The user whose plants the server has handed to this phone. */
  owner?: string;
  /** The plants on which phone and server last agreed, by their keys. */
  agreed?: readonly string[];
}

/** Somebody of the same class whose garden this phone plays. */
export interface RosterPeer {
  id: string;
  alias: string;
  /** An emoji. */
  avatar: string;
  avatarUri?: string;
}

export interface InboundHelper {
  peerId: string;
  alias: string;
  /** Pests that he drove away. */
  count: number;
}
