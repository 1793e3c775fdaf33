/*
 * Holds the built-in recipes and finds them by id or by words in a text, and stores the user's own
 * recipes and the last mix under separate keys. Own recipes are written through `change`, which
 * works on the list already known. The last mix changes far more often, so its writes are gathered
 * by a timer.
 */
import { createLog } from "@/core/log";
import { asListOf, asRecord } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { kv } from "@/platform/kv";
import { startTimer } from "./mixClock";
import type { LastMixState, SoundRecipe } from "./types";

const log = createLog("mixRecipes");
const MAX_CUSTOM = 20;
const WRITE_EVERY_MS = 500;

type Layer = [sceneId: string | null, volume: number];

/**
 * Layers go by position into slots A, B and C; a null scene leaves its slot empty.
 */
const recipe = (
  id: string,
  name: string,
  masterVolume: number,
  [a, b, c]: [Layer, Layer, Layer],
  tags: string[],
  description: string,
): SoundRecipe => {
  const slot = ([sceneId, volume]: Layer) => ({ sceneId, volume });
  return { id, name, description, tags, masterVolume, slots: { slotA: slot(a), slotB: slot(b), slotC: slot(c) } };
};

/** The first one is what callers fall back to. */
export const BUILTIN_RECIPES: readonly SoundRecipe[] = [
  recipe(
    "deep_rain_night",
    "深层雨夜",
    0.8,
    [
      ["rain_terrace", 0.7],
      ["noise_pink", 0.3],
      ["crickets", 0.1],
    ],
    ["助眠", "减压", "解虑"],
    "夏雨与粉红噪声交织，点缀清脆蟋蟀",
  ),
  recipe(
    "noise_mask",
    "静音掩蔽",
    1,
    [
      [null, 0],
      ["noise_brown", 1],
      [null, 0],
    ],
    ["宿舍", "隔音", "耳鸣"],
    "持续播放棕色噪声，用低沉底噪盖住隔壁说话、流水、耳鸣，不是把手机静音",
  ),
  recipe(
    "warm_hearth",
    "温暖炉边",
    0.75,
    [
      ["fireplace", 0.65],
      ["noise_brown", 0.2],
      ["wind", 0.15],
    ],
    ["温暖", "安心", "松弛"],
    "木柴噼啪与远风低语，包裹沉稳棕噪，秋冬舒适裹暖感",
  ),
  recipe(
    "ocean_breeze",
    "海岛潮声",
    0.8,
    [
      ["ocean", 0.7],
      ["noise_pink", 0.25],
      ["ocean_birds", 0.15],
    ],
    ["辽阔", "舒展", "沉静"],
    "温柔潮汐与柔和粉噪，伴着远方海鸟鸣叫，舒展紧绷神经",
  ),
];

const ALIASES: [words: string[], id: string][] = [
  [["雨夜", "深层雨"], "deep_rain_night"],
  [["静音", "掩蔽", "隔音"], "noise_mask"],
  [["壁炉", "炉边", "暖炉"], "warm_hearth"],
  [["海岛", "潮声", "海边"], "ocean_breeze"],
];

export const getRecipeById = (id: string | null): SoundRecipe | undefined =>
  BUILTIN_RECIPES.find((built) => built.id === id);

/**
 * The text has to contain the name, id or alias, not the other way round. A name or id goes before
 * an alias: "雨夜 noise_mask" gives `noise_mask`, though 雨夜 alone gives `deep_rain_night`. Among
 * aliases the earlier row wins, and a text without a match gives undefined.
 */
export function findRecipeByNameOrAlias(text: string): SoundRecipe | undefined {
  const wanted = text.trim().toLowerCase();
  const named = BUILTIN_RECIPES.find(({ id, name }) => wanted.includes(name) || wanted.includes(id));
  const alias = ALIASES.find(([words]) => words.some((word) => wanted.includes(word)));
  return named ?? getRecipeById(alias?.[1] ?? null);
}

const readRecipe = (value: unknown): SoundRecipe | undefined => {
  const record = asRecord(value);
  // An entry needs a string id and a record of slots; its other fields pass as they were stored.
  return typeof record?.id === "string" && asRecord(record.slots) ? (value as SoundRecipe) : undefined;
};

const customRecipes = createStoredState<SoundRecipe[]>({
  key: "@sleep_custom_sound_recipes_v2",
  storage: kv,
  follows: "phone",
  empty: () => [],
  decode: (stored) => asListOf(stored, readRecipe),
});

const lastMix = createStoredState<LastMixState | null>({
  key: "@sleep_last_mix_state_v2",
  storage: kv,
  follows: "phone",
  empty: () => null,
  // Single slots aren't looked at here: `restoreLastMixState` skips one that is missing.
  decode: (stored) => (asRecord(asRecord(stored)?.slots) ? (stored as LastMixState) : undefined),
});

export const loadCustomRecipes = (): Promise<SoundRecipe[]> => customRecipes.load();

export async function saveCustomRecipe(saved: SoundRecipe): Promise<void> {
  // The newest comes first, and one with the same id is replaced. With 20 known, a new id makes 21
  // and the last is cut off; a known id just moves to the front.
  const isStored = await customRecipes.change((known) =>
    [saved, ...known.filter(({ id }) => id !== saved.id)].slice(0, MAX_CUSTOM),
  );
  if (!isStored) log.warn("保存自定义配方失败:", saved.id);
}

export async function deleteCustomRecipe(id: string): Promise<void> {
  const isStored = await customRecipes.change((known) => known.filter((kept) => kept.id !== id));
  if (!isStored) log.warn("删除自定义配方失败:", id);
}

let isWritePlanned = false;

/** A fader brings a new mix with every step of the finger: only the newest is written, now and then. */
export function saveLastMixState(mix: LastMixState): void {
  void lastMix.change(() => mix, { waits: true });
  if (isWritePlanned) return;
  isWritePlanned = true;
  // Mixes handed in at 0, 100 and 400 ms share the one timer that rings at about 500 ms.
  startTimer(WRITE_EVERY_MS, () => {
    // Cleared first, so that the next mix plans a timer of its own.
    isWritePlanned = false;
    // Hands back the newest mix unchanged, this time without `waits`.
    void lastMix.change((newest) => newest);
  });
}

export const loadLastMixState = (): Promise<LastMixState | null> => lastMix.load();
