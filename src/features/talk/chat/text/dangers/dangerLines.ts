type Texts = readonly [string, ...string[]];

/**
 * What Velmo says of one danger when she first speaks of it; what he asks then has answers of its own (`asked/`). She hears only roughly
 * what has happened: each line does no harm where a detail differs. {call}, {police} and {fire} are the ways to help, as they are called
 * where the phone is.
 */
export interface DangerLines {
  /** Nothing is sure yet, and mostly all is well: it finds out, and frightens nobody. */
  asks: Texts;
  /** He doesn't know that it is dangerous: what it is, and what he does first. */
  first: Texts;
  /** He plays it down, or puts it off until the morning: why it can't wait. */
  why?: Texts;
  /** He tells on: what else matters now. */
  more?: Texts;
  /** What stands behind a line that names no help, where another thing than his card's number comes first; empty where none is needed. */
  help?: string;
  /** What can only be said where these numbers reach somebody. */
  mainland?: { first?: Texts; tell?: Texts };
}

/** Who may want to die, or is splendid after nights without sleep, can't be left to the phone: she stays with him, by how he answers. */
export interface MindLines extends DangerLines {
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
}
