/*
 * Reads the debug settings of the night school, the device lock and the garden at once and puts
 * them into one object, from which the rows take captions, switch positions and the value to move
 * on from. It is a snapshot: after a change it has to be read again.
 */
import { resolveSeedMeta } from "@/features/mind/seeds/catalogue";
import { loadDeviceDebugLock } from "@/features/nights/deviceCore/debugLock";
import { pickLatestPlantedSeedId } from "@/features/play/garden/debug/presets";
import { loadGardenDebugNourishMode, loadGardenDebugSeedId } from "@/features/play/garden/debug/settings";
import { loadDreamGardenState } from "@/features/play/garden/store/dreamGarden";
import { loadForcedNightSchoolEpisode, loadNightSchoolDebugAlwaysOpen } from "@/features/play/nightSchool/preferences";

/** How things stand in the features that the rows steer. */
export async function readDevSettings() {
  // The names must stand in the order of the calls below. One load that rejects fails the whole
  // reading.
  const [isAlwaysOpen, episode, lock, nourish, seedId, { plants }] = await Promise.all([
    loadNightSchoolDebugAlwaysOpen(),
    loadForcedNightSchoolEpisode(),
    loadDeviceDebugLock(),
    loadGardenDebugNourishMode(),
    loadGardenDebugSeedId(),
    loadDreamGardenState(),
  ]);
  const seed = resolveSeedMeta(seedId).name;
  // Nothing planted gives no id, and `nextSeed` then falls back to the debug seed.
  const planted = pickLatestPlantedSeedId(plants);
  /** The seed that a preset would plant. */
  const nextSeed = planted ? resolveSeedMeta(planted).name : seed;
  return { isAlwaysOpen, episode, lock, nourish, seed, nextSeed };
}
/**
 * Derived from the result, so a field added above reaches the rows' types by itself.
 */
export type DevSettings = Awaited<ReturnType<typeof readDevSettings>>;
