import { PRESSURE_MONSTERS, VELMO_COACH_LINES } from "../monsters";
import type { Point } from "../stage/trail";
import type { MonsterZone, PressureMonster, PressureSmashCounts } from "../types";
import { PRESSURE_SMASH_CRACK_AT_HITS, PRESSURE_SMASH_VELMO_EVERY_N_HITS } from "../values";

const SPEED_WINDOW_MS = 2800;
const SHORTEST_SPAN_MS = 280;

/** The third of the stage that the cut runs through. */
export function zoneOf(trail: readonly Point[], size: number): MonsterZone {
  const middle = ((trail[0]?.y ?? 0) + (trail.at(-1)?.y ?? 0)) / 2 / Math.max(1, size);
  if (middle < 0.33) return "head";
  return middle > 0.66 ? "feet" : "belly";
}

/** The cuts that still tell how fast the user is. */
export const recentCuts = (cuts: readonly number[], now: number): number[] =>
  cuts.filter((at) => now - at <= SPEED_WINDOW_MS);

/** Cuts a second, to one decimal. */
export function speedOf(recent: readonly number[], now: number): number {
  const seconds = Math.max(SHORTEST_SPAN_MS, now - (recent[0] ?? now)) / 1000;
  return Math.round((Math.max(1, recent.length - 1) / seconds) * 10) / 10;
}

export const beatOf = (speed: number): number =>
  speed <= 0 ? 0 : Math.min(98, Math.max(18, Math.round(100 / (1 + Math.exp(-1.7 * (speed - 1.6))))));

export function monsterLine({ crackLine, zoneLines }: PressureMonster, zone: MonsterZone, hits: number): string {
  const lines = zoneLines[zone];
  return hits >= PRESSURE_SMASH_CRACK_AT_HITS ? crackLine : (lines[(hits - 1) % lines.length] ?? "");
}

/** What Velmo says to so many hits; nothing new between two of her moments. */
export const coachLine = (hits: number): string | undefined =>
  hits % PRESSURE_SMASH_VELMO_EVERY_N_HITS === 0
    ? VELMO_COACH_LINES[(hits / PRESSURE_SMASH_VELMO_EVERY_N_HITS) % VELMO_COACH_LINES.length]
    : undefined;

/** The first of the monsters that were smashed most often; none before the first one. */
export function mostSmashed(counts: PressureSmashCounts): string | undefined {
  const most = Math.max(...PRESSURE_MONSTERS.map(({ id }) => counts[id] ?? 0));
  return most > 0 ? PRESSURE_MONSTERS.find(({ id }) => counts[id] === most)?.id : undefined;
}
