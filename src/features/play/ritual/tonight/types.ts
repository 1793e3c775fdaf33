export type Chapter7Step =
  | "intro"
  | "mood"
  | "smash"
  | "feel"
  | "portrait"
  | "draw"
  | "event"
  /** The act is done, and its seed still lies in the bag. */
  | "planted"
  | "done";

/** What the user smashed tonight, and how heavy it was before and after, from 1 to 5. */
export interface TonightSmash {
  monsterId: string;
  hits: number;
  stressBefore: number;
  stressAfter: number;
  earned: number;
  breathDone: true;
}

/** How the user comes into the night; each from 0 to 1. */
export interface TonightFeatures {
  arousal: number;
  residue: number;
  body: number;
  moodWeather: number;
  /** How ready for sleep. */
  sleepGate: number;
  vitalsAvailable: boolean;
  sleepAvailable: boolean;
}

export type TonightWeather = "mist" | "tide" | "ember" | "courtyard" | "thin_ice" | "soft_rain" | "hollow";

export interface TonightPortrait {
  title: string;
  oneLiner: string;
  careHint: string;
  /** What the user left in his own words; may be empty. */
  echo: string;
  weather: TonightWeather;
  tags: readonly string[];
  features: TonightFeatures;
  generatedAt: string;
}

export interface TonightInput {
  mood?: string | undefined;
  smash?: Pick<TonightSmash, "hits" | "stressBefore" | "stressAfter"> | undefined;
  residueIds: readonly string[];
  freeText: string;
  vitalsArousal?: number;
  sleepDebt?: number;
}

/** The evening's way through the ritual. */
export interface Chapter7Session {
  /** The phone's calendar date at the first step. */
  nightDate: string;
  step: Chapter7Step;
  mood?: string;
  smash?: TonightSmash;
  /** At most one. */
  residueIds: readonly string[];
  freeText: string;
  portrait?: TonightPortrait;
  features?: TonightFeatures;
  drawnEventId?: string;
  seedId?: string;
  redrawUsed: boolean;
  updatedAt: string;
}
