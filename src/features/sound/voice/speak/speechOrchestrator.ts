import { createVoiceRequestId } from "../requestId";
import { createVoiceTask } from "../voiceTask";
import { drainSyntheses } from "./chunkAudio";
import { abortWarmUps } from "./presynthesis";
import type { SpeechJob } from "./speechJob";
import {
  activeSpeechJob,
  addSpeechJob,
  forgetPaused,
  pausedBookmark,
  removeSpeechJob,
  speechJobs,
} from "./speechPhases";
import { textDigestForTts } from "./speechPlan";
import { forgetLastPlaybackEngine } from "./speechReading";
import { cancelSpeech, leaveForeground, runSpeech } from "./speechRun";
import type { SpeakOptions, SpeechResult, StorySpeechOptions } from "./speechTypes";

export { synthesizeAndCacheSegment, warmupSpeechCache } from "./presynthesis";
export { getSpeechPhase, subscribeSpeechPhase } from "./speechPhases";
export { buildTtsCacheFingerprint, textDigestForTts } from "./speechPlan";
export { getLastPlaybackEngine } from "./speechReading";
export { sanitizeForSpeech } from "./speechText";
export { checkNeuralTtsHealth, friendlyTtsFallbackHint, getLastTtsApiError } from "./ttsHealth";

const DRAIN_LIMIT_MS = 3000;

/** One speech at a time: the next one starts when the one before has cleaned up. */
let lastInLine: Promise<unknown> = Promise.resolve();

export const cacheKeyForChatMessage = (messageId: string): string => `chat_${messageId}`;

function queueSpeech(
  texts: readonly string[],
  options: SpeakOptions,
  story?: StorySpeechOptions,
): Promise<SpeechResult> {
  const queuedAt = Date.now();
  const key = options.cacheKey ?? "";
  const resume = options.resume ?? pausedBookmark(key);
  if (options.interrupt) stopSpeaking();
  const scene = options.scene ?? "chat";
  const contentVersion = textDigestForTts(JSON.stringify(texts));
  const bookmark = resume?.contentVersion === contentVersion ? resume : undefined;
  const job: SpeechJob = {
    id: bookmark?.playbackId ?? createVoiceRequestId(),
    task: createVoiceTask("tts"),
    key,
    texts,
    contentVersion,
    scene,
    options,
    story,
    background: options.background ?? scene === "bedtime",
    queuedAt,
    phase: "preparing",
    bookmark,
  };
  addSpeechJob(job);
  const result = lastInLine
    .then(() => runSpeech(job))
    .finally(() => {
      job.task.dispose();
      removeSpeechJob(job);
    });
  lastInLine = result.catch(() => undefined);
  return result;
}

/** Says a text, after whatever is being said. Resolves when it has ended, however it ended. */
export const speakText = (text: string, options: SpeakOptions = {}): Promise<SpeechResult> =>
  queueSpeech([text], options);

/** Tells a story in place of everything else. */
export function speakStorySegments(segments: readonly string[], story: StorySpeechOptions = {}): Promise<SpeechResult> {
  const { onSynthesizing: _perSegment, ...options } = story;
  return queueSpeech(segments, { ...options, scene: "bedtime", interrupt: true }, story);
}

/** Ends all speech, queued speech and preparations, at once. */
export function stopSpeaking(): void {
  for (const job of speechJobs) cancelSpeech(job, "user_stopped");
  abortWarmUps({ onlyForeground: false });
  forgetPaused();
}

export function stopSpeechForKey(cacheKey: string): void {
  for (const job of speechJobs) if (job.key === cacheKey) cancelSpeech(job, "user_stopped");
  forgetPaused(cacheKey);
}

/** The app is being left: only what belongs to the night goes on. */
export function pauseForegroundSpeech(): void {
  for (const job of speechJobs) leaveForeground(job);
  abortWarmUps({ onlyForeground: true });
}

/** Goes on with a sound that was paused from outside; false when there is none. */
export function resumeActiveSpeech(cacheKey: string): boolean {
  const job = activeSpeechJob();
  if (job?.key !== cacheKey || job.phase !== "paused" || !job.player || !job.task.isCurrent()) return false;
  job.player.play();
  return true;
}

/** Removes all that is kept of the cloud's voice. */
export async function clearTtsRuntimeCache(): Promise<void> {
  stopSpeaking();
  await drainSyntheses(DRAIN_LIMIT_MS);
  forgetLastPlaybackEngine();
}
