/*
 * Holds two developer choices, the seed kind to plant and the kind of night to pretend, in memory
 * and in the key-value storage. One factory builds both: the first load reads the storage, later
 * ones answer from memory, and subscribers hear of each change. The read function given to the
 * factory turns whatever was stored into a valid value. The plain getter cannot wait, so until a
 * load or a set has finished its work it answers with the default.
 */
import { createEmitter } from "@/core/emitter";
import { DEBUG_SEED_IDS } from "@/features/mind/seeds/catalogue";
import { NIGHT_EVENT_E01 } from "@/features/mind/seeds/events";
import { kv } from "@/platform/kv";
import type { NourishResult } from "../rules/types";

/** A choice of the developer options. It stays with the phone, as a plain text. */
function createSetting<T extends string>(key: string, read: (stored: string | null) => T) {
  const changed = createEmitter();
  let value: T | undefined;
  return {
    /** What would be read from an empty storage, until it is loaded. */
    get: (): T => value ?? read(null),
    async load(): Promise<T> {
      if (value !== undefined) return value;
      // A failed read counts as nothing stored. The default is then kept in memory, and the
      // storage is not asked again.
      const stored = await kv.getItem(key).catch(() => null);
      // One that was set meanwhile holds.
      if (value === undefined) {
        value = read(stored);
        changed.emit();
      }
      return value;
    },
    async set(next: T): Promise<void> {
      // Memory and subscribers come before the storage, so the choice works at once and still
      // holds for this run when the write fails.
      value = next;
      changed.emit();
      await kv.setItem(key, next).catch(() => undefined);
    },
    subscribe: changed.subscribe,
  };
}

/**
 * Blank text counts as no choice, both when reading and when setting. Other text is kept as it is,
 * with its outer spaces.
 */
const orSealBottle = (id: string | null): string => (id?.trim() ? id : NIGHT_EVENT_E01.seedId);
const seed = createSetting("@velmo_debug_garden_seed", orSealBottle);

/** The kind that the presets plant. */
export const loadGardenDebugSeedId = seed.load;
export const setGardenDebugSeedId = (id: string): Promise<void> => seed.set(orSealBottle(id));

export async function cycleGardenDebugSeedId(): Promise<string> {
  // A kind outside the list has index -1 and so leads to the first entry, and the last entry wraps
  // round to it: with three kinds, (2 + 1) % 3 is 0.
  const next = DEBUG_SEED_IDS[(DEBUG_SEED_IDS.indexOf(await seed.load()) + 1) % DEBUG_SEED_IDS.length];
  await setGardenDebugSeedId(next ?? "");
  return seed.get();
}

export const GARDEN_DEBUG_NOURISH_LABEL = {
  auto: "跟随昨夜睡眠",
  rich: "强制丰收日（可采）",
  care: "强制养护日（可采）",
  holding: "强制维持日（不可采）",
  hurt: "强制伤苗日（不可采）",
} as const;
export type GardenDebugNourishMode = keyof typeof GARDEN_DEBUG_NOURISH_LABEL;

const FORCED: Readonly<Record<Exclude<GardenDebugNourishMode, "auto">, NourishResult>> = {
  rich: { score: 88, kind: "harvest_rich", canHarvest: true, vigor: "bloom", witherDelta: 0 },
  care: { score: 60, kind: "harvest_care", canHarvest: true, vigor: "half", witherDelta: -1 },
  holding: { score: 40, kind: "holding", canHarvest: false, vigor: "bud", witherDelta: 1 },
  hurt: { score: 18, kind: "hurt", canHarvest: false, vigor: "bud", witherDelta: 2 },
};

const isMode = (mode: string | null): mode is GardenDebugNourishMode =>
  mode !== null && Object.hasOwn(GARDEN_DEBUG_NOURISH_LABEL, mode);
const nourish = createSetting<GardenDebugNourishMode>("@velmo_debug_garden_nourish", (mode) =>
  isMode(mode) ? mode : "auto",
);

/** Whether the garden acts as if last night had been of a chosen kind. */
export const loadGardenDebugNourishMode = nourish.load;
export const setGardenDebugNourishMode = nourish.set;
export const subscribeGardenDebugNourish = nourish.subscribe;
export const getGardenDebugNourishMode = nourish.get;

export const warmGardenDebugNourish = () => Promise.all([nourish.load(), seed.load()]);

/**
 * The default mode is looked up at each call. A forced mode hands out the shared object of the
 * table, so callers must not alter it.
 */
export const resolveGardenDebugNourish = (result: NourishResult, mode = nourish.get()): NourishResult =>
  mode === "auto" ? result : FORCED[mode];
