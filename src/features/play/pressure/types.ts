import type { ImageRequireSource } from "react-native";

/** Thirds of the monster, from above. */
export type MonsterZone = "head" | "belly" | "feet";

export interface PressureMonster {
  id: string;
  name: string;
  /** How it looks. */
  tagline: string;
  /** What it stands for. */
  blurb: string;
  accent: `#${string}`;
  art: ImageRequireSource;
  /** What it says when it is cut there. */
  zoneLines: Readonly<Record<MonsterZone, readonly string[]>>;
  crackLine: string;
  sealLine: string;
}

/** Tonight's game, by the phone's calendar date. */
export interface PressureSmashSession {
  nightDate: string;
  monsterId: string | null;
  hits: number;
  /** From 1, light, to 5. */
  stressBefore: number | null;
  stressAfter: number | null;
  sealed: boolean;
  breathDone: boolean;
  rewardClaimed: boolean;
  completedAt: string | null;
  /** Tonight's monster has been added to the counts. */
  smashCounted: boolean;
}

/** On how many nights each monster was the first to be sealed. */
export type PressureSmashCounts = Readonly<Record<string, number>>;

export interface PressureSmashOutcome {
  monsterId: string;
  hits: number;
  stressBefore: number;
  stressAfter: number;
  earned: number;
}
