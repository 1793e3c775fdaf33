import type { NamedSound } from "./soundNames";

/** When a sound is to end by itself. */
export type SoundEnd =
  /** Not at all where the minutes are 0. `isMore`: so much longer than it would play. */
  { do: "timer"; minutes: number; isMore?: true } | { do: "untilAsleep" };

/** One sound of several. `leavesOthers`: of another it is said that it stays as it is. */
export interface TurnedSound {
  do: "softer" | "louder";
  sound: NamedSound;
  leavesOthers?: true;
}

/** One thing that somebody wants of the sound that plays, or of the silence. */
export type SoundWish =
  /** "any" in silence, "another" than what plays; "silence" is for the whole night. */
  | { do: "any" | "another" | "pause" | "goOn" | "stop" | "silence" }
  | { do: "softer" | "louder"; sound?: undefined }
  | TurnedSound
  /** Leaves it as it is; `isGood`: so he finds it good. */
  | { do: "keep"; isGood?: true }
  | SoundEnd
  /** From 0 to 1. */
  | { do: "loudness"; level: number }
  | { do: "play" | "add" | "only" | "remove"; sound: NamedSound }
  /** The mix before this one, or the first of the night; `sound` tells which one is meant. `orLoudness`: where that was changed last, it is meant. */
  | { do: "back"; isFirst?: true; orLoudness?: true; sound?: NamedSound }
  /** What plays, or did before, and when it ends. */
  | { do: "tell"; isBefore?: true; sound?: NamedSound }
  /** "How many kinds of rain have you got?" */
  | { do: "list"; sound?: NamedSound };

export const endsSound = (wish: SoundWish): boolean =>
  wish.do === "stop" || wish.do === "pause" || wish.do === "silence";

const OF_LOUDNESS: readonly SoundWish["do"][] = ["softer", "louder", "loudness"];
/** "Keep your voice down, the warden is in the corridor": where nothing plays, and no word of a sound is said, she is meant herself. */
export const meansHerVoice = (text: string, wishes: readonly SoundWish[]): boolean =>
  wishes.length > 0 && wishes.every((wish) => OF_LOUDNESS.includes(wish.do)) && !/[声聲]音|音量|噪/.test(text);
