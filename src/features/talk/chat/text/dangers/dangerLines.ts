type Texts = readonly [string, ...string[]];

/**
 * What Velmo says of one danger, by what he has just said. She hears only roughly what has happened: each line does no harm where a
 * detail differs. {call}, {police} and {fire} are the ways to help, as they are called where the phone is.
 */
export interface DangerLines {
  /** Nothing is sure yet, and mostly all is well: it finds out, and frightens nobody. */
  asks: Texts;
  /** He doesn't know that it is dangerous: what it is, and what he does first. */
  first: Texts;
  /** It gets worse, or he walks into it: what comes first once more, in other words. */
  worse: Texts;
  /** He wants the reason, or plays it down. */
  why: Texts;
  /** May he do this or that? */
  may: Texts;
  /** Tomorrow, or after a nap. */
  later: Texts;
  /** What to say on the phone. */
  tell: Texts;
  /** He has done it, it is easing, or help is there. */
  done: Texts;
  /** What stands behind a line that names no help, where another thing than his card's number comes first; empty where none is needed. */
  help?: string;
  /** What can only be said where these numbers reach somebody. */
  mainland?: Partial<Record<"first" | "tell", Texts>>;
}
