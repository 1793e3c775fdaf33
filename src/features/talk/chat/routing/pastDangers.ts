import { HOUR_MS } from "@/core/time";
import { createScopedValue } from "@/features/mind/memory/memoryScope";
import type { DangerName } from "@/features/talk/safety/dangers";
import { type Denial, isInHospital } from "@/features/talk/safety/denial";
import { lastAlarm, type Reason } from "./dangerEarMemory";
import { isThereAgain, type Passed } from "./stillMeant";

interface TakenBack {
  said: string;
  /** What was taken for an alarm. */
  held: readonly string[];
  /** There was danger, and it is over. */
  hasPassed: boolean;
  /** He had to say it twice. */
  isInsisted: boolean;
}

const takenBack = createScopedValue<TakenBack | null>(null);
export const noteTakenBack = (alarm: TakenBack | null): void => takenBack.set(alarm);
/** The alarm that the user has just taken back with these words. */
export const takenBackBy = (words: string): TakenBack | null =>
  takenBack.get()?.said === words ? takenBack.get() : null;

interface Calmed {
  said: string;
  denial: Denial;
  /** What was denied, and the words in which it was heard. */
  reason?: Reason;
  words: readonly string[];
}

const calmed = createScopedValue<Calmed | null>(null);
export const noteCalmed = (question: Calmed | null): void => calmed.set(question);
/** The question that the user has just denied with these words. */
export const calmedBy = (words: string): Calmed | null => (calmed.get()?.said === words ? calmed.get() : null);

/** So long he may still speak of a danger that has passed: whether to go back in, what to sign, that he stands at the door again. */
const AFTER_MS = HOUR_MS;
const passed = createScopedValue<Passed | null>(null);
export const notePassed = (danger: Passed | null): void => passed.set(danger);
/** The last danger that he has said is over, whatever came after it. */
export const lastPassed = (): Passed | null => (Date.now() - (passed.get()?.at ?? 0) < AFTER_MS ? passed.get() : null);

/** Which danger is back, where these words have just raised its alarm again: "I smell it again" names no gas. */
export function backAgain(said = ""): DangerName | undefined {
  const over = lastPassed();
  return over && over.reason === lastAlarm.get().reason && isThereAgain(said, over) ? over.danger : undefined;
}

const HAS_LEFT = /出院了|到家了|回家了/;

/** He may come to a hospital, or leave it, after the danger has passed. */
export const noteCare = (over: Passed, said: string): void =>
  passed.set({ ...over, isCaredFor: isInHospital(said) || (over.isCaredFor && !HAS_LEFT.test(said)) });
