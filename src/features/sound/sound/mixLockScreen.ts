/*
 * Shows the mix on the phone's lock screen through one slot's player, held in `shown` until
 * `leaveLockScreen`. A request made before there is a player stays noted in `isRequested`, and a
 * later `refreshLockScreen` fulfils it. Leaving clears both, so the controls need a new request to
 * come back.
 */
import { createLog } from "@/core/log";
import type { AudioPlayer, LockScreenTexts } from "@/platform/audio.types";
import { getRecipeById } from "./mixRecipes";
import { mix, primaryScene } from "./mixState";

const log = createLog("mixEngine");
const TITLE = "助眠音律";

let shown: AudioPlayer | null = null;
let isRequested = false;

function lockScreenMetadata(): LockScreenTexts {
  if (mix.activeRecipeId) {
    // Only built-in recipes are found here, so the id of any other recipe gets the plain title.
    const recipe = getRecipeById(mix.activeRecipeId);
    return recipe
      ? { title: `${recipe.name} · 助眠混音`, artist: "Velmo · 预设配方", albumTitle: TITLE }
      : { title: TITLE, artist: "Velmo", albumTitle: TITLE };
  }
  const scene = primaryScene();
  return { title: scene?.name ?? TITLE, artist: scene ? "Velmo · 助眠音律" : "Velmo", albumTitle: TITLE };
}

export const hasLockScreen = (): boolean => shown !== null;
export const isOnLockScreen = (player: AudioPlayer | null): boolean => player !== null && player === shown;

/** Brings the texts up to date, or the controls up when they were asked for and somebody sounds. */
export function refreshLockScreen() {
  try {
    if (shown) return shown.updateLockScreen(lockScreenMetadata());
    if (!isRequested) return;
    const { slotA, slotB, slotC } = mix.slots;
    const player = slotB.player ?? slotA.player ?? slotC.player;
    if (!player) return;
    player.showOnLockScreen(lockScreenMetadata(), { isEndless: true });
    // Set after the call, so that a throw leaves `shown` null and the next refresh tries again.
    shown = player;
  } catch (failure) {
    log.warn("设置锁屏媒体信息失败:", failure);
  }
}

export function requestLockScreen(): void {
  isRequested = true;
  refreshLockScreen();
}

export function leaveLockScreen(): void {
  // Both are cleared before the player is called, so they hold even if it throws.
  const player = shown;
  shown = null;
  isRequested = false;
  try {
    player?.leaveLockScreen();
  } catch {
    // A player that is gone has left by itself.
  }
}
