import { createEmitter } from "@/core/emitter";

/** Things that happen elsewhere and that Velmo speaks of by itself. */
export type ProactiveAgentEvent =
  | { type: "dream_recorded"; entryId: string; preview: string }
  | { type: "task_claimed"; taskId: string; taskName: string; earned: number; lines: string[] }
  | { type: "memory_followup"; memoryIds: string[] };

const events = createEmitter<[ProactiveAgentEvent]>();

/** Heard only while the conversation is open: nothing is kept for later. */
export const subscribeProactiveAgent = events.subscribe;
export const emitProactiveAgent = events.emit;

export const emitDreamRecorded = (entryId: string, preview: string): void =>
  events.emit({ type: "dream_recorded", entryId, preview });
export const emitTaskClaimed = (taskId: string, taskName: string, earned: number, lines: string[]): void =>
  events.emit({ type: "task_claimed", taskId, taskName, earned, lines });
