type Step = () => unknown;

/**
 * What a feature brings to the app, in the `join.ts` of its folder. Whatever features can join adds a field of its own
 * with `declare module`: the sync its `domains`, the agent its `tools`, the kit its `pages`.
 */
export interface Feature {
  /** At every entry into the app. None is waited for: the first screen must not hang on any of them. */
  start?: Step | readonly Step[];
  /** At every entry too, one after another, once the session stands or none is to be had. */
  afterSession?: Step | readonly Step[];
  /** When the app comes back to the foreground. */
  onReturn?: Step;
  /** When it leaves the foreground. */
  onLeave?: Step;
  /** What an account leaves behind beyond its stores, which forget by themselves. */
  reset?: Partial<Record<ResetPhase, Step>>;
}

/** At an account's end: to stop what still writes, to clear before the stored keys go, to forget what is in memory. */
export type ResetPhase = "stop" | "clear" | "forget";
