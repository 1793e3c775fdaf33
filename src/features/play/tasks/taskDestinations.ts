/*
 * Maps a task's id to the screen or companion tool where it is done. Breathing and meditation
 * share one tool, and an id without an entry gives null, which callers must handle.
 */
import type { TaskDestination } from "./types";

const companion = (openTool: string): TaskDestination => ({ kind: "companion", intent: { openTool } });

const DESTINATIONS: Readonly<Record<string, TaskDestination>> = {
  morning_report_checkin: { kind: "morning_checkin" },
  early_sleep: { kind: "sleep_monitor" },
  ring_sync: { kind: "device_control" },
  breathing: companion("meditation"),
  meditation: companion("meditation"),
  dream_record: { kind: "dream_recorder" },
  sound_listen: { kind: "sound_player" },
};

/** Where a task is done. */
export const getTaskDestination = (taskId: string): TaskDestination | null => DESTINATIONS[taskId] ?? null;
