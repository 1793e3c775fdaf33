import { createEmitter } from "@/core/emitter";

/** Names the owner of the profile, the persona and all insights on screen. Compared by identity. */
export interface SleepInsightScope {
  readonly ownerKey: string;
  readonly generation: number;
}

/** The owner of what a phone holds on which nobody has a session. */
export const NO_SESSION = "local:device";

const changes = createEmitter();
let scope: SleepInsightScope | null = null;
let generation = 0;
let person = 0;

export const getSleepInsightScope = (): SleepInsightScope | null => scope;
export const getSleepInsightGeneration = (): number => generation;
/** Changes with whoever holds the phone. A guest's first session, which may come late, only names the one who was there. */
export const getPerson = (): number => person;
export const subscribeSleepInsightScope = changes.subscribe;
export const isSleepInsightScopeCurrent = (held: SleepInsightScope | null): boolean => held !== null && held === scope;

/** Answers the new generation, with which alone a scope may be opened afterwards. */
export function closeSleepInsightScope(): number {
  generation += 1;
  person = generation;
  scope = null;
  changes.emit();
  return generation;
}

export function openSleepInsightScope(ownerKey: string, openedFor: number): void {
  if (openedFor !== generation || scope?.ownerKey === ownerKey) return;
  if (scope) {
    const isNamed = scope.ownerKey === NO_SESSION && ownerKey.startsWith("guest:");
    const known = person;
    closeSleepInsightScope();
    if (isNamed) person = known;
  }
  scope = { ownerKey, generation };
  changes.emit();
}
