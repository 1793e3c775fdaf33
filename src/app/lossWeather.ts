import { pick, type Random } from "./lossUser";

/** What a step of the app can do to the world outside: its storage and the server. */
export type Step = "read" | "write" | "call";
/** How that step ends. "lost" is done, but the app hears of a failure; a killed app hears nothing any more. */
export type Fate = "done" | "failed" | "lost" | "killed before" | "killed after";

export interface Weather {
  /** `size` is that of a text to write. */
  at(step: Step, size: number): Fate;
  /** How long a call takes; nothing for one that ends at once. */
  delayMs?(): number;
}

export const calm: Weather = { at: () => "done" };
export const offline: Weather = { at: (step) => (step === "call" ? "failed" : "done") };

interface Trouble {
  step: Step;
  fate: Fate;
  /** A full storage still takes what is short. */
  longest?: number;
}

const TROUBLES: readonly Trouble[] = [
  { step: "read", fate: "failed" },
  { step: "write", fate: "failed" },
  { step: "write", fate: "failed", longest: 300 },
  { step: "call", fate: "failed" },
  { step: "call", fate: "lost" },
];

/** Calls take their time, now and then something fails for a while or for good, and at some write the app is killed. */
export function storm(random: Random): Weather {
  let writesLeft = Math.floor(random() * 80);
  let left = 0;
  let trouble = pick(random, TROUBLES);
  const slowness = pick(random, [0, 500, 5000]);
  return {
    delayMs: () => random() * slowness,
    at(step, size) {
      if (step === "write") writesLeft -= 1;
      if (writesLeft === 0) return random() < 0.5 ? "killed before" : "killed after";
      if (left > 0) left -= 1;
      else if (random() < 0.02) {
        trouble = pick(random, TROUBLES);
        left = random() < 0.2 ? Number.POSITIVE_INFINITY : 1 + Math.floor(random() * 40);
      }
      const isMet = left > 0 && step === trouble.step && size >= (trouble.longest ?? 0);
      return isMet ? trouble.fate : "done";
    },
  };
}
