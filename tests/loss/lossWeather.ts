import { pick, type Random } from "./lossUser";
import type { Fate, Step, Weather } from "./weatherTypes";

export const calm: Weather = { at: () => "done" };
export const offline: Weather = { at: (step) => (step === "call" ? "failed" : "done") };

const between = (random: Random, least: number, most: number) => least + Math.floor(random() * (most - least));

/** Fails at some step and for some steps after it. */
function failing(random: Random, step: Step, fate: Fate, usualSteps: number): Weather {
  let until = between(random, 0, usualSteps);
  const duration = pick(random, [1, 3, 30, Number.POSITIVE_INFINITY]);
  return {
    at(met) {
      if (met !== step) return "done";
      until -= 1;
      return until < 0 && until >= -duration ? fate : "done";
    },
  };
}

/** What is short still finds its place on a full phone. */
const full = (random: Random): Weather => {
  const most = pick(random, [150, 400, 1000]);
  return { at: (step, size) => (step === "write" && size > most ? "failed" : "done") };
};

/** From some write on, one text finds no place any more. */
function jammed(random: Random): Weather {
  let until = between(random, 0, 30);
  let stuck: string | undefined;
  return {
    at(step, _size, key) {
      if (step !== "write") return "done";
      until -= 1;
      if (until < 0) stuck ??= key;
      return key === stuck ? "failed" : "done";
    },
  };
}

const slow = (random: Random): Weather => ({ at: () => "done", delayMs: () => random() * 6000 });

const KINDS: readonly ((random: Random) => Weather)[] = [
  () => calm,
  full,
  jammed,
  slow,
  (random) => failing(random, "read", "failed", 200),
  (random) => failing(random, "write", "failed", 40),
  (random) => failing(random, "call", "failed", 10),
  (random) => failing(random, "call", "lost", 10),
];

/** The app is killed at the write of this number. */
function deadly(random: Random, { at, delayMs }: Weather, writesLeft: number): Weather {
  return {
    ...(delayMs && { delayMs }),
    at(step, size, key) {
      if (step === "write") writesLeft -= 1;
      if (writesLeft === 0) return random() < 0.5 ? "killed before" : "killed after";
      return at(step, size, key);
    },
  };
}

/** One thing goes wrong in an evening, and in most the app is killed at some write. */
export const storm = (random: Random): Weather =>
  deadly(random, pick(random, KINDS)(random), random() < 0.7 ? between(random, 1, 50) : Number.POSITIVE_INFINITY);

/** The weather for the app's last deed: it writes a few times, and the app doesn't outlive one of them. */
export const lastMoments = (random: Random): Weather =>
  deadly(random, pick(random, [calm, offline]), between(random, 1, 7));
