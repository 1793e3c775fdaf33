import { mean } from "@/core/mean";
import type { IotSleepEpoch } from "../qel/iotApi";

type Stage = "off" | "wake" | "light" | "deep" | "rem";

const MOST_CELLS = 120;
const MOST_BARS = 60;
/** The least share of an epoch that somebody must lie in bed for it to count as slept there. */
const LEAST_IN_BED = 0.8;
const AWAKE_MOTION = 0.35;

const epochTime = ({ epochStart, epochStartMs }: IotSleepEpoch): number =>
  epochStart ? Date.parse(epochStart) : (epochStartMs ?? 0);

const inOrder = (epochs: readonly IotSleepEpoch[]) => [...epochs].sort((a, b) => epochTime(a) - epochTime(b));

/** The epochs in runs of equal length, of which there are no more than `most`. */
function runsOf(epochs: readonly IotSleepEpoch[], most: number): IotSleepEpoch[][] {
  const size = Math.max(1, Math.ceil(epochs.length / most));
  return Array.from({ length: Math.ceil(epochs.length / size) }, (_, run) =>
    epochs.slice(run * size, (run + 1) * size),
  );
}

const stageOf = ({ stage }: IotSleepEpoch): Stage => (!stage || stage === "unknown" ? "light" : stage);

/** What most epochs of a run tell; of equals the one that came first. */
function commonStage(run: readonly IotSleepEpoch[]): Stage {
  const counts = new Map<Stage, number>();
  for (const epoch of run) counts.set(stageOf(epoch), (counts.get(stageOf(epoch)) ?? 0) + 1);
  return [...counts].reduce((most, entry) => (entry[1] > most[1] ? entry : most))[0];
}

export const buildStageStrip = (epochs: readonly IotSleepEpoch[], cells: number): Stage[] =>
  runsOf(epochs, cells).map(commonStage);

/** For a bed that tells no stages: whether somebody lay there, and lay still. */
function stageByMotion(run: readonly IotSleepEpoch[]): Stage {
  if (Math.min(...run.map(({ inBedRatio }) => inBedRatio ?? 1)) < LEAST_IN_BED) return "off";
  return Math.max(...run.map(({ motion }) => motion ?? 0)) >= AWAKE_MOTION ? "wake" : "light";
}

/** The stages through the night, from going to bed to getting up. */
export function buildStrip(epochs: readonly IotSleepEpoch[]): Stage[] {
  const sorted = inOrder(epochs);
  if (!sorted.some(({ stage }) => stage)) return runsOf(sorted, MOST_CELLS).map(stageByMotion);
  const isInBed = ({ stage }: IotSleepEpoch) => Boolean(stage) && stage !== "off";
  const first = sorted.findIndex(isInBed);
  return first < 0 ? [] : buildStageStrip(sorted.slice(first, sorted.findLastIndex(isInBed) + 1), MOST_CELLS);
}

/** How deep the sleep was, in per cent; null where nothing was measured. */
export function buildDepthBars(epochs: readonly IotSleepEpoch[]): (number | null)[] {
  return runsOf(inOrder(epochs), MOST_BARS).map((run) => {
    const depths = run.flatMap(({ sleepDepth }) => (typeof sleepDepth === "number" ? [sleepDepth] : []));
    return depths.length ? Math.round(mean(depths)) : null;
  });
}
