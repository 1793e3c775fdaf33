/** What a step of the app can do to the world outside: its storage and the server. */
export type Step = "read" | "write" | "call";
/** How that step ends. "lost" is done, but the app hears of a failure; a killed app hears nothing any more. */
export type Fate = "done" | "failed" | "lost" | "killed before" | "killed after";

export interface Weather {
  /** `size` is that of the texts to write, `key` the name of the first. */
  at(step: Step, size: number, key: string): Fate;
  /** How long a call takes; nothing for one that ends at once. */
  delayMs?(): number;
}
