/*
 * Sows, removes and harvests plants in the user's own garden and drives pests out of it. Each deed
 * loads what it needs, reads the garden with `get`, and either refuses with a reason or hands
 * `dreamGarden.change` a function of the state. Nothing is awaited between that reading and the
 * change, which is what makes a double tap harmless. The server hears of a deed only after the
 * change, and its answer isn't waited for. Sowing from the bag and harvesting also write to the
 * atlas, and the energy of a harvest goes through the earnings.
 */
import { gardenDay } from "@/core/days";
import { asNumeric } from "@/core/read";
import { momentAfter } from "@/core/time";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { recordAtlasHarvested, recordAtlasPlanted } from "@/features/mind/seeds/atlas";
import { type ConsumedSeed, consumeSeed, loadSeedInventory } from "@/features/mind/seeds/bag";
import { resolveSeedMeta } from "@/features/mind/seeds/catalogue";
import { loadEarnings, noteEarning, payEarnings } from "@/features/mind/seeds/earnings";
import { getNightDateFromDate } from "@/features/nights/sleep/nightDate";
import { setGardenDebugSeedId } from "../debug/settings";
import { GARDEN_DAILY_HARVEST_CAP, GARDEN_DEW_PER_HARVEST_DAY } from "../rules/constants";
import { isPlotInfested, removePestAtPlot, removePestById } from "../rules/pests";
import { isPlot } from "../rules/places";
import { nextPlotIndex, plantAt, plantKey } from "../rules/plots";
import type { DreamGardenState, GardenPlant, NourishResult } from "../rules/types";
import { dreamGarden, earnedOn } from "./dreamGarden";
import { apiSmashOwnPest } from "./gardenApi";
import { applyServerPests, publishGardenSnapshot } from "./upload";

/*
 * Each deed looks at the garden and changes it in one step, with nothing waited for in between: a second tap, a feeding or
 * an answer of the server finds it done. What `load` answers may be old when two have waited for it.
 */

type Refused<Reason> = { ok: false; reason: Reason };
type Planted<Reason> = { ok: true; plant: GardenPlant } | Refused<Reason>;
/**
 * The type parameter keeps the reason as its literal, so that a refusal fits the narrow union each
 * deed declares.
 */
const refuse = <Reason extends string>(reason: Reason): Refused<Reason> => ({ ok: false, reason });

type Sown = Pick<GardenPlant, "plotIndex" | "seedId" | "seedLabel" | "questId">;

/** A new plant. No two are sown at the same moment, by which a plant is known. */
const newPlant = (garden: DreamGardenState, plant: Sown, nightDate: string): GardenPlant => ({
  ...plant,
  plantedNightDate: nightDate,
  plantedAt: momentAfter(garden.plants.map(({ plantedAt }) => plantedAt)),
  vigor: "bud",
  wither: 0,
});

/**
 * Appends to the state as it is when the change runs, not to the garden that was read before.
 */
const adding = (plant: GardenPlant) => (state: DreamGardenState) => ({ ...state, plants: [...state.plants, plant] });

/** Takes a plant out, also of what the garden was before last night: it must not come back with the night's record. */
const without = (plant: GardenPlant) => (state: DreamGardenState) => {
  // Compared by key and not by object, since the state and `fed.before` may hold different copies
  // of one plant.
  const isOther = (other: GardenPlant) => plantKey(other) !== plantKey(plant);
  // When the plant is gone already, nothing else may be touched: the pests on that plot could
  // belong to a plant sown there since.
  if (state.plants.every(isOther)) return state;
  const { fed } = state;
  return {
    ...state,
    plants: state.plants.filter(isOther),
    pests: removePestAtPlot(state.pests, plant.plotIndex),
    ...(fed && { fed: { ...fed, before: fed.before.filter(isOther) } }),
  };
};

export interface QuestSeed {
  seedId: string;
  seedLabel: string;
  questId: string;
  nightDate?: string;
}

/** The night school's seeds never lie in the bag; one a night. */
export async function plantSeedFromQuest(seed: QuestSeed): Promise<Planted<"already_planted_tonight" | "garden_full">> {
  // `nightDate` is split off because `given` is spread into the plant, which keeps the night under
  // `plantedNightDate`.
  const { nightDate = getNightDateFromDate(), ...given } = seed;
  await dreamGarden.load();
  const garden = dreamGarden.get();
  // Any plant with this night's date counts, so a seed sown from the bag tonight also makes the
  // quest's seed wait.
  if (garden.plants.some(({ plantedNightDate }) => plantedNightDate === nightDate)) {
    return refuse("already_planted_tonight");
  }
  const plotIndex = nextPlotIndex(garden);
  // Compared with undefined, as plot 0 is a good answer.
  if (plotIndex === undefined) return refuse("garden_full");
  const plant = newPlant(garden, { ...given, plotIndex }, nightDate);
  await dreamGarden.change(adding(plant));
  publishGardenSnapshot();
  void setGardenDebugSeedId(seed.seedId);
  return { ok: true, plant };
}

export interface BagSeed {
  seedId: string;
  plotIndex?: unknown;
  eventId?: string;
  nightDate?: string;
}

type SowRefusal = "garden_full" | "invalid_plot" | "plot_occupied" | NonNullable<ConsumedSeed["reason"]>;

/**
 * Without a wish the next free plot is taken, otherwise the wish must be a plot and empty: 2 gives
 * 2, or "plot_occupied" if a plant stands there, and 8 gives "invalid_plot". Callers tell the two
 * results apart by `typeof`, because plot 0 is falsy.
 */
function choosePlot(garden: DreamGardenState, wanted: unknown): number | Refused<SowRefusal> {
  if (wanted === undefined) return nextPlotIndex(garden) ?? refuse("garden_full");
  const plot = asNumeric(wanted);
  if (!isPlot(plot)) return refuse("invalid_plot");
  return plantAt(garden, plot) ? refuse("plot_occupied") : plot;
}

/** The seed leaves the bag and stands on its plot in one write, or neither happens. */
export async function plantFromInventory(seed: BagSeed): Promise<Planted<SowRefusal>> {
  const { seedId, eventId, nightDate = getNightDateFromDate() } = seed;
  // Taken before the first wait: if the account changes while bag and garden load, the seed must
  // not be sown in the next one's garden.
  const scope = captureMemoryScope();
  const [bag] = await Promise.all([loadSeedInventory(), dreamGarden.load()]);
  if (!dreamGarden.isLoaded() || !isMemoryScopeCurrent(scope)) return refuse("not_stored");
  const garden = dreamGarden.get();
  const plotIndex = choosePlot(garden, seed.plotIndex);
  if (typeof plotIndex !== "number") return plotIndex;
  // Only a first look, as the bag may be old by now. `consumeSeed` decides, and its refusal takes
  // the plant out again.
  if (!bag[seedId]) return refuse("insufficient");
  const questId = eventId ? `event:${eventId}` : `inventory:${seedId}`;
  const seedLabel = resolveSeedMeta(seedId).name;
  const plant = newPlant(garden, { plotIndex, seedId, seedLabel, questId }, nightDate);
  // Not awaited: the plant has to hold its plot before `consumeSeed` is waited for, so that a
  // second tap finds it occupied. `waits` leaves the writing to go along with that of the bag.
  void dreamGarden.change(adding(plant), { waits: true });
  const taken = await consumeSeed(seedId);
  if (!taken.ok) {
    // Takes out this one plant instead of putting the old garden back, which would undo deeds done
    // during the wait.
    void dreamGarden.change(without(plant));
    return refuse(taken.reason ?? "insufficient");
  }
  if (isMemoryScopeCurrent(scope)) void recordAtlasPlanted(seedId);
  publishGardenSnapshot();
  void setGardenDebugSeedId(seedId);
  return { ok: true, plant };
}

export async function removePlant(plot: unknown): Promise<Planted<"invalid_plot" | "empty">> {
  const plotIndex = asNumeric(plot);
  if (!isPlot(plotIndex)) return refuse("invalid_plot");
  await dreamGarden.load();
  const plant = plantAt(dreamGarden.get(), plotIndex);
  if (!plant) return refuse("empty");
  await dreamGarden.change(without(plant));
  publishGardenSnapshot();
  return { ok: true, plant };
}

/**
 * SE by vigor. A bud is refused as "not_ready" before its 3 are looked up.
 */
const YIELD = { bud: 3, half: 5, bloom: 7 } as const;

export type HarvestRefusal =
  "empty" | "nourish_blocked" | "already_harvested" | "not_ready" | "withering" | "infested" | "capped";

export interface Harvest {
  ok: boolean;
  /** SE, which is on its way. */
  earned: number;
  /** The day brings no more. */
  capped: boolean;
  reason?: HarvestRefusal;
}

/**
 * The first reason that applies is the answer. The cap comes last, so "capped" is said only of a
 * plant that could otherwise be harvested.
 */
function refuseHarvest(
  garden: DreamGardenState,
  plant: GardenPlant | undefined,
  canHarvest: boolean,
  today: string,
): HarvestRefusal | undefined {
  if (!plant) return "empty";
  if (!canHarvest) return "nourish_blocked";
  if (plant.lastHarvestDay === today) return "already_harvested";
  if (plant.vigor === "bud") return "not_ready";
  if (plant.wither > 0) return "withering";
  if (isPlotInfested(garden.pests, plant.plotIndex)) return "infested";
  return earnedOn(garden, today) >= GARDEN_DAILY_HARVEST_CAP ? "capped" : undefined;
}

export async function harvestPlant(
  plotIndex: number,
  { canHarvest }: Pick<NourishResult, "canHarvest">,
): Promise<Harvest> {
  await Promise.all([dreamGarden.load(), loadEarnings()]);
  const garden = dreamGarden.get();
  const today = gardenDay();
  const plant = plantAt(garden, plotIndex);
  const reason = refuseHarvest(garden, plant, canHarvest, today);
  // `!plant` is there for the type: a missing plant has already been answered with "empty".
  if (reason || !plant) return { ok: false, earned: 0, capped: reason === "capped", reason };
  const before = earnedOn(garden, today);
  // The last harvest of a day is cut to what the cap leaves. With a cap of 28 and 24 already
  // earned, a bloom brings 4 instead of 7.
  const earned = Math.min(YIELD[plant.vigor], GARDEN_DAILY_HARVEST_CAP - before);
  // Day and plot make up the id, such as "garden:2026-03-02:plot2", so the same harvest gives the
  // same claim.
  const claim = { claimType: "dream_garden_harvest", sourceId: `garden:${today}:plot${plotIndex}` };
  noteEarning({ ...claim, amount: earned, description: "深睡花园 · 月光露珠" });
  // The plant is found by object, which holds because nothing was waited for since `get`. `before
  // + earned` relies on that too.
  await dreamGarden.change((state) => ({
    ...state,
    plants: state.plants.map((other) => (other === plant ? { ...plant, lastHarvestDay: today } : other)),
    gardenSeEarned: before + earned,
    gardenSeEarnedDay: today,
    overflowDew: GARDEN_DEW_PER_HARVEST_DAY,
    overflowDewDay: today,
  }));
  void recordAtlasHarvested(plant.seedId, earned, plant.vigor === "bloom" ? "ready" : "half");
  publishGardenSnapshot();
  void payEarnings();
  return { ok: true, earned, capped: before + earned >= GARDEN_DAILY_HARVEST_CAP };
}

export type OwnPestSmash = { ok: true; pestLeft: number } | { ok: false; reason: "no_pest"; pestLeft: number };

/**
 * `asked` is the garden from before the pest was removed. Without a usable answer, or when the
 * garden's day has turned meanwhile, the phone publishes its own list instead of taking the
 * server's.
 */
async function tellServer(pestId: string, asked: DreamGardenState): Promise<void> {
  const answer = await apiSmashOwnPest(pestId);
  // The list is that of the day on which the pest was driven away.
  const isOfToday = asked.pestSpawnDay === gardenDay();
  if (answer?.ok && answer.pests && isOfToday) await applyServerPests(answer.pests, asked);
  else publishGardenSnapshot();
}

/** Drives a pest out of the user's garden. It is gone at once; the server hears of it behind. */
export async function smashOwnPest(pestId: string): Promise<OwnPestSmash> {
  await dreamGarden.load();
  const garden = dreamGarden.get();
  const { pests } = garden;
  // A second tap on the same pest ends here, before anything is sent.
  if (!pests.some(({ id }) => id === pestId)) return { ok: false, reason: "no_pest", pestLeft: pests.length };
  await dreamGarden.change((state) => ({ ...state, pests: removePestById(state.pests, pestId) }));
  void tellServer(pestId, garden);
  return { ok: true, pestLeft: dreamGarden.get().pests.length };
}
