import { createScopedValue } from "@/features/mind/memory/memoryScope";
import { getRecipeById } from "./mixRecipes";
import { getSoundScene } from "./soundScenes";
import { type LastMixState, SLOT_KEYS, type SoundSlotKey, type SoundSlotState } from "./types";

const MOST_KEPT = 30;

export interface PlayedMix extends LastMixState {
  /** When it was last heard, in epoch milliseconds. */
  at: number;
}

/** What this phone has played for the user since the app was opened, the newest last: people ask for "the one before". */
const played = createScopedValue<readonly PlayedMix[]>([]);

interface Layers {
  slots: Partial<Record<SoundSlotKey, { sceneId?: string | null; silence?: SoundSlotState["silence"] }>>;
}

export const scenesOf = ({ slots }: Layers): string[] => SLOT_KEYS.flatMap((key) => slots[key]?.sceneId ?? []);

/** Without a network the rain waits in the mix, and only the phone's own noise is heard. */
const heardIn = ({ slots }: Layers): string[] =>
  SLOT_KEYS.flatMap((key) => (slots[key]?.silence === "missing" ? [] : (slots[key]?.sceneId ?? [])));

const isSameMix = (one: LastMixState, other: LastMixState): boolean => scenesOf(one).join() === scenesOf(other).join();

/** Another loudness makes no other mix. */
export function notePlayed(mix: LastMixState): void {
  if (!heardIn(mix).length) return;
  const all = played.get();
  const last = all.at(-1);
  const before = last && isSameMix(last, mix) ? all.slice(0, -1) : all;
  played.set([...before, { ...mix, at: Date.now() }].slice(-MOST_KEPT));
}

export const playedMixes = played.get;

/** What Velmo calls a mix: 「深层雨夜」, or 「夏雨」和「壁炉」. */
export function nameMix(mix: Layers & Pick<LastMixState, "activeRecipeId">): string {
  const recipe = getRecipeById(mix.activeRecipeId ?? null);
  const heard = heardIn(mix);
  return recipe && heard.length === scenesOf(mix).length
    ? `「${recipe.name}」`
    : heard.map((id) => `「${getSoundScene(id)?.name}」`).join("和");
}
