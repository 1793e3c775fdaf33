import {
  getPlaybackPausedReason,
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
import { minutesLeft, type SoundStart, startSound } from "./soundStart";

const SOFTEST = 0.1;
const STEP = 0.2;

/** Under a sound that plays, a noise joins softly; alone, it is the sound. */
function addNoise(id: string): Promise<SoundStart> {
  const { slotA, slotC } = getPlayerState().slots;
  if (!slotA.sceneId && !slotC.sceneId) return startSound(() => playScene(id, minutesLeft()));
  return startSound(() => {
    const start = setSlotScene("slotB", id);
    setSlotVolume("slotB", 0.35);
    return start;
  });
}

function turnVolume(by: number): string | undefined {
  const current = getPlayerState().volume || 0.7;
  if (by < 0 && current <= SOFTEST) return "已经是最轻了。想关掉，说「关了吧」就好。";
  if (by > 0 && current >= 1) return "这里已经是最大了，再用手机的音量键调一调。";
  setVolume(Math.min(1, Math.max(SOFTEST, current + by)));
}

async function goOn(): Promise<string | SoundStart | undefined> {
  if (isMixOn()) return undefined;
  await restoreLastMixState();
  return hasActiveSoundScene() ? startSound(resumeMix) : "还没有放过声音，想听什么可以告诉我。";
}

type Outcome = string | SoundStart | undefined;

/** Each answers what to say in place of its usual message, if anything, or how its sound began. */
const STEPS: Record<SoundCommand["command"], () => Outcome | Promise<Outcome>> = {
  add_pink_noise: () => addNoise("noise_pink"),
  add_brown_noise: () => addNoise("noise_brown"),
  remove_noise() {
    void setSlotScene("slotB", null);
    if (!hasActiveSoundScene()) return "好，底噪关了，现在没有声音在放。";
  },
  only_noise() {
    const noise = getPlayerState().slots.slotB.sceneId;
    return startSound(() => playScene(noise?.startsWith("noise_") ? noise : "noise_pink", minutesLeft()));
  },
  volume_down: () => turnVolume(-STEP),
  volume_up: () => turnVolume(STEP),
  pause_sound: () => void pauseMix(),
  stop_sound: () => void stopPlayback(),
  resume_sound: goOn,
};

/** These change a sound that is there. */
const NEEDS_SOUND: readonly SoundCommand["command"][] = [
  "remove_noise",
  "volume_down",
  "volume_up",
  "pause_sound",
  "stop_sound",
];

/** Changes the mix that plays; answers what to tell the user. */
export async function carryOut({ command, message }: SoundCommand): Promise<string> {
  const isSilent = !isMixOn() && getPlaybackPausedReason() !== "user";
  if (isSilent && NEEDS_SOUND.includes(command)) return "现在没有声音在放。";
  const outcome = (await STEPS[command]()) ?? message;
  if (typeof outcome === "string") return outcome;
  return outcome.isOn ? message + outcome.note : outcome.note;
}

/** Noise alone covers a noise outside; nobody who wants another sound means it. */
const NATURAL = BUILTIN_RECIPES.filter(({ slots }) => slots.slotA.sceneId);

/** The next of the mixes: no louder than the sound before it, and for as long as that one's timer had left. */
export async function playAnother(): Promise<SoundStart & { recipe: SoundRecipe }> {
  const { activeRecipeId, volume } = getPlayerState();
  const place = NATURAL.findIndex(({ id }) => id === activeRecipeId);
  const recipe = NATURAL[(place + 1) % NATURAL.length] as SoundRecipe;
  return { recipe, ...(await startSound(() => playRecipe({ ...recipe, masterVolume: volume }, minutesLeft()))) };
}
