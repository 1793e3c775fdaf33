/*
 * Settles whether a class can begin at this moment. The stored state and the sleep records are
 * turned into a phase, which the debugging preference may then override. The final phase is looked
 * up among the refusals: a text found there both closes the door and tells the user why.
 */
import type { SleepRecord } from "@/features/nights/sleep/types";
import { type NightSchoolPhase, resolveNightSchoolPhase } from "./lessons/phase";
import { loadNightSchoolDebugAlwaysOpen } from "./preferences";
import { getChapterProgress, isTonightCompleted, loadNightSchoolState } from "./store/state";

export interface NightSchoolEntryDecision {
  allowed: boolean;
  phase: NightSchoolPhase;
  /** Why the user may not go to class. */
  toast?: string;
}

/**
 * A phase without an entry is let in, so a new phase that should keep users out needs its own line
 * here.
 */
const REFUSALS: Partial<Record<NightSchoolPhase, string>> = {
  completed_tonight: "今晚已归档，明早回来开奖或揭晓预言",
  locked: "Velmo夜校 20:00 开门，到时再来",
};

/** Where the doors never close, a class can always begin. */
export const withOpenDoors = (phase: NightSchoolPhase, isAlwaysOpen: boolean): NightSchoolPhase =>
  isAlwaysOpen && phase !== "reveal_pending" ? "open" : phase;

/** Whether one may go to class now. */
export async function resolveNightSchoolEntryDecision(
  records: readonly SleepRecord[] = [],
): Promise<NightSchoolEntryDecision> {
  const [state, isAlwaysOpen] = await Promise.all([loadNightSchoolState(), loadNightSchoolDebugAlwaysOpen()]);
  const standing = resolveNightSchoolPhase({
    completedTonight: isTonightCompleted(state),
    chapterProgress: getChapterProgress(records),
    prophecies: state.prophecies,
  });
  // With the doors held open, locked and completed_tonight both become open and lose their
  // refusal; reveal_pending stays as it is.
  const phase = withOpenDoors(standing, isAlwaysOpen);
  const toast = REFUSALS[phase];
  return { allowed: toast === undefined, phase, ...(toast && { toast }) };
}
