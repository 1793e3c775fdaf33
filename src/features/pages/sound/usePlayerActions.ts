import { useState } from "react";
import {
  getPlayerState,
  hasActiveSoundScene,
  isMixOn,
  playRecipe,
  playScene,
  resumeMix,
  type SoundRecipe,
  type SoundSlotKey,
  setSlotMuted,
  setSlotScene,
  setSlotVolume,
  stopPlayback,
  togglePlayback,
} from "@/features/sound/sound";
import { BUILTIN_RECIPES } from "@/features/sound/sound/mixRecipes";
import { isNoiseSource } from "@/features/sound/sound/soundScenes";
import { hasStartFailed, whyNoSound } from "@/features/sound/sound/whyNoSound";
import { showToast } from "@/ui";

const HEARD = 0.05;

const isHeard = (key: SoundSlotKey): boolean => {
  const { sceneId, muted, volume } = getPlayerState().slots[key];
  return sceneId !== null && !muted && volume > HEARD;
};

/** Whoever chose a sound wants to hear it, also in a slot that was turned down. */
function liftSlot(key: SoundSlotKey, sceneId: string, volume: number): void {
  if (key === "slotB" && isNoiseSource(sceneId)) {
    if (volume < 0.35) setSlotVolume(key, 0.35);
  } else if (volume < 0.08) setSlotVolume(key, 0.4);
}

/** What the page's buttons do, and why the last start came to nothing. */
export function usePlayerActions() {
  const [error, setError] = useState("");

  async function start(play: () => Promise<boolean>, otherwise: string, hasFailed = hasStartFailed): Promise<void> {
    setError("");
    if ((await play()) || !hasFailed()) return;
    const reason = whyNoSound(otherwise);
    setError(reason);
    // A toast says it, too: the page may be scrolled far below the line that does.
    showToast(reason);
  }

  function quiet(end: () => unknown): void {
    setError("");
    end();
  }

  const pauseOrResume = () => (isMixOn() ? quiet(togglePlayback) : void start(resumeMix, "无法开始播放，请重试"));

  return {
    error,
    stop: () => quiet(stopPlayback),
    pressHero() {
      if (hasActiveSoundScene()) return pauseOrResume();
      void start(() => playRecipe(BUILTIN_RECIPES[0]!), "无法开始播放，请重试");
    },
    pressRecipe(recipe: SoundRecipe) {
      if (getPlayerState().activeRecipeId === recipe.id) return pauseOrResume();
      void start(() => playRecipe(recipe), "加载混音配方失败，请重试");
    },
    pressScene(id: string) {
      const { activeRecipeId, currentSceneId } = getPlayerState();
      if (!activeRecipeId && currentSceneId === id) return pauseOrResume();
      void start(() => playScene(id), "加载音频失败，请重试");
    },
    async pressSource(key: SoundSlotKey, sceneId: string): Promise<void> {
      const { sceneId: held, muted, volume } = getPlayerState().slots[key];
      if (held === sceneId) return void setSlotScene(key, null);
      if (key === "slotB" && isNoiseSource(sceneId) && !isHeard("slotA") && !isHeard("slotC")) {
        return start(() => playScene(sceneId), "无法播放底噪，请重试");
      }
      if (muted) setSlotMuted(key, false);
      const add = async () => {
        const isLoaded = await setSlotScene(key, sceneId);
        if (isLoaded) liftSlot(key, sceneId, volume);
        return isLoaded;
      };
      const isMissing = () => hasStartFailed() || getPlayerState().slots[key].silence === "missing";
      await start(add, "无法加载该音轨，请重试", isMissing);
    },
  };
}
