import { createScopedValue } from "@/features/mind/memory/memoryScope";
import { getPlayerState, type SoundSlotKey, scenesOf, setSlotVolume, setVolume } from "@/features/sound/sound";

const KEYS: readonly SoundSlotKey[] = ["slotA", "slotB", "slotC"];

interface Loudness {
  /** What played: another mix has a loudness of its own. */
  scenes: string;
  volume: number;
  layers: readonly number[];
}

const former = createScopedValue<Loudness | null>(null);

function loudnessNow(): Loudness {
  const { slots, volume } = getPlayerState();
  return { scenes: scenesOf({ slots }).join(), volume, layers: KEYS.map((key) => slots[key].volume) };
}

/** How loud it is before somebody changes that. */
export const noteLoudness = (): void => former.set(loudnessNow());

/** "Turn it back": as loud as before the last change, unless the mix was changed since. Another such word takes it back. */
export function returnLoudness(): boolean {
  const [before, now] = [former.get(), loudnessNow()];
  if (!before || before.scenes !== now.scenes || JSON.stringify(before) === JSON.stringify(now)) return false;
  former.set(now);
  setVolume(before.volume);
  for (const [index, key] of KEYS.entries()) {
    const layer = before.layers[index] ?? 0;
    if (layer !== now.layers[index]) setSlotVolume(key, layer);
  }
  return true;
}
