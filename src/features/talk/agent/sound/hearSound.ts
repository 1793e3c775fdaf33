import {
  getPlaybackPausedReason,
  getPlayerState,
  hasActiveSoundScene,
  isMixOn,
  scenesOf,
} from "@/features/sound/sound";
import { bare } from "../requests/phrases";
import type { Hearing } from "./learnt/soundPieces";
import { readPlainly, readShort, sayPlainly } from "./plainWishes";
import { heardIn } from "./sceneSounds";
import type { SoundWish } from "./soundWish";
import { readSoundWishes } from "./soundWishes";

/** What is heard now. */
export interface Playing {
  /** "paused": by the user, who may want it to go on. */
  state: "silent" | "paused" | "on";
  /** The scenes that are heard, or were until the pause. */
  sceneIds: readonly string[];
}

export interface HeardForSound {
  /** What is to be done, in its order, in the form that `carryOut` of playingMix.ts does. */
  wishes: readonly SoundWish[];
  /** From 0 to 1: how sure it is that this is said to the sound and meant so: the least sure of the decisions. */
  sureness: number;
}

/** From here on what was heard is done at once. */
export const SURE = 0.6;
/** Between this and `SURE` she asks, and a yes does it. */
export const ASKS = 0.35;

/** Whoever writes more than this tells something. */
const LONGEST_WISH = 80;

/** In silence "go on", "as always" and "whatever" go on with the talk, unless it was of sounds (see soundGoesOn.ts). */
const ANY = "随便";
const GOES_ON: readonly SoundWish["do"][] = ["goOn", "back", "tell"];
const LONGEST_BARE = 5;
const SPEAKS_OF_SOUND = /[声聲音听聽雨海风風火水鸟鳥虫蟲雷]/;

/** Whoever asks what is better, or whether it does harm, hasn't asked for a sound yet. */
const ASKS_FIRST = /[害坏]处|影响|哪[个种](?:声音?)?(?:更|最|比较)?(?:[好适]|助眠|容易)/;
const ASKS_FOR_IT = /[给帮]我|[放来][点个段一些哪]|想听/;

/** "I told him to be quiet", "the doctor says that I may stop": somebody else is to do it, or something else. */
const TOLD_TO_OTHERS =
  /(?<![能会好])[让叫][他她]们?把?[^，,。\s]{0,2}(?:[小大轻响]一?点|[小大]声|安静|闭嘴|[停关换放])|(?:医生|大夫)[^，,。\s]{0,3}[说让叫][^，,。\s]{0,8}[停换减]/;

export function whatPlays(): Playing {
  const isPaused = getPlaybackPausedReason() === "user" && hasActiveSoundScene();
  const state = isMixOn() ? "on" : isPaused ? "paused" : "silent";
  return { state, sceneIds: state === "silent" ? [] : scenesOf(getPlayerState()) };
}

const BEGINS: readonly SoundWish["do"][] = ["any", "play", "add", "only", "goOn", "back"];
const FOR_SILENCE: readonly SoundWish["do"][] = [...BEGINS, "silence", "tell", "list"];

const ENDS: readonly SoundWish["do"][] = ["timer", "untilAsleep"];

/** In silence "softer" is how something is to begin, "until I sleep" wants it to, and "turn it off" is said of something else. */
function inSilence(wishes: readonly SoundWish[]): readonly SoundWish[] {
  if (!wishes.some((wish) => BEGINS.includes(wish.do))) {
    const ends = wishes.filter((wish) => ENDS.includes(wish.do));
    return ends.length ? [{ do: "goOn" }, ...ends] : wishes.filter((wish) => FOR_SILENCE.includes(wish.do));
  }
  return wishes.filter((wish) => wish.do !== "remove" && wish.do !== "keep");
}

const hearingOf = ({ state, sceneIds }: Playing): Hearing => ({
  isOn: state === "on",
  sounds: state === "on" ? sceneIds.flatMap((id) => heardIn(id)) : [],
});

const readPlain = (message: string, { state }: Playing): readonly SoundWish[] | null =>
  readPlainly(message) ?? (state !== "silent" || message.includes("音量") ? readShort(message) : null);

/** What a message wants that is surely said to the sound. */
export const wishesFor = (message: string, playing: Playing = whatPlays()): readonly SoundWish[] =>
  readPlain(message, playing) ?? readSoundWishes(message, hearingOf(playing)).wishes;

/** What a message wants of the sound that plays, or of the silence; null for talk. */
export function hearSound(message: string, playing: Playing = whatPlays()): HeardForSound | null {
  if (message.length > LONGEST_WISH) return null;
  const plain = readPlain(message, playing);
  if (plain) return { wishes: plain, sureness: 1 };
  const { isForSound, wishes, sureness } = readSoundWishes(message, hearingOf(playing));
  const isBare =
    message.length <= LONGEST_BARE &&
    !SPEAKS_OF_SOUND.test(message) &&
    wishes.every(({ do: deed }) => GOES_ON.includes(deed) || (deed === "any" && bare(message).length <= ANY.length));
  const possible = playing.state !== "silent" ? wishes : isBare ? [] : inSilence(wishes);
  const onlyAsks = playing.state === "silent" && ASKS_FIRST.test(message) && !ASKS_FOR_IT.test(message);
  if (isForSound < ASKS || !possible.length || onlyAsks || TOLD_TO_OTHERS.test(message)) return null;
  return { wishes: possible, sureness: Math.min(isForSound, sureness) };
}

/** Nobody is asked whether he wants what she hasn't got. */
const canBeHad = (wish: SoundWish): boolean => !("sound" in wish && wish.sound) || wish.sound.heard !== null;

/** The question for what was only half heard, and the short words that do it: what a "yes" stands for. */
export function askWhether({ wishes }: HeardForSound): { question: string; request: string } | null {
  const request = sayPlainly(wishes.filter((wish) => wish.do !== "keep" && wish.do !== "tell" && canBeHad(wish)));
  return request ? { question: `要我${request}？`, request } : null;
}
