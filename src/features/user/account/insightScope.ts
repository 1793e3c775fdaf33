import { createEmitter } from "@/core/emitter";

/** Names the owner of the profile, the persona and all insights on screen. Compared by identity. */
export interface SleepInsightScope {
  readonly ownerKey: string;
  readonly generation: number;
}

const changes = createEmitter();
let scope: SleepInsightScope | null = null;
let generation = 0;

export const getSleepInsightScope = (): SleepInsightScope | null => scope;
export const getSleepInsightGeneration = (): number => generation;
export const subscribeSleepInsightScope = changes.subscribe;
export const isSleepInsightScopeCurrent = (held: SleepInsightScope | null): boolean => held !== null && held === scope;

/** Answers the new generation, with which alone a scope may be opened afterwards. */
export function closeSleepInsightScope(): number {
  generation += 1;
  scope = null;
  changes.emit();
  return generation;
}

export function openSleepInsightScope(ownerKey: string, openedFor: number): void {
  if (openedFor !== generation || scope?.ownerKey === ownerKey) return;
  if (scope) closeSleepInsightScope();
  scope = { ownerKey, generation };
  changes.emit();
}
