/*
 * Replaces the whole garden of the user with a prepared scene, for the developer options. A preset
 * is a short list of rows, and applying it turns each row into a full plant on the plot with the
 * row's index, dated back from the current night. All plants of one run share a single seed kind,
 * which is settled first and afterwards also goes to the atlas and the bag. The garden is written
 * before those two, so a write that fails leaves them as they were.
 */
import { gardenDay } from "@/core/days";
import { rollCivilDays } from "@/core/time";
import { assertMemoryScope, captureMemoryScope } from "@/features/mind/memory/memoryScope";
import { recordAtlasPlanted, recordAtlasStageSeen, unlockAtlasSeed } from "@/features/mind/seeds/atlas";
import { addSeedToInventory } from "@/features/mind/seeds/bag";
import { resolveSeedMeta } from "@/features/mind/seeds/catalogue";
import { getNightDateFromDate } from "@/features/nights/sleep/nightDate";
import { resolvePlantVisualStage } from "../rules/nourish";
import { PLOTS } from "../rules/places";
import type { GardenPlant, Vigor } from "../rules/types";
import { getDreamGardenSnapshot, replaceDreamGardenState } from "../store/dreamGarden";
import { loadGardenDebugSeedId, setGardenDebugSeedId } from "./settings";

/** One plant, on the plot of its place in the list. */
type Row = readonly [vigor: Vigor, daysAgo: number, more?: "harvested" | 1 | 2];

/**
 * Repeats one row for every entry of PLOTS, so a filled garden keeps pace with the number of
 * plots.
 */
const all = (...row: Row): readonly Row[] => PLOTS.map(() => row);

/**
 * The place of a row decides its plot: in mixed_wither the fourth row, half with 4 and 1, lands on
 * plotIndex 3, planted four nights ago with wither 1.
 */
const SCENES = {
  empty: { label: "空园", plants: [] },
  single_seed: { label: "单株种子", plants: [["bud", 0]] },
  six_stages: {
    label: "六态各一株",
    plants: [
      ...([
        ["bud", 0],
        ["bud", 2],
        ["half", 3],
      ] as const),
      ...([
        ["bloom", 4],
        ["bloom", 4, "harvested"],
        ["half", 5, 2],
      ] as const),
    ],
  },
  all_ready: {
    label: "全园可采（半开+可采混）",
    plants: PLOTS.map((plot): Row => [plot % 2 ? "half" : "bloom", 3]),
  },
  mixed_wither: {
    label: "混杂枯萎",
    plants: [
      ...([
        ["bud", 2],
        ["half", 3],
        ["bloom", 3],
      ] as const),
      ...([
        ["half", 4, 1],
        ["bud", 5, 2],
        ["bud", 0],
      ] as const),
    ],
  },
  harvested_mix: {
    label: "已采+可采混搭",
    plants: [
      ...([
        ["bloom", 3],
        ["bloom", 3, "harvested"],
        ["half", 2],
      ] as const),
      ...([
        ["half", 2, "harvested"],
        ["bud", 1],
      ] as const),
    ],
  },
} satisfies Record<string, Preset>;

const FILLS = {
  fill_seed: { label: "满园种子 ×7", plants: all("bud", 0) },
  fill_sprout: { label: "满园幼苗 ×7", plants: all("bud", 2) },
  fill_half: { label: "满园半开 ×7", plants: all("half", 3) },
  fill_ready: { label: "满园可采 ×7", plants: all("bloom", 4) },
  fill_harvested: { label: "满园已采 ×7", plants: all("bloom", 4, "harvested") },
  fill_wither: { label: "满园枯萎 ×7", plants: all("half", 5, 2) },
} satisfies Record<string, Preset>;

interface Preset {
  label: string;
  plants: readonly Row[];
}
const PRESETS: Readonly<Record<string, Preset>> = { ...SCENES, ...FILLS };

export const GARDEN_SCENE_PRESET_IDS = Object.keys(SCENES);
export const GARDEN_FILL_PRESET_IDS = Object.keys(FILLS);
export const GARDEN_DEBUG_PRESET_LABEL: Readonly<Record<string, string>> = Object.fromEntries(
  Object.entries(PRESETS).map(([id, { label }]) => [id, label]),
);

/**
 * The newest plant wins, and plants without a seed id are passed over. The planting times are
 * compared as text, which works because ISO times sort in order of time. An empty garden gives
 * undefined.
 */
export const pickLatestPlantedSeedId = (plants: readonly GardenPlant[]): string | undefined =>
  plants.filter(({ seedId }) => seedId).toSorted((a, b) => (a.plantedAt < b.plantedAt ? 1 : -1))[0]?.seedId;

/** Whatever grew in the garden is gone. */
export async function applyGardenDebugPreset(presetId: string): Promise<{ seedId: string }> {
  // Taken before the first wait, so that the assertion below compares with the scope in which the
  // preset was asked for.
  const scope = captureMemoryScope();
  const { plants: standing } = await getDreamGardenSnapshot();
  // A kind that already grows goes before the stored choice, and it is then stored as the new
  // choice.
  const seedId = pickLatestPlantedSeedId(standing) ?? (await loadGardenDebugSeedId());
  await setGardenDebugSeedId(seedId);
  assertMemoryScope(scope);
  // Read once and after the waits, so that all plants and the stage lookup below count from the
  // same day and night.
  const [now, today, tonight] = [Date.now(), gardenDay(), getNightDateFromDate()];
  const { name: seedLabel, source: sourceEvent } = resolveSeedMeta(seedId);
  // The own-key check keeps inherited names such as "constructor" from matching. An unknown id
  // yields no rows, so the garden ends up empty.
  const rows = Object.hasOwn(PRESETS, presetId) ? (PRESETS[presetId]?.plants ?? []) : [];
  const plants = rows.map(
    ([vigor, daysAgo, more], plotIndex): GardenPlant => ({
      ...{ plotIndex, seedId, seedLabel, questId: `debug:${seedId}`, vigor },
      plantedNightDate: rollCivilDays(tonight, -daysAgo),
      // By it a plant is known.
      plantedAt: new Date(now + plotIndex).toISOString(),
      wither: typeof more === "number" ? more : 0,
      ...(more === "harvested" && { lastHarvestDay: today }),
    }),
  );
  await replaceDreamGardenState({ plants, gardenSeEarnedDay: today, lastNourishDay: today });
  await unlockAtlasSeed(seedId, { sourceEvent });
  if (presetId !== "empty") await recordAtlasPlanted(seedId);
  // The stage is worked out from the finished plant with the same day that stamped its harvest.
  for (const plant of plants) await recordAtlasStageSeen(seedId, resolvePlantVisualStage(plant, { today, tonight }));
  await addSeedToInventory(seedId, presetId === "empty" ? 5 : 2);
  return { seedId };
}
