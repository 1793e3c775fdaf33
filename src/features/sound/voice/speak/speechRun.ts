/*
 * Runs one queued speech from its turn to its cleanup: it builds the plan, chooses the voice,
 * takes the audio session and has the plan read. Cancelling only aborts the job's task; the steps
 * notice this between their awaits and end early. Whatever was acquired is noted in a Holdings
 * object, which is released however the reading ended.
 */
import { createLog } from "@/core/log";
import { isAppActive } from "@/platform/appState";
import { type AudioSessionLease, acquireAudioSession } from "../audioSession";
import { fingerprint } from "./chunkAudio";
import { readPlan } from "./speechChunks";
import { chooseVoice } from "./speechEngine";
import { CANCELLED, type SpeechEnd, type SpeechJob } from "./speechJob";
import { activateSpeechJob, rememberPaused } from "./speechPhases";
import { buildSpeechPlan, type SpeechPlanChunk } from "./speechPlan";
import { concludeSpeech, resultOf } from "./speechReport";
import type { SpeechResult } from "./speechTypes";
import { readTtsCache, revokeBlobUrl } from "./ttsAudioStore";

const log = createLog("speech");

export function cancelSpeech(job: SpeechJob, reason: SpeechJob["cancelReason"]): void {
  // The first reason stays: a speech already cut off by leaving the app is not relabelled by a
  // later stop.
  if (job.task.signal.aborted) return;
  job.cancelReason = reason;
  job.task.abort();
}

/** Ends a speech that does not go on in the background; what has a key can be resumed. */
export function leaveForeground(job: SpeechJob): void {
  if (job.background || job.task.signal.aborted) return;
  if (job.key) rememberPaused(job);
  cancelSpeech(job, "app_background");
}

function findStart({ bookmark, story }: SpeechJob, plan: readonly SpeechPlanChunk[]): number {
  const from = story?.startSegmentIndex ?? 0;
  // A bookmark needs its exact chunk. Without one, the first chunk at or after the wanted segment
  // is taken: if segment 2 yielded no chunks, reading starts with segment 3.
  const start = plan.findIndex(({ segmentIndex, chunkIndex }) =>
    bookmark ? segmentIndex === bookmark.segmentIndex && chunkIndex === bookmark.chunkIndex : segmentIndex >= from,
  );
  // findIndex gives -1 when nothing matches; the speech then starts from its first chunk.
  return Math.max(0, start);
}

/** What a speech holds while it runs. */
interface Holdings {
  lease?: AudioSessionLease;
  urls?: ReadonlySet<string>;
}

async function perform(job: SpeechJob, plan: readonly SpeechPlanChunk[], holdings: Holdings): Promise<SpeechEnd> {
  const { task, background, options } = job;
  options.onSynthesizing?.();
  const voice = await chooseVoice(job);
  if ("status" in voice) return voice;
  // The live set, not a copy, so addresses added during the reading are revoked too.
  holdings.urls = voice.neural?.madeUrls;
  const session = await acquireAudioSession("tts", {
    background,
    onPreempt: () => cancelSpeech(job, "audio_preempted"),
    isResting: () => job.phase === "paused",
  });
  if (!session.ok) return { status: "blocked", reason: "audio_session_blocked" };
  // Noted before the check below, so that a speech cancelled while waiting for the session still
  // gives it back.
  holdings.lease = session.lease;
  if (!task.isCurrent()) return CANCELLED;
  const start = findStart(job, plan);
  // When the first chunk's sound is already stored, the whole speech is read from files instead of
  // streams.
  const isKept = voice.isStreaming && voice.neural && (await readTtsCache(fingerprint(plan[start]!, voice.neural)));
  return readPlan(job, isKept ? { ...voice, isStreaming: false } : voice, plan, start);
}

/** Leaves no sound, request or address behind. */
async function cleanUp({ task, player }: SpeechJob, { lease, urls }: Holdings): Promise<void> {
  task.abort();
  for (const url of urls ?? []) revokeBlobUrl(url);
  try {
    player?.leaveLockScreen();
  } catch {
    // The player is removed below all the same.
  }
  try {
    player?.remove();
  } catch {
    // A broken player is silent anyway.
  }
  await lease?.release().catch(() => undefined);
}

/** Runs a speech when its turn comes. Never rejects. */
export async function runSpeech(job: SpeechJob): Promise<SpeechResult> {
  // The app may have been left while this speech waited in line.
  if (!isAppActive()) leaveForeground(job);
  if (!job.task.isCurrent()) return resultOf(job, { status: "cancelled", reason: job.cancelReason });
  activateSpeechJob(job);
  const plan = buildSpeechPlan(job.texts, job.scene, job.key || "speech", job.story !== undefined);
  if (!plan.length) return resultOf(job, { status: "blocked", reason: "empty_text" });
  // Filled in by perform as it goes, so that cleanUp finds what was taken even when perform
  // throws.
  const holdings: Holdings = {};
  const end = await perform(job, plan, holdings).catch((failure): SpeechEnd => {
    log.warn("failed", failure);
    return { status: "failed", reason: "client_exception" };
  });
  // Must come before cleanUp, which aborts the task that concludeSpeech asks whether the speech is
  // still wanted.
  const result = concludeSpeech(job, end);
  await cleanUp(job, holdings);
  return result;
}
