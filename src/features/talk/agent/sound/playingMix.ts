import { willFadeOnSleep } from "@/features/sound/bridge";
import {
  getPlayerState,
  hasActiveSoundScene,
  isMixOn,
  pauseMix,
  playRecipe,
  playScene,
  restoreLastMixState,
  resumeMix,
  setTimer,
  setVolume,
  stopPlayback,
} from "@/features/sound/sound";
import { soundScenes } from "@/features/sound/sound/soundScenes";
import { stopSpeaking } from "@/features/sound/voice/speak/speechOrchestrator";
import { activeSpeechJob } from "@/features/sound/voice/speak/speechPhases";
import { addLayer, playAlone, playOnly, removeLayer } from "./mixLayers";
import { nextSound, type OtherSound, scenesWith } from "./otherSounds";
import { goBack, isWantedAllNight, keepAllNight, keepSilence, SILENCE, sayMinutes, tellSound } from "./playedBefore";
import { SOFTEST } from "./soundLevel";
import { minutesLeft, type SoundStart, startSound } from "./soundStart";
import { endsSound, type SoundEnd, type SoundWish } from "./soundWish";
import { isSilent } from "./whatPlays";

export const STEP = 0.2;
/** How long the sound plays for who wants silence once he sleeps, when nothing tells that he does. */
const UNTIL_ASLEEP_MINUTES = 60;

function turnVolume(by: number, done: string): string {
  const { volume } = getPlayerState();
  if (by < 0 && volume <= SOFTEST) return "已经是最轻了。想关掉，说「关了吧」就好。";
  if (by > 0 && volume >= 1) return "这里已经是最大了，再用手机的音量键调一调。";
  setVolume(Math.min(1, Math.max(SOFTEST, volume + by)));
  return done;
}

function setLevel(level: number): string {
  setVolume(level);
  return level <= SOFTEST
    ? "好，调到最轻了。"
    : level < 1
      ? `好，音量调到 ${Math.round(level * 100)}% 了。`
      : "好，调到最大了。";
}

/** `hasEnd`: when it ends is told with what else is wanted. */
async function goOn(hasEnd = false): Promise<string> {
  const done = "好，声音继续放着。";
  if (isMixOn())
    return minutesLeft() && !hasEnd
      ? `${done}${sayMinutes(minutesLeft())}后自己停，想放一整晚，说「放一整晚」。`
      : done;
  const again = isSilent() ? await goBack({ do: "back" }) : null;
  if (again) return again;
  await restoreLastMixState();
  if (!hasActiveSoundScene()) return "还没有放过声音，想听什么可以告诉我。";
  const { isOn, note } = await startSound(resumeMix);
  return isOn ? done + note : note;
}

/** When the sound ends by itself, set on the timer of the page of sounds: in silence the minutes wait for the next sound. */
export function planEnd(end: SoundEnd): string {
  const minutes = () => minutesLeft() || getPlayerState().timerMinutes;
  if (end.do === "timer") {
    // Ten minutes more than all night is all night.
    const isEndless = end.isMore && !minutesLeft() && isWantedAllNight();
    const length = isEndless ? 0 : end.minutes + (end.isMore ? minutesLeft() : 0);
    setTimer(length);
    keepAllNight(!length);
    if (!length) return "声音会放一整晚，直到你关掉它。";
    return `${sayMinutes(length)}后声音自己停。`;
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

/** The next of the mixes and sounds: no louder than the one before it, and for as long as that one's timer had left. */
export async function playAnother(): Promise<SoundStart & { other: OtherSound; name: string }> {
  const { volume } = getPlayerState();
  const other = nextSound();
  const start = await startSound(() =>
    "recipe" in other
      ? playRecipe({ ...other.recipe, masterVolume: volume }, minutesLeft())
      : playScene(other.scene.id, minutesLeft()),
  );
  return { other, name: ("recipe" in other ? other.recipe : other.scene).name, ...start };
}

async function change(): Promise<string> {
  const { name, isOn, note } = await playAnother();
  return isOn ? `好，换成「${name}」。${note}` : note;
}

async function carryOutOne(wish: SoundWish, hasEnd: boolean): Promise<string> {
  // What she hasn't got she doesn't pretend to play.
  if ((wish.do === "play" || wish.do === "add" || wish.do === "only") && !wish.sound.heard)
    return `${wish.sound.name}我这儿没有。`;
  switch (wish.do) {
    case "softer":
      return turnVolume(-STEP, "好，声音已为你调轻一些。");
    case "louder":
      return turnVolume(STEP, "好，音量已为你稍稍调大。");
    case "loudness":
      return setLevel(wish.level);
    case "pause":
      return pause();
    case "stop":
      stopPlayback();
      return "好，声音已为你关掉。";
    case "silence":
      stopPlayback();
      return "好，今晚不放声音了。";
    case "list":
      return `${(wish.sound ? scenesWith(wish.sound) : soundScenes).map(({ name }) => `「${name}」`).join("")}都有，想听哪段说名字就行。`;
    case "tell":
      return tellSound(wish);
    case "back":
      return (await goBack(wish)) ?? goOn(hasEnd);
    case "goOn":
    case "keep":
      return wish.do === "keep" && wish.isGood && isMixOn() ? "好，就这样放着。" : goOn(hasEnd);
    case "any":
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
      return removeLayer(wish.sound);
  }
}

/** Wishes that begin a sound, or wait for one. */
const WORKS_IN_SILENCE: readonly SoundWish["do"][] = [
  "goOn",
  "timer",
  "any",
  "play",
  "add",
  "only",
  "silence",
  "tell",
  "list",
  "back",
];

/** Velmo's voice is a sound, too, for somebody who wants silence. */
function hush(wish: SoundWish): boolean {
  const isMeant = endsSound(wish) && activeSpeechJob() !== undefined;
  if (isMeant) stopSpeaking();
  return isMeant;
}

/** Does what was asked of the mix, one thing after another; answers what to tell the user. */
export async function changePlaying(wishes: readonly SoundWish[]): Promise<string> {
  const told: string[] = [];
  const wasOn = isMixOn();
  const hasEnd = wishes.some((wish) => wish.do === "timer" || wish.do === "untilAsleep");
  for (const wish of wishes) {
    const isHushed = hush(wish);
    const isInVain = isSilent() && !WORKS_IN_SILENCE.includes(wish.do);
    // "Off with the rain, all of it": what the first half has ended needs no second word.
    if (!isMixOn() && !isHushed && wasOn && told.length && (isInVain || wish.do === "tell")) continue;
    told.push(!isInVain ? await carryOutOne(wish, hasEnd) : isHushed ? "好，不出声了。" : SILENCE);
  }
  if (!isMixOn() && (wasOn || wishes.some((wish) => endsSound(wish)))) {
    keepSilence(wishes.some((wish) => wish.do === "silence"));
  }
  return [...new Set(told)].map((text, index) => (index ? text.replace(/^好，/, "") : text)).join("");
}
