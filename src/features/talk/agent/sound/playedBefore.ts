import { createScopedValue } from "@/features/mind/memory/memoryScope";
import { formatSleepMinutesLabel } from "@/features/nights/sleepWording/format";
import { willFadeOnSleep } from "@/features/sound/bridge";
import {
  getPlayerState,
  isMixOn,
  nameMix,
  type PlayedMix,
  playAgain,
  playedMixes,
  scenesOf,
} from "@/features/sound/sound";
import { isHeardNow, playAlone } from "./mixLayers";
import { holdsSound } from "./sceneSounds";
import type { NamedSound } from "./soundNames";
import { minutesLeft, startSound } from "./soundStart";
import type { SoundWish } from "./soundWish";

export const SILENCE = "现在没有声音在放。";
/** Whoever fell asleep by a sound may want it back when he wakes. */
const NIGHT_MS = 12 * 60 * 60_000;

const playedTonight = (): PlayedMix[] => playedMixes().filter(({ at }) => Date.now() - at < NIGHT_MS);

const nameNow = (): string => nameMix(getPlayerState());
const holds = (mix: PlayedMix, { heard, sceneId }: NamedSound): boolean =>
  scenesOf(mix).some((id) => id === sceneId || holdsSound(id, heard));

async function start(mix: PlayedMix): Promise<string> {
  const { isOn, note } = await startSound(() => playAgain(mix, minutesLeft()));
  return isOn ? `好，放回${nameNow()}了。${note}` : note;
}

/** "The one before", "that rain from earlier"; null when this app knows of none. */
export async function goBack({ sound }: Extract<SoundWish, { do: "back" }>): Promise<string | null> {
  const isNow = (mix: PlayedMix) => isMixOn() && scenesOf(mix).join() === scenesOf(getPlayerState()).join();
  const meant = playedTonight().filter((mix) => !sound || holds(mix, sound));
  const others = meant.filter((mix) => !isNow(mix));
  const mix = others.at(-1);
  if (mix) return start(mix);
  if (isMixOn() && (!sound || isHeardNow(sound))) {
    return playedTonight().every(isNow) ? `今晚只放过这一段，${nameNow()}还在放着。` : `${nameNow()}正放着呢。`;
  }
  return sound ? playAlone(sound) : null;
}

const LONG = 120;
export const sayMinutes = (minutes: number): string =>
  minutes < LONG ? `${minutes} 分钟` : formatSleepMinutesLabel(minutes);

/** When the sound ends by itself. */
export function tellEnd(): string {
  if (willFadeOnSleep()) return "入睡后声音将自动隐退";
  const minutes = minutesLeft();
  return minutes ? `${sayMinutes(minutes)}后自己停` : "没有定时，会一直放到你关掉它";
}

export function tellSound({ sound }: Extract<SoundWish, { do: "tell" }>): string {
  const others = playedTonight().filter((mix) => !isMixOn() || nameMix(mix) !== nameNow());
  const before = (sound && others.findLast((mix) => holds(mix, sound))) ?? others.at(-1);
  const told = before ? `刚才放的是${nameMix(before)}。` : "";
  if (!isMixOn()) return told ? `${SILENCE}${told}想接着听，说「接着放」。` : SILENCE;
  return `${nameNow()}还在放，${tellEnd()}。`;
}

const SOON_MS = 30 * 60_000;
const silence = createScopedValue({ at: 0, lasts: 0 });

/** Whoever wants no sound tonight, or has just ended it, isn't given one when he says goodnight. */
export function keepSilence(isAllNight: boolean): void {
  silence.set({ at: Date.now(), lasts: isAllNight ? NIGHT_MS : SOON_MS });
}

export function isSilenceWanted(): boolean {
  const { at: since, lasts } = silence.get();
  return Date.now() - since < lasts && !playedMixes().some(({ at }) => at > since);
}

const allNightSince = createScopedValue(0);

/** Whoever asked for a sound until the morning isn't left without it an hour after his goodnight. */
export function keepAllNight(isWanted: boolean): void {
  allNightSince.set(isWanted ? Date.now() : 0);
}

export const isWantedAllNight = (): boolean => Date.now() - allNightSince.get() < NIGHT_MS;
