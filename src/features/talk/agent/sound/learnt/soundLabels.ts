/** What somebody can want of the sound that plays, or of the silence, besides a certain sound. */
export const DEEDS = [
  "any",
  "another",
  "softer",
  "louder",
  "timer",
  "untilAsleep",
  "allNight",
  "pause",
  "goOn",
  "stop",
  "silence",
  "back",
  "keep",
  "tell",
] as const;
export type Deed = (typeof DEEDS)[number];

/** What part a sound has that a message names, if any. */
export const PARTS = ["play", "add", "remove", "only"] as const;
export type Part = (typeof PARTS)[number];
