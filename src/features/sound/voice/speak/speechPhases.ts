import { createEmitter } from "@/core/emitter";
import type { SpeechJob } from "./speechJob";
import type { SpeechBookmark, SpeechPhase } from "./speechTypes";

/** A speech that was cut off when the app was left. */
interface PausedSpeech {
  key: string;
  bookmark?: SpeechBookmark;
}

const changes = createEmitter<[key: string, phase: SpeechPhase]>();
/** The queued and running speeches, in the order in which they were queued. */
export const speechJobs = new Set<SpeechJob>();
let active: SpeechJob | undefined;
let paused: PausedSpeech | undefined;

export function getSpeechPhase(key: string): SpeechPhase {
  if (!key) return "idle";
  if (active?.key === key) return active.phase;
  if ([...speechJobs].some((job) => job.key === key && job.task.isCurrent())) return "preparing";
  return paused?.key === key ? "paused" : "idle";
}

/** Tells the phase of what is spoken under a key: at once, and at every change. */
export function subscribeSpeechPhase(key: string, listener: (phase: SpeechPhase) => void): () => void {
  const unsubscribe = changes.subscribe((changedKey, phase) => {
    if (changedKey === key) listener(phase);
  });
  listener(getSpeechPhase(key));
  return unsubscribe;
}

function tellSpeechPhase(key: string): void {
  if (key) changes.emit(key, getSpeechPhase(key));
}

export function setJobPhase(job: SpeechJob, phase: SpeechJob["phase"]): void {
  if (job.phase === phase) return;
  job.phase = phase;
  tellSpeechPhase(job.key);
}

export const activeSpeechJob = (): SpeechJob | undefined => active;

export function addSpeechJob(job: SpeechJob): void {
  speechJobs.add(job);
  tellSpeechPhase(job.key);
}

export function activateSpeechJob(job: SpeechJob): void {
  active = job;
}

export function removeSpeechJob(job: SpeechJob): void {
  speechJobs.delete(job);
  if (active === job) active = undefined;
  tellSpeechPhase(job.key);
}

export const pausedBookmark = (key: string): SpeechBookmark | undefined =>
  key && paused?.key === key ? paused.bookmark : undefined;

/** Keeps where a speech was cut off; only one is remembered. */
export function rememberPaused({ key, bookmark }: SpeechJob): void {
  const former = paused?.key;
  paused = { key, bookmark };
  if (former && former !== key) tellSpeechPhase(former);
}

/** Forgets the speech that was cut off: that of this key only, or whichever it is. */
export function forgetPaused(key = paused?.key): void {
  if (!key) return;
  if (paused?.key === key) paused = undefined;
  tellSpeechPhase(key);
}
