/*
 * Decides which pests stand in a garden: it draws new ones, mends stored ones, takes in those
 * reported from outside and tells which plots they sit on. A text is hashed into a seed, the seed
 * gives a stream of draws, and a spawn spends that stream on the count, then the slots, then the
 * monsters. Equal text thus gives equal pests as long as plants, smash counts and the order of
 * draws are equal too. A slot holds one pest, while several pests may weigh on one plot. The
 * exported functions leave the lists they are given unchanged.
 */
import { fnv1a32, mulberry32 } from "@/core/hash";
import { asListOf, asNumeric, asRecord, asText } from "@/core/read";
import { GARDEN_PEST_SLOT_MAX, isPlot, nearestPlotIndex } from "./places";
import type { GardenPest, GardenPlant, NourishKind, SmashCounts } from "./types";

/** The pressure monsters in their order, which every seeded garden rests on. */
const MONSTERS = [
  "ddl",
  "message_storm",
  "rumination",
  "overtime_octopus",
  "insomnia_watcher",
  "revision_18",
  "meet_mollusk",
  "drill_beast",
  "kpi_crab",
  "belt_pede",
  "scope_fox",
] as const;
/** The monsters that come more often after a bad night. */
const OF_BAD_NIGHTS = ["overtime_octopus", "insomnia_watcher"];
const BAD_NIGHT_WEIGHT = 2.5;

const SLOTS = Array.from({ length: GARDEN_PEST_SLOT_MAX }, (_, slot) => slot);
const USUAL_COUNT: Partial<Record<NourishKind, number>> = { harvest_care: 1, holding: 2, hurt: 3 };

export const hash32 = (text: string): number => fnv1a32(text);
/**
 * The generator moves on with each draw, so repeating a garden takes a fresh one from the same
 * text.
 */
export const seededBy = (text: string): (() => number) => mulberry32(hash32(text));

/** Fisher–Yates from the end. */
export function shuffled<T>(list: readonly T[], rand: () => number): T[] {
  const mixed = [...list];
  // A list of n takes n - 1 draws, five for the six slots; another length would shift every draw
  // that follows.
  for (let i = mixed.length - 1; i > 0; i--) {
    const j = Math.floor(rand() * (i + 1));
    [mixed[i], mixed[j]] = [mixed[j] as T, mixed[i] as T];
  }
  return mixed;
}

/** How somebody slept whom only this phone plays. */
export function peerSleepKind(peerId: string, day: string): NourishKind {
  const draw = hash32(`${peerId}:${day}`) % 10;
  if (draw < 2) return "harvest_rich";
  if (draw < 5) return "harvest_care";
  return draw < 8 ? "holding" : "hurt";
}

export function inferNourishKindFromPlants(plants: readonly GardenPlant[]): NourishKind {
  const isHalf = (wanted: (plant: GardenPlant) => boolean) => plants.filter(wanted).length * 2 >= plants.length;
  // One withered plant of two is enough, as 1 * 2 >= 2, and it outranks a bloom beside it.
  if (!plants.length || isHalf(({ wither }) => wither > 0)) return "hurt";
  if (isHalf(({ vigor }) => vigor === "bloom")) return "harvest_rich";
  return plants.some(({ vigor }) => vigor === "half") ? "harvest_care" : "holding";
}

/**
 * Plants at -1 fall out here. The order of the plants stays, and decides between two equally near
 * plots.
 */
const plantedPlots = (plants: readonly GardenPlant[]) => [
  ...new Set(plants.map(({ plotIndex }) => plotIndex).filter(isPlot)),
];

export interface PestSpawn {
  plants: readonly GardenPlant[];
  kind: NourishKind;
  day: string;
  smashCounts?: SmashCounts;
  forceCount?: number;
  rand?: () => number;
  idPrefix?: string;
}

/**
 * Takes the monster out of the pool, so none comes twice in one spawn. Smashed on two nights it
 * weighs 3, and 7.5 if it is one of the bad nights' monsters after a hurt night.
 */
function drawMonster(pool: string[], { kind, smashCounts = {} }: PestSpawn, rand: () => number): string {
  const weights = pool.map((id) => {
    const weight = 1 + (smashCounts[id] ?? 0);
    return kind === "hurt" && OF_BAD_NIGHTS.includes(id) ? weight * BAD_NIGHT_WEIGHT : weight;
  });
  let rest = rand() * weights.reduce((sum, weight) => sum + weight, 0);
  const index = weights.findIndex((weight) => {
    rest -= weight;
    return rest <= 0;
  });
  // Should rounding leave a trace of rest, the index is -1 and splice takes the last monster
  // instead of none.
  return pool.splice(index, 1)[0] as string;
}

/** The order of the draws is part of it: a seeded garden looks the same to everybody. */
export function spawnGardenPests(spawn: PestSpawn): GardenPest[] {
  const { plants, kind, day, forceCount, rand = Math.random, idPrefix = "pest" } = spawn;
  const plots = plantedPlots(plants);
  if (!plots.length) return [];
  // A function, so that a forced count spends no draw; of the kinds only harvest_rich draws for
  // its count.
  const usual = () => (kind === "harvest_rich" ? Number(rand() >= 0.5) : (USUAL_COUNT[kind] ?? 1));
  const count = Math.min(forceCount ?? usual(), GARDEN_PEST_SLOT_MAX);
  if (count <= 0) return [];
  const pool = [...MONSTERS];
  return shuffled(SLOTS, rand)
    .slice(0, count)
    .map((slot) => {
      const monsterId = drawMonster(pool, spawn, rand);
      const plotIndex = nearestPlotIndex(slot, plots) as number;
      return { id: `${idPrefix}_${day}_s${slot}_${monsterId}`, plotIndex, slot, monsterId, spawnedDay: day };
    });
}

/** Each valid pest on a place of its own and on a plant. */
export function repairGardenPests(pests: unknown, plants: readonly GardenPlant[]): GardenPest[] {
  const plots = plantedPlots(plants);
  const free = new Set(SLOTS);
  const settled = asListOf(pests, (pest): GardenPest | undefined => {
    const record = asRecord(pest);
    const [id, monsterId] = [asText(record?.id), asText(record?.monsterId)];
    if (!record || id === undefined || !monsterId) return undefined;
    const stored = asNumeric(record.slot);
    // With no slot free this is Infinity, which the delete below refuses, so the pest goes.
    const slot = stored !== undefined && SLOTS.includes(stored) ? stored : Math.min(...free);
    const plot = asNumeric(record.plotIndex) ?? -1;
    const plotIndex = plots.includes(plot) ? plot : nearestPlotIndex(slot, plots);
    // The plot is tested first: a pest without a plant uses up no slot. A later pest on a taken
    // slot is dropped, not moved.
    if (plotIndex === undefined || !free.delete(slot)) return undefined;
    const isSettled = record.slot === slot && record.plotIndex === plotIndex;
    return (isSettled ? pest : { ...record, slot, plotIndex }) as GardenPest;
  });
  return settled ?? [];
}

/** What another phone or the server tells of a garden's pests; undefined without a list. */
export const readPests = (list: unknown, today: string): GardenPest[] | undefined =>
  asListOf(list, (entry) => {
    const { id, monsterId, plotIndex, slot, spawnedDay } = asRecord(entry) ?? {};
    // Only whole numbers pass, not "4", but their range is left to repairGardenPests.
    const isWhole = Number.isInteger(plotIndex) && Number.isInteger(slot);
    return isWhole && typeof id === "string" && typeof monsterId === "string"
      ? { id, plotIndex: Number(plotIndex), slot: Number(slot), monsterId, spawnedDay: asText(spawnedDay) ?? today }
      : undefined;
  });

type Pests = readonly GardenPest[] | undefined;

export const isPlotInfested = (pests: Pests, plotIndex: number): boolean =>
  pests?.some((pest) => pest.plotIndex === plotIndex) ?? false;

/** The plots on which pests of an earlier day were left standing. */
export const leftoverInfestedPlots = (pests: Pests, spawnDay: string | undefined, today: string): Set<number> =>
  new Set(spawnDay && spawnDay !== today ? pests?.map(({ plotIndex }) => plotIndex) : []);

/**
 * Clears every pest on the plot, whereas removePestById spares the others there.
 */
export const removePestAtPlot = (pests: Pests, plotIndex: number): GardenPest[] =>
  pests?.filter((pest) => pest.plotIndex !== plotIndex) ?? [];
export const removePestById = (pests: Pests, id: string): GardenPest[] => pests?.filter((pest) => pest.id !== id) ?? [];
