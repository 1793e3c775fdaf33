import type { NamedSound } from "./soundNames";

/** When a sound is to end by itself. */
export type SoundEnd =
  /** Not at all where the minutes are 0. `isMore`: so much longer than it would play. */
  { do: "timer"; minutes: number; isMore?: true } | { do: "untilAsleep" };

/** One thing that somebody wants of the sound that plays, or of the silence. */
export type SoundWish =
  /** "any" in silence, "another" than what plays; "silence" is for the whole night. */
  | { do: "any" | "another" | "softer" | "louder" | "pause" | "goOn" | "stop" | "silence" }
  /** Leaves it as it is; `isGood`: so he finds it good. */
  | { do: "keep"; isGood?: true }
  | SoundEnd
  /** From 0 to 1. */
  | { do: "loudness"; level: number }
  | { do: "play" | "add" | "only" | "remove"; sound: NamedSound }
  /** What played before; `sound` tells which one is meant. */
  | { do: "back"; sound?: NamedSound }
  /** What plays, or did before, and when it ends. */
  | { do: "tell"; sound?: NamedSound }
  /** "How many kinds of rain have you got?" */
  | { do: "list"; sound?: NamedSound };

export const endsSound = (wish: SoundWish): boolean =>
  wish.do === "stop" || wish.do === "pause" || wish.do === "silence";

const OF_LOUDNESS: readonly SoundWish["do"][] = ["softer", "louder", "loudness"];
/** "Keep your voice down, the warden is in the corridor": where nothing plays, and no word of a sound is said, she is meant herself. */
export const meansHerVoice = (text: string, wishes: readonly SoundWish[]): boolean =>
  wishes.length > 0 && wishes.every((wish) => OF_LOUDNESS.includes(wish.do)) && !/[声聲]音|音量|噪/.test(text);
