import { plainText } from "@/core/plainText";
import type { Hearing } from "./learnt/soundPieces";
import { readBare, readPlainly, sayPlainly } from "./plainWishes";
import { heardIn } from "./sceneSounds";
import type { SoundWish } from "./soundWish";
import { readSoundWishes } from "./soundWishes";
import { type Playing, whatPlays } from "./whatPlays";

export interface HeardForSound {
  /** What is to be done, in its order, in the form that `changePlaying` does. */
  wishes: readonly SoundWish[];
  /** From 0 to 1: how sure it is that this is said to the sound and meant so: the least sure of the decisions. */
  sureness: number;
  /** How sure it is that this is said to the sound, whatever it wants. */
  isForSound: number;
}

/** From here on what was heard is done at once. */
export const SURE = 0.6;
/** Between this and `SURE` she asks, and a yes does it. */
export const ASKS = 0.35;

/** Whoever writes more than this tells something. */
const LONGEST_WISH = 80;

/** In silence "whatever" and "a bit longer" go on with the talk. */
const LONGEST_BARE = 5;
const SPEAKS_OF_SOUND = /[声音听噪雨海浪风火水鸟虫雷来]/;
const isBare = (message: string): boolean =>
  message.length <= LONGEST_BARE && !SPEAKS_OF_SOUND.test(plainText(message));

const BEGINS: readonly SoundWish["do"][] = ["any", "play", "add", "only"];
const FOR_SILENCE: readonly SoundWish["do"][] = [...BEGINS, "goOn", "back", "silence", "tell", "list"];
const ENDS: readonly SoundWish["do"][] = ["timer", "untilAsleep"];

/** In silence "softer" is how something is to begin, "until I sleep" wants it to, and "turn it off" is said of something else. */
function inSilence(wishes: readonly SoundWish[]): readonly SoundWish[] {
  if (wishes.some((wish) => BEGINS.includes(wish.do)))
    return wishes.filter((wish) => wish.do !== "remove" && wish.do !== "keep");
  const ends = wishes.filter((wish) => ENDS.includes(wish.do));
  return ends.length ? [{ do: "goOn" }, ...ends] : wishes.filter((wish) => FOR_SILENCE.includes(wish.do));
}

const hearingOf = ({ state, sceneIds }: Playing): Hearing => ({
  isOn: state === "on",
  sounds: state === "on" ? sceneIds.flatMap((id) => heardIn(id)) : [],
});

/** What a message wants that is surely said to the sound. */
export const wishesFor = (message: string, playing: Playing = whatPlays()): readonly SoundWish[] =>
  readPlainly(message) ?? readBare(message) ?? readSoundWishes(message, hearingOf(playing)).wishes;

/** What a message wants of the sound that plays, or of the silence; null for talk. */
export function hearSound(message: string, playing: Playing = whatPlays()): HeardForSound | null {
  if (message.length > LONGEST_WISH) return null;
  const plain = readPlainly(message) ?? (playing.state === "silent" ? null : readBare(message));
  if (plain) return { wishes: plain, sureness: 1, isForSound: 1 };
  if (playing.state === "silent" && isBare(message)) return null;
  const { isForSound, wishes, sureness } = readSoundWishes(message, hearingOf(playing));
  const possible = playing.state === "silent" ? inSilence(wishes) : wishes;
  if (isForSound < ASKS || !possible.length) return null;
  return { wishes: possible, sureness: Math.min(isForSound, sureness), isForSound };
}

/** Nobody is asked whether he wants what she hasn't got. */
const canBeHad = (wish: SoundWish): boolean => !("sound" in wish && wish.sound) || wish.sound.heard !== null;

/** The question for what was only half heard, and the short words that do it: what a "yes" stands for. */
export function askAboutSound({ wishes }: Pick<HeardForSound, "wishes">): { question: string; request: string } | null {
  const request = sayPlainly(wishes.filter((wish) => wish.do !== "keep" && wish.do !== "tell" && canBeHad(wish)));
  return request ? { question: `要我${request}？`, request } : null;
}
