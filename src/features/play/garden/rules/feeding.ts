import { civilDaysBetween } from "@/core/time";
import { GARDEN_PEST_NEXT_DAY_WITHER, WITHER_DEAD_AT } from "./constants";
import { leftoverInfestedPlots, repairGardenPests, spawnGardenPests } from "./pests";
import { plantKey, repairPlots } from "./plots";
import type { DreamGardenState, Feeding, GardenPlant, NourishResult, SmashCounts } from "./types";

export interface GardenNight {
  nourish: NourishResult;
  /** The night that it speaks of. */
  nightDate: string;
}

const verdictOf = ({ kind, vigor, witherDelta, isUnmeasured, isUntold }: NourishResult) =>
  [kind, vigor, witherDelta, isUntold ? "untold" : isUnmeasured ? "unmeasured" : "measured"].join(" ");

export const withPlants = (state: DreamGardenState, list: readonly GardenPlant[]): DreamGardenState => {
  const plants = repairPlots(list);
  return { ...state, plants, pests: repairGardenPests(state.pests, plants) };
};

function witherAfter(wither: number, night: NourishResult, isInfested: boolean): number {
  const { kind, isUnmeasured, isUntold } = night;
  // Who has no device may have slept well each night: his garden holds, and gets over what monsters did to it.
  const witherDelta = isUntold ? -1 : night.witherDelta;
  const slept = witherDelta === 0 && kind === "harvest_rich" ? 0 : Math.max(0, wither + witherDelta);
  const next = slept + (isInfested ? GARDEN_PEST_NEXT_DAY_WITHER : 0);
  return isUnmeasured ? Math.min(next, Math.max(wither, WITHER_DEAD_AT - 1)) : next;
}

/** The plant after the night, by what it was before; nothing when it died of it. */
function fedPlant(
  plant: GardenPlant,
  before: GardenPlant,
  { nourish, nightDate }: GardenNight,
  isInfested: boolean,
): GardenPlant[] {
  const wither = witherAfter(before.wither, nourish, isInfested);
  if (wither >= WITHER_DEAD_AT) return [];
  // A plant sown after this night has slept through none yet; a date after the next comes of a clock that stood ahead.
  const nightsUntilSown = civilDaysBetween(nightDate, before.plantedNightDate);
  if (before.vigor === "bud" && nightsUntilSown >= 0 && nightsUntilSown <= 1) return [plant];
  return [{ ...plant, vigor: nourish.vigor, wither }];
}

/** Feeds the plants with a night. What has happened since stays: what was sown, harvested, moved and removed. */
function feed(state: DreamGardenState, night: GardenNight, fed: Feeding): DreamGardenState {
  const standing = new Map(state.plants.map((plant) => [plantKey(plant), plant]));
  const results = fed.before.flatMap((before) => {
    const key = plantKey(before);
    return fedPlant(standing.get(key) ?? before, before, night, fed.infested.includes(key));
  });
  const known = new Set(fed.before.map(plantKey));
  const sownSince = state.plants.filter((plant) => !known.has(plantKey(plant)));
  const isStanding = (plant: GardenPlant) => standing.has(plantKey(plant));
  // Who comes back to life takes a plot that is left.
  const returned = results.filter((plant) => !isStanding(plant));
  return withPlants({ ...state, fed }, [...results.filter(isStanding), ...sownSince, ...returned]);
}

/** A clock that ran ahead must not stop the garden until its date is reached. */
const isLater = (nightDate: string, fed: Feeding | undefined): boolean =>
  !fed || nightDate > fed.nightDate || civilDaysBetween(nightDate, fed.nightDate) > 1;

/**
 * The night's effect on the plants: once for each night, and on one garden day only one. When its verdict has changed
 * since, they are fed anew from what they were before.
 */
function feedOnce(state: DreamGardenState, night: GardenNight, today: string): DreamGardenState {
  const { fed, plants, pests, pestSpawnDay } = state;
  const { nightDate } = night;
  const verdict = verdictOf(night.nourish);
  if (fed?.nightDate === nightDate) return fed.verdict === verdict ? state : feed(state, night, { ...fed, verdict });
  if (state.lastNourishDay === today || !isLater(nightDate, fed)) return state;
  const leftover = leftoverInfestedPlots(pests, pestSpawnDay, today);
  const infested = plants.filter(({ plotIndex }) => leftover.has(plotIndex)).map(plantKey);
  return feed({ ...state, lastNourishDay: today }, night, { nightDate, verdict, before: plants, infested });
}

/** What a look at the garden does to it; the same state when nothing is due. */
export function openGardenDay(
  state: DreamGardenState,
  night: GardenNight,
  today: string,
  smashCounts: SmashCounts,
): DreamGardenState {
  const fed = feedOnce(state, night, today);
  if (fed.pestSpawnDay === today) return fed;
  const { kind } = night.nourish;
  const pests = spawnGardenPests({ plants: fed.plants, kind, day: today, smashCounts, idPrefix: "own" });
  return { ...fed, pests, pestSpawnDay: today, nourishKind: kind };
}

const later = (a = "", b = "") => (a > b ? a : b) || undefined;

/** A plant that two phones know: where the other one has moved it, and harvested if one of the two has. */
function sharedPlant(own: GardenPlant, theirs: GardenPlant): GardenPlant {
  const lastHarvestDay = later(own.lastHarvestDay, theirs.lastHarvestDay);
  const isSame = own.plotIndex === theirs.plotIndex && own.lastHarvestDay === lastHarvestDay;
  return isSame ? own : { ...own, plotIndex: theirs.plotIndex, ...(lastHarvestDay && { lastHarvestDay }) };
}

/**
 * Brings the phone's plants and those on the server together, the server's first. What both agreed on last tells what was
 * sown and removed since, here and on other phones; with a new owner they never agreed on anything. `fedOn`: the day, if
 * another phone has fed the server's plants on it.
 */
export function takeOverPlants(
  state: DreamGardenState,
  owner: string,
  theirs: readonly GardenPlant[],
  fedOn: string | undefined,
): DreamGardenState {
  const isNewOwner = state.owner !== owner;
  const agreed = new Set(isNewOwner ? [] : state.agreed);
  const own = new Map(isNewOwner ? [] : state.plants.map((plant) => [plantKey(plant), plant]));
  const known = new Set(theirs.map(plantKey));
  const isGone = (plant: GardenPlant) => agreed.has(plantKey(plant)) && !known.has(plantKey(plant));
  const isOnlyHere = (plant: GardenPlant) => !known.has(plantKey(plant)) && !isGone(plant);
  const came = theirs.filter((plant) => !own.has(plantKey(plant)) && !agreed.has(plantKey(plant)));
  const standing = theirs.flatMap((plant) => {
    const mine = own.get(plantKey(plant));
    return mine ? sharedPlant(mine, plant) : came.includes(plant) ? plant : [];
  });
  const next = withPlants({ ...state, owner, agreed: [...known] }, [...standing, ...state.plants.filter(isOnlyHere)]);
  if (isNewOwner && fedOn) return { ...next, lastNourishDay: fedOn };
  const { fed } = state;
  if (!fed) return next;
  const before = fed.before.filter(
    (plant) => !isGone(plant) && !came.some((other) => plantKey(other) === plantKey(plant)),
  );
  if (fedOn || !came.length) return { ...next, fed: { ...fed, before } };
  // The night that has fed the phone's own plants feeds those that came, too, at the next look.
  return { ...next, fed: { ...fed, before: [...came, ...before], verdict: "" } };
}

/** The phone's own plants that found no plot beside those that came. */
export function findUnseated(before: DreamGardenState, after: DreamGardenState): GardenPlant[] {
  const seated = new Set(after.plants.map(plantKey));
  const agreed = before.owner === after.owner ? before.agreed : [];
  return before.plants.filter((plant) => !seated.has(plantKey(plant)) && !agreed?.includes(plantKey(plant)));
}
