import {
  getPlayerState,
  hasActiveSoundScene,
  isMixOn,
  pauseMix,
  playRecipe,
  playScene,
  restoreLastMixState,
  resumeMix,
  type SoundRecipe,
  setSlotScene,
  setSlotVolume,
  setVolume,
  stopPlayback,
} from "@/features/sound/sound";
import { BUILTIN_RECIPES } from "@/features/sound/sound/mixRecipes";
import type { SoundCommand } from "./soundRequest";

const SOFTEST = 0.1;
const STEP = 0.2;

/** Under a sound that plays, a noise joins softly; alone, it is the sound. */
function addNoise(id: string): void {
  const { slotA, slotC } = getPlayerState().slots;
  if (!slotA.sceneId && !slotC.sceneId) return void playScene(id);
  void setSlotScene("slotB", id);
  setSlotVolume("slotB", 0.35);
}

function turnVolume(by: number): string | undefined {
  const current = getPlayerState().volume || 0.7;
  if (by < 0 && current <= SOFTEST) return "已经是最轻了。想关掉，说「关了吧」就好。";
  if (by > 0 && current >= 1) return "这里已经是最大了，再用手机的音量键调一调。";
  setVolume(Math.min(1, Math.max(SOFTEST, current + by)));
}

async function goOn(): Promise<string | undefined> {
  if (isMixOn()) return undefined;
  await restoreLastMixState();
  if (!hasActiveSoundScene()) return "还没有放过声音，想听什么可以告诉我。";
  resumeMix();
}

/** Each answers what to say in place of its usual message, if anything. */
const STEPS: Record<SoundCommand["command"], () => unknown> = {
  add_pink_noise: () => addNoise("noise_pink"),
  add_brown_noise: () => addNoise("noise_brown"),
  remove_noise: () => void setSlotScene("slotB", null),
  only_noise() {
    const noise = getPlayerState().slots.slotB.sceneId;
    void playScene(noise?.startsWith("noise_") ? noise : "noise_pink");
  },
  volume_down: () => turnVolume(-STEP),
  volume_up: () => turnVolume(STEP),
  pause_sound: pauseMix,
  stop_sound: stopPlayback,
  resume_sound: goOn,
};

/** Changes the mix that plays; answers what to tell the user. */
export async function carryOut({ command, message }: SoundCommand): Promise<string> {
  const answer = await STEPS[command]();
  return typeof answer === "string" ? answer : message;
}

/** Noise alone covers a noise outside; nobody who wants another sound means it. */
const NATURAL = BUILTIN_RECIPES.filter(({ slots }) => slots.slotA.sceneId);
const MINUTE_MS = 60_000;

/** The next of the mixes: no louder than the sound before it, and for as long as that one's timer had left. */
export async function playAnother(): Promise<SoundRecipe> {
  const { activeRecipeId, volume, timerEndsAt, timerMinutes } = getPlayerState();
  const place = NATURAL.findIndex(({ id }) => id === activeRecipeId);
  const next = NATURAL[(place + 1) % NATURAL.length] as SoundRecipe;
  const left = timerEndsAt ? Math.max(1, Math.ceil((timerEndsAt - Date.now()) / MINUTE_MS)) : timerMinutes;
  await playRecipe({ ...next, masterVolume: volume }, left);
  return next;
}
