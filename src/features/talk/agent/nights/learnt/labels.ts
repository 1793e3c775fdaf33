/** What of a night somebody can ask about. */
export const NIGHT_FIGURES = [
  "asleep",
  "woke",
  "slept",
  "deep",
  "light",
  "rem",
  "times",
  "awake",
  "latency",
  "score",
  "heart",
  "snore",
  "pauses",
  "oxygen",
  "breath",
  "turns",
  /** At what time he woke in between. */
  "moments",
  /** Whatever else no device tells: what was said in one's sleep, how warm the room was. */
  "other",
] as const;
export type NightFigure = (typeof NIGHT_FIGURES)[number];

/** Asked about, and no figure of a night. What becomes one goes from here: the compiler then names who must tell it. */
type Untold = "pauses" | "oxygen" | "turns" | "moments" | "other";
export type ToldFigure = Exclude<NightFigure, Untold>;

/**
 * What of it: the figure as it is, its mean, its sum, on which night it was highest or lowest, how two nights differ, on how many
 * nights it came up to something, and whether it changes; whether it is as it should be, why it is so, by what means it becomes
 * known, and whether it can be trusted.
 */
export const QUESTION_KINDS = [
  "plain",
  "mean",
  "sum",
  "most",
  "least",
  "two",
  "count",
  "change",
  "norm",
  "why",
  "means",
  "trust",
] as const;
export type QuestionKind = (typeof QUESTION_KINDS)[number];
