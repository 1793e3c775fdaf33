/*
 * Makes up a night from the clock alone, the same course for every date. `stageAt` gives the stage
 * for a minute counted from midnight in Shanghai, and `bodyAt` adds heart, breath and motion to
 * it. `epochsOf` walks through the night in half minutes up to now, and `summaryOf` counts what it
 * finds. With no state kept, the same moment gives the same answer in epochs, summaries and
 * messages.
 */
import { mean } from "@/core/mean";
import { MINUTE_MS, shanghaiClock, shanghaiMoment } from "@/core/time";

type Stage = "wake" | "light" | "deep" | "rem";

export interface Epoch {
  epochStart: string;
  stage: Stage;
  inBedRatio: number;
  motion: number;
  sleepDepth: number;
}

const EPOCH_MS = MINUTE_MS / 2;
const DAY_MINUTES = 24 * 60;
/** When the sleeper goes to bed, falls asleep and gets up, in minutes from midnight. */
const TO_BED = -75;
/**
 * 23:02 on the evening before, 17 minutes after going to bed.
 */
const ASLEEP = -58;
/**
 * Minute 412, or 06:52, is the first one no longer slept.
 */
const UP = 6 * 60 + 52;
const spell = (stage: Stage, minutes: number) => Array.from({ length: minutes }, () => stage);
/** The stages of one sleep cycle, minute by minute. */
const CYCLE = [...spell("light", 16), ...spell("deep", 32), ...spell("light", 18), ...spell("rem", 24)];
/**
 * From the first minute up to, but not including, the second: 142 to 146 is 02:22 to 02:26. The
 * sleep cycle counts on meanwhile.
 */
const AWAKE: readonly [number, number][] = [
  [142, 146],
  [271, 277],
];

const BODY: Readonly<Record<Stage, { heart: number; breath: number; depth: number; motion: number }>> = {
  wake: { heart: 66, breath: 16, depth: 8, motion: 0.6 },
  light: { heart: 60, breath: 15, depth: 48, motion: 0.1 },
  deep: { heart: 54, breath: 13, depth: 86, motion: 0.02 },
  rem: { heart: 63, breath: 16, depth: 38, motion: 0.05 },
};

function stageAt(minute: number): Stage {
  const since = minute - ASLEEP;
  // Minutes before falling asleep must end here, as a negative `since` would find no place in the
  // cycle.
  const isAwake = since < 0 || minute >= UP || AWAKE.some(([from, to]) => minute >= from && minute < to);
  if (isAwake) return "wake";
  // A cycle takes 90 minutes. At 04:00 `since` is 298, place 28 in the cycle and thus deep, but
  // past 270 minutes it turns into light sleep.
  const stage = CYCLE[since % CYCLE.length] ?? "light";
  // Deep sleep belongs to the first half of a night.
  return stage === "deep" && since > 3 * CYCLE.length ? "light" : stage;
}

/** Minutes from the nearest midnight. */
function minuteOfNight(at: number): number {
  const { hour, minute } = shanghaiClock(at);
  const sinceMidnight = hour * 60 + minute;
  // 22:45 is minute 1365, which becomes -75.
  return sinceMidnight > DAY_MINUTES / 2 ? sinceMidnight - DAY_MINUTES : sinceMidnight;
}

/** The sleeper's body at a moment; it is never quite still. */
export function bodyAt(at: number) {
  const { heart, breath, depth, motion } = BODY[stageAt(minuteOfNight(at))];
  // The sum stays between -2 and 2, so the heart rate strays by 3 at most and the breath by 1.
  const wave = Math.sin(at / 17_000) + Math.sin(at / 41_000);
  return { heart: heart + Math.round(1.5 * wave), breath: breath + Math.round(0.6 * wave), depth, motion };
}

/** What has been heard until now of the night that ends on this date; nothing from before `since`. */
export function epochsOf(nightDate: string, now: number, since = 0): Epoch[] {
  const epochs: Epoch[] = [];
  const end = Math.min(now, shanghaiMoment(nightDate, UP));
  // Only epochs that are over count, so the running half minute is left out.
  for (let at = shanghaiMoment(nightDate, TO_BED); at + EPOCH_MS <= end; at += EPOCH_MS) {
    // Skipped one by one instead of starting at `since`, which keeps the epochs on full half
    // minutes.
    if (at < since) continue;
    const { depth, motion } = bodyAt(at);
    const stage = stageAt(minuteOfNight(at));
    epochs.push({ epochStart: new Date(at).toISOString(), stage, inBedRatio: 1, motion, sleepDepth: depth });
  }
  return epochs;
}

export function summaryOf(nightDate: string, now: number, since = 0) {
  const epochs = epochsOf(nightDate, now, since);
  const minutesOf = (...stages: Stage[]) => epochs.filter(({ stage }) => stages.includes(stage)).length / 2;
  const asleep = epochs.filter(({ stage }) => stage !== "wake");
  const [first, last] = [asleep[0], asleep.at(-1)];
  // Lying awake is no night yet: without one epoch of sleep there is no summary.
  if (!first || !last) return null;
  const bodies = asleep.map(({ epochStart }) => bodyAt(Date.parse(epochStart)));
  // Counts the first waking epoch after a sleeping one, so neither the time before falling asleep
  // nor the rest of a waking spell adds to it.
  const wasWoken = ({ stage }: Epoch, index: number) =>
    stage === "wake" && index > 0 && epochs[index - 1]?.stage !== "wake";
  return {
    nightDate,
    durationMinutes: minutesOf("light", "deep", "rem"),
    deepMinutes: minutesOf("deep"),
    lightMinutes: minutesOf("light"),
    remMinutes: minutesOf("rem"),
    awakeMinutes: minutesOf("wake"),
    sleepStart: first.epochStart,
    sleepEnd: new Date(Date.parse(last.epochStart) + EPOCH_MS).toISOString(),
    awakenings: epochs.filter(wasWoken).length,
    confidence: "medium",
    avgHeartRate: mean(bodies.map(({ heart }) => heart)),
    avgBreathRate: mean(bodies.map(({ breath }) => breath)),
  };
}
