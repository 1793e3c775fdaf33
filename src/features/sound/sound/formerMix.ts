import { pausePlayers, playSlot, releaseSlots, silence } from "./mixSlots";
import { mix, notifyMix, type Slot, slots } from "./mixState";
import { enterPlaying, goOnWithTimer } from "./mixTransport";
import { scenesOf } from "./playedMixes";

/** The mix in whose place another one starts. It waits in silence, and comes back if nothing of the other opens. */
export interface FormerMix {
  /** The newest of the starts that have followed it: several may overlap. */
  generation: number;
  layers: readonly Slot[];
  volume: number;
  activeRecipeId: string | null;
  timerMinutes: number;
  timerEndsAt: number;
}

/** Takes the players out of their slots. */
export function setMixAside(): Omit<FormerMix, "generation"> {
  const { volume, activeRecipeId, timerMinutes, timerEndsAt } = mix;
  pausePlayers();
  const layers = slots().map((slot) => ({ ...slot }));
  for (const slot of slots()) slot.player = null;
  return { layers, volume, activeRecipeId, timerMinutes, timerEndsAt };
}

export function forgetMix({ layers }: FormerMix): void {
  for (const { player } of layers) if (player) silence(player);
}

/** Nobody who lies in the dark without a network loses what he hears by asking for something else. */
export function putMixBack({ layers, volume, activeRecipeId, timerMinutes, timerEndsAt }: FormerMix): void {
  const unopened = scenesOf(mix);
  releaseSlots();
  for (const layer of layers) Object.assign(mix.slots[layer.key], layer);
  Object.assign(mix, { volume, activeRecipeId, unopened, timerMinutes });
  slots().forEach(playSlot);
  enterPlaying();
  goOnWithTimer(timerEndsAt);
  notifyMix();
}
