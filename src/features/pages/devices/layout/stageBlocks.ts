/*
 * Turns the stage entries of a night into blocks for a drawn band, and the same blocks into a
 * sentence. buildStageBlocks comes first; bandTimes and describeBand work on its result and read
 * the real times, not the drawn widths.
 */
import { MINUTE_MS } from "@/core/time";
import { stageTimestampToMs } from "@/features/nights/sleep/sleepMinutes";
import type { SleepStageEntry } from "@/features/nights/sleep/types";
import {
  formatSleepMinutesLabel,
  SLEEP_BAR_ORDER,
  type SleepStageKey,
  STAGE_META,
} from "@/features/nights/sleepWording/format";
import { clockIn } from "./shownNight";

/**
 * A status not listed here counts as awake.
 */
const STAGE_OF_STATUS: Readonly<Record<number, SleepStageKey>> = { 1: "light", 2: "deep", 3: "rem" };

export interface StageBlock {
  stage: SleepStageKey;
  fromMs: number;
  toMs: number;
  /** Shares of the whole band. */
  left: number;
  width: number;
}

/** One block from each entry to the next: the last one only ends the night. None from fewer than two. */
export function buildStageBlocks(entries: readonly SleepStageEntry[]): StageBlock[] {
  const points = entries
    .flatMap((entry) => {
      // Entries without a usable time are dropped before sorting, so they can't shift their
      // neighbours.
      const at = stageTimestampToMs(entry?.timestamp);
      return at === null ? [] : [{ at, stage: STAGE_OF_STATUS[entry.status] ?? ("wake" as const) }];
    })
    .sort((a, b) => a.at - b.at);
  const blocks = points.slice(0, -1).map(({ at, stage }, index) => {
    const toMs = points[index + 1]?.at ?? at;
    // Entries less than a minute apart, or at the same time, still get a minute's width. The whole
    // sums these lengths, so it is above zero and the shares add up to 1.
    return { stage, fromMs: at, toMs, length: Math.max(toMs - at, MINUTE_MS) };
  });
  const whole = blocks.reduce((sum, { length }) => sum + length, 0);
  let left = 0;
  return blocks.map(({ length, ...block }) => {
    const width = length / whole;
    left += width;
    return { ...block, left: left - width, width };
  });
}

/**
 * Needs at least one block; without any, both ends fall back to time 0.
 */
export const bandTimes = (blocks: readonly StageBlock[], zone?: string): string =>
  `${clockIn(zone, blocks[0]?.fromMs ?? 0)} – ${clockIn(zone, blocks.at(-1)?.toMs ?? 0)}`;

/** The band in words. */
export function describeBand(blocks: readonly StageBlock[], zone?: string): string {
  // The copy keeps reverse from turning the shared order round in place.
  const told = [...SLEEP_BAR_ORDER].reverse().flatMap((stage) => {
    const own = blocks.filter((block) => block.stage === stage);
    const minutes = Math.round(own.reduce((sum, { fromMs, toMs }) => sum + toMs - fromMs, 0) / MINUTE_MS);
    if (!own.length) return [];
    const times = stage === "wake" ? ` ${own.length} 次，共` : "";
    return [`${STAGE_META[stage].label}${times} ${formatSleepMinutesLabel(minutes)}`];
  });
  return [bandTimes(blocks, zone), ...told].join("，");
}
