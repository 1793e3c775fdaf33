import { willFadeOnSleep } from "@/features/sound/bridge";
import {
  getPlaybackPausedReason,
  getPlayerState,
  hasActiveSoundScene,
  isMixOn,
  pauseMix,
  playRecipe,
  restoreLastMixState,
  resumeMix,
  type SoundRecipe,
  setTimer,
  setVolume,
  stopPlayback,
} from "@/features/sound/sound";
import { BUILTIN_RECIPES } from "@/features/sound/sound/mixRecipes";
import { stopSpeaking } from "@/features/sound/voice/speechOrchestrator";
import { activeSpeechJob } from "@/features/sound/voice/speechPhases";
import type { SoundEnd } from "../requests/soundEnd";
import type { SoundWish } from "../requests/soundWishes";
import { addLayer, playAlone, playOnly, removeLayer } from "./mixLayers";
import { minutesLeft, type SoundStart, startSound } from "./soundStart";

const SOFTEST = 0.1;
const STEP = 0.2;
/** How long the sound plays for who wants silence once he sleeps, when nothing tells that he does. */
const UNTIL_ASLEEP_MINUTES = 60;
export const SILENCE = "现在没有声音在放。";

function turnVolume(by: number, done: string): string {
  const { volume } = getPlayerState();
  if (by < 0 && volume <= SOFTEST) return "已经是最轻了。想关掉，说「关了吧」就好。";
  if (by > 0 && volume >= 1) return "这里已经是最大了，再用手机的音量键调一调。";
  setVolume(Math.min(1, Math.max(SOFTEST, volume + by)));
  return done;
}

async function goOn(): Promise<string> {
  const done = "好，声音继续放着。";
  if (isMixOn()) return done;
  await restoreLastMixState();
  if (!hasActiveSoundScene()) return "还没有放过声音，想听什么可以告诉我。";
  const { isOn, note } = await startSound(resumeMix);
  return isOn ? done + note : note;
}

/** When the sound ends by itself, set on the timer of the page of sounds: in silence the minutes wait for the next sound. */
export function planEnd(end: SoundEnd): string {
  const minutes = () => minutesLeft() || getPlayerState().timerMinutes;
  if (end.do === "timer") {
    setTimer(end.minutes);
    return `${end.minutes} 分钟后声音自己停。`;
  }
  if (willFadeOnSleep()) return "你睡着了，声音自己会停。";
  if (!minutes()) setTimer(UNTIL_ASLEEP_MINUTES);
  return `你哪一刻睡着，我听不出来。先定好，${minutes()} 分钟后声音自己停。`;
}

function pause(): string {
  const isPaused = !isMixOn();
  pauseMix();
  return `${isPaused ? "声音已经停着了" : "好，声音先停下了"}。想接着听，说「继续」就好。`;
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

async function change(): Promise<string> {
  const { recipe, isOn, note } = await playAnother();
  return isOn ? `好，换成「${recipe.name}」。${note}` : note;
}

function carryOutOne(wish: SoundWish): string | Promise<string> {
  switch (wish.do) {
    case "softer":
      return turnVolume(-STEP, "好，声音已为你调轻一些。");
    case "louder":
      return turnVolume(STEP, "好，音量已为你稍稍调大。");
    case "pause":
      return pause();
    case "stop":
      stopPlayback();
      return "好，声音已为你关掉。";
    case "goOn":
      return goOn();
    case "another":
      return change();
    case "timer":
      return isMixOn() ? `好，${planEnd(wish)}` : `${SILENCE}下次放起来，${planEnd(wish)}`;
    case "untilAsleep":
      return `好，${planEnd(wish)}`;
    case "play":
      return playAlone(wish.sound);
    case "add":
      return addLayer(wish.sound);
    case "only":
      return playOnly(wish.sound);
    case "remove":
      return removeLayer(wish.sound, wish.kept);
  }
}

/** Wishes that begin a sound, or wait for one. */
const WORKS_IN_SILENCE: readonly SoundWish["do"][] = ["goOn", "timer", "play", "add", "only"];

/** There is nothing to change while nothing plays, but a sound that was named can begin. */
export const isSilent = (): boolean => !isMixOn() && getPlaybackPausedReason() !== "user";

/** Velmo's voice is a sound, too, for somebody who wants silence. */
function hush(wish: SoundWish): boolean {
  const isMeant = (wish.do === "stop" || wish.do === "pause") && activeSpeechJob() !== undefined;
  if (isMeant) stopSpeaking();
  return isMeant;
}

/** Does what was asked of the mix, one thing after another; answers what to tell the user. */
export async function carryOut(wishes: readonly SoundWish[]): Promise<string> {
  const told: string[] = [];
  for (const wish of wishes) {
    const isHushed = hush(wish);
    const isInVain = isSilent() && !WORKS_IN_SILENCE.includes(wish.do);
    told.push(!isInVain ? await carryOutOne(wish) : isHushed ? "好，不出声了。" : SILENCE);
  }
  return [...new Set(told)].map((text, index) => (index ? text.replace(/^好，/, "") : text)).join("");
}
