/*
 * Turns the end of a speech into a server event, the caller's callbacks and the result handed
 * back. concludeSpeech settles the final status first, so that all three agree on it. resultOf
 * alone builds a result without reporting anything or calling anybody.
 */
import { createLog } from "@/core/log";
import { HOUR_MS } from "@/core/time";
import { reportClientVoiceEvent } from "../voiceEvents";
import type { SpeechEnd, SpeechJob } from "./speechJob";
import type { SpeechResult, SpeechStatus } from "./speechTypes";

const MOST_UNITS = 100_000;
const LONGEST_LATENCY_MS = 8 * HOUR_MS;

const OUTCOMES: Record<SpeechStatus, string> = {
  completed: "playback_success",
  failed: "playback_failed",
  cancelled: "playback_cancelled",
  timed_out: "playback_timed_out",
  blocked: "playback_blocked",
};

const log = createLog("speech");

/** Tells the server how a speech went, but never of one account's speech with another's session. */
export function reportSpeech(job: SpeechJob, outcome: string, reason?: string): void {
  if (!job.task.scopeCurrent()) return;
  // A profile describes the cloud's voice only, so it is left out once the phone's voice has
  // spoken.
  const profile = job.engine === "neural" ? job.profile : undefined;
  const length = job.texts.reduce((sum, text) => sum + text.length, 0);
  reportClientVoiceEvent(
    {
      outcome,
      reasonCode: reason ?? job.streamNote,
      scene: job.scene,
      engine: job.engine,
      requestId: job.id,
      units: Math.min(length, MOST_UNITS),
      latencyMs: Math.min(Date.now() - job.queuedAt, LONGEST_LATENCY_MS),
      firstAudioMs: job.firstAudioMs,
      providerId: profile?.provider,
      configVersion: profile?.version,
    },
    job.reportSession,
  );
}

export const resultOf = ({ id, engine, bookmark }: SpeechJob, { status, reason }: SpeechEnd): SpeechResult => ({
  status,
  reason,
  engine,
  playbackId: id,
  bookmark,
});

/** The end of a speech that ran: whatever it met, one that is no longer wanted was cancelled. */
export function concludeSpeech(job: SpeechJob, met: SpeechEnd): SpeechResult {
  // If playback fails just after the user pressed stop, the result is "cancelled" with
  // "user_stopped", not "failed".
  const end: SpeechEnd = job.task.isCurrent() ? met : { status: "cancelled", reason: job.cancelReason ?? met.reason };
  const result = resultOf(job, end);
  reportSpeech(job, OUTCOMES[end.status], end.reason);
  // The callbacks belong to the caller. An error thrown there is only logged, so that the result
  // still reaches runSpeech, which has yet to clean up.
  try {
    if (end.status === "completed") job.options.onDone?.();
    else if (end.status !== "cancelled") job.options.onError?.(new Error(end.reason ?? "playback_failed"));
  } catch (failure) {
    log.warn("a caller failed", failure);
  }
  return result;
}
