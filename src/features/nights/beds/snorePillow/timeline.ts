/*
 * Turns the newest report's two-minute slots into chart bars, each with a state, a height and a
 * start time. No reports give no bars.
 */
import type { PillowHistoryReport, PillowHistorySlot } from "./historyReports";

export const PILLOW_SLOT_MINUTES = 2;
const SLOT_SEC = PILLOW_SLOT_MINUTES * 60;
const SHOWN_SLOTS = 36;
const IDLE_HEIGHT = 8;
/** A time stands under every sixth bar. */
const TICK = 6;

export type PillowSlotState = "stop" | "snore" | "move" | "idle";

/**
 * The first match wins: a slot with both stop and snore counts shows as "stop".
 */
const stateOf = ({ stop, snore, move }: PillowHistorySlot): PillowSlotState =>
  (stop > 0 && "stop") || (snore > 0 && "snore") || (move > 0 && "move") || "idle";

export interface PillowBar {
  state: PillowSlotState;
  height: number;
  /** The bar's beginning, in epoch seconds. */
  startTime: number;
  hasTime: boolean;
}

/** The last 72 minutes of what the pillow told last. */
export function buildPillowBars(reports: readonly PillowHistoryReport[] = []): PillowBar[] {
  const { list = [], startTime = Number.NaN } = reports.at(-1) ?? {};
  // With 40 slots the offset is 4, so the first bar starts 480 seconds after the report does.
  const offset = Math.max(0, list.length - SHOWN_SLOTS);
  return list.slice(offset).map((slot, index) => {
    const state = stateOf(slot);
    // Three events give 24; from five on it stays at 32.
    const height = 12 + Math.min(20, (slot.snore + slot.stop + slot.move) * 4);
    return {
      state,
      height: state === "idle" ? IDLE_HEIGHT : height,
      startTime: startTime + (offset + index) * SLOT_SEC,
      hasTime: index % TICK === 0,
    };
  });
}
