import { createEmitter } from "./emitter";

const alarms = createEmitter<[routeSource: string]>();
/** Tells whoever is at work for the user that nothing else matters now: danger was heard. */
export const subscribeAlarms = alarms.subscribe;
export const raiseToAll = alarms.emit;

const calms = createEmitter();
/** There was no danger, or it has passed, and the user says so: all goes on as before. */
export const subscribeCalms = calms.subscribe;
export const calmAll = calms.emit;

/** The memory of the ear for danger, which lies above most of what speaks unasked. */
interface AlarmMemory {
  load(): Promise<unknown>;
  /** Epoch milliseconds; 0 where no danger was heard lately. */
  quietUntil(): number;
  /** The user himself was in danger; he was not merely asked. */
  isHelpNeeded?(): boolean;
  /** What he said last raised no question, and may matter more than it sounds. */
  mayMatter?(): boolean;
}
let memory: AlarmMemory | undefined;
export function registerAlarmMemory(joined: AlarmMemory): void {
  memory = joined;
}

export const quietUntil = (): number => memory?.quietUntil() ?? 0;

/**
 * For two hours after an alarm Velmo does nothing of her own accord that isn't help. Whatever speaks, invites, opens or
 * rewards unasked asks here first.
 */
export const keepsQuiet = (): boolean => quietUntil() > 0;

/** Whether all that Velmo says must name help: after a mere question, talk goes on. */
export const isHelpNeeded = (): boolean => memory?.isHelpNeeded?.() ?? false;

/** Whether Velmo says only what does no harm, whatever he has told: it may matter more than it sounds. */
export const isCareful = (): boolean => keepsQuiet() || (memory?.mayMatter?.() ?? false);

/** Whether Velmo keeps quiet, asked at the app's start, when the phone may not have been read yet. */
export async function willKeepQuiet(): Promise<boolean> {
  await memory?.load();
  return keepsQuiet();
}
