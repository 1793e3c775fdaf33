/*
 * Reads a speech plan aloud chunk by chunk, trying for each chunk a stream, then a cached file,
 * then the phone's own voice. An undefined result means "go on"; any SpeechEnd stops the loop in
 * readPlan and becomes the result of the whole speech. The steps share one mutable SpeechReading:
 * it carries the file fetched ahead for the next chunk, and clearing its neural context moves all
 * later chunks to the phone's voice.
 */
import { isAppActive, subscribeAppState } from "@/platform/appState";
import { waitForVoiceTask } from "../voiceTask";
import { type ChunkAudio, ensureChunkCached, fingerprint, type NeuralSpeechContext } from "./chunkAudio";
import { type ChunkOutcome, playCloudChunk } from "./filePlayback";
import type { SpeechVoice } from "./speechEngine";
import { CANCELLED, type SpeechEnd, type SpeechJob } from "./speechJob";
import { setJobPhase } from "./speechPhases";
import type { SpeechPlanChunk } from "./speechPlan";
import { getLastPlaybackEngine, hearSound, markPlace, type SpeechReading, startEngine } from "./speechReading";
import { reportSpeech } from "./speechReport";
import { closeNextStream, playStreamedChunk } from "./streamedChunk";
import { playSystemChunk } from "./systemSpeech";
import { deleteTtsCachePrefix, revokeBlobUrl } from "./ttsAudioStore";
import { currentTtsRenderProfile } from "./ttsHealth";

/**
 * Turns a player's outcome into the loop's terms: "completed" gives undefined, so that reading
 * goes on. Only "failed" carries the given reason; other outcomes end the speech without one.
 */
function endOf(outcome: ChunkOutcome, failure: string): SpeechEnd | undefined {
  if (outcome === "completed") return undefined;
  return { status: outcome, reason: outcome === "failed" ? failure : undefined };
}

/** A speech begun before the server changed its voice goes on in the new one: the old one is gone for good. */
async function renewSound(job: SpeechJob, chunk: SpeechPlanChunk, neural: NeuralSpeechContext): Promise<ChunkAudio> {
  // This is the object that reading.neural holds, so the chunks after this one are also made with
  // the new profile. The job gets it too, because bookmarks and reports take the profile from
  // there.
  neural.profile = await currentTtsRenderProfile();
  job.profile = neural.profile;
  return ensureChunkCached(chunk, neural);
}

/** Hands the speech over to the phone's own voice when a sound can't be had and nothing was heard yet. */
async function playFileChunk(
  reading: SpeechReading,
  neural: NeuralSpeechContext,
  index: number,
  startAt: number,
): Promise<SpeechEnd | undefined> {
  const { job, plan } = reading;
  const chunk = plan[index]!;
  const next = plan[index + 1];
  /** The cloud's voice has begun, and no other may take over. */
  const isBegun = job.firstAudioMs !== undefined || reading.resumesNeural;
  let audio = await waitForVoiceTask(reading.nextFile ?? ensureChunkCached(chunk, neural), job.task.signal);
  // Cleared once used, or the next chunk would play this chunk's sound again.
  reading.nextFile = undefined;
  // Tried once only. Before anything was heard this step is skipped, and the same reason leads to
  // the phone's voice below.
  if (isBegun && audio?.uri === null && audio.reason === "voice_config_changed") {
    audio = await waitForVoiceTask(renewSound(job, chunk, neural), job.task.signal);
  }
  if (!audio || !job.task.isCurrent()) return CANCELLED;
  if (audio.uri === null) {
    const { reason } = audio;
    if (isBegun) return { status: "failed", reason };
    // Must come before markPlace, which writes "native" into the bookmark only when the neural
    // context is gone. The undefined returned below then makes readChunk speak this same chunk
    // with the phone's voice, from its beginning.
    reading.neural = undefined;
    job.engine = "native";
    reportSpeech(job, "native_fallback", reason);
    markPlace(reading, chunk, 0);
    return undefined;
  }
  // Not awaited: the next sound is prepared while this one plays, and always just one chunk ahead.
  if (next) reading.nextFile = ensureChunkCached(next, neural);
  startEngine(job, "neural", job.engine !== "neural");
  const outcome = await playCloudChunk(job, audio.uri, {
    startAt,
    title: job.options.title,
    volume: job.scene === "bedtime" ? 0.88 : 1,
    onStart: () => hearSound(job),
    onPause: () => setJobPhase(job, "paused"),
    onProgress: (seconds) => markPlace(reading, chunk, seconds),
  });
  revokeBlobUrl(audio.uri);
  // A damaged file would fail again each time.
  if (outcome === "failed") void deleteTtsCachePrefix(fingerprint(chunk, neural));
  return endOf(outcome, "audio_playback_failed");
}

async function speakChunk(reading: SpeechReading, index: number): Promise<SpeechEnd | undefined> {
  const { job, plan, voice, start } = reading;
  const isFirst = index === start;
  // The engine is announced at the first chunk and after a change, not again for each chunk in the
  // same voice.
  const isNews = isFirst || getLastPlaybackEngine() !== "native";
  if (isFirst && voice.missing) reportSpeech(job, "native_fallback", voice.missing);
  startEngine(job, "native", isNews);
  const hear = () => hearSound(job);
  const text = plan[index]!.text;
  const outcome = await playSystemChunk(text, voice.voice, job.scene, job.task, hear, job.options);
  return endOf(outcome, "system_speech_failed");
}

/** Silence that ends early when the speech is stopped, or the app is left: a locked phone holds the timer until morning. */
export function waitBetweenSegments(ms: number, signal: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    if (ms <= 0 || signal.aborted || !isAppActive()) return resolve();
    // Whichever comes first, timer, app state or abort, takes the other two down, so no listener
    // outlives the wait.
    const end = () => {
      clearTimeout(timer);
      unsubscribe();
      signal.removeEventListener("abort", end);
      resolve();
    };
    const timer = setTimeout(end, ms);
    const unsubscribe = subscribeAppState(end);
    signal.addEventListener("abort", end);
  });
}

function enterSegment(reading: SpeechReading, segment: number): void {
  // The segment starts at -1, so the first chunk always announces its own. Chunks of segments 0,
  // 0, 1 give two announcements, not three.
  if (reading.segment === segment) return;
  reading.segment = segment;
  const { story } = reading.job;
  story?.onSynthesizing?.(segment);
  story?.onSegmentStart?.(segment);
}

async function readChunk(reading: SpeechReading, index: number): Promise<SpeechEnd | undefined> {
  const { job, plan } = reading;
  const { task, story } = job;
  const chunk = plan[index]!;
  const next = plan[index + 1];
  if (!task.isCurrent()) return CANCELLED;
  // Only the first chunk starts midway: with a bookmark at 12 seconds in chunk 3, chunk 3 starts
  // at 12 and chunk 4 at 0.
  const startAt = index === reading.start ? reading.startAt : 0;
  markPlace(reading, chunk, startAt);
  enterSegment(reading, chunk.segmentIndex);

  if (reading.neural && reading.isStreaming) {
    const end = await playStreamedChunk(reading, reading.neural, index);
    // "silent" falls through to the file for the same chunk. Every other result returns here, past
    // the segment end and the pause below, which only stories need, and a story is never streamed.
    if (end !== "silent") return end;
  }
  let end = reading.neural && (await playFileChunk(reading, reading.neural, index, startAt));
  // No end can mean that the file was played or that the phone's voice must take over; the cleared
  // neural context tells them apart.
  if (!end && !reading.neural) end = await speakChunk(reading, index);
  if (end) return end;

  if (!task.isCurrent()) return CANCELLED;
  // Marked before the pause, so that a speech cut off in the silence goes on with the next chunk.
  // The check above comes first, so that a cancelled one keeps its place in this chunk.
  if (next) markPlace(reading, next, 0);
  if (!chunk.lastInSegment) return undefined;
  story?.onSegmentEnd?.(chunk.segmentIndex);
  if (next) await waitBetweenSegments(story?.pauseMs ?? 0, task.signal);
  return undefined;
}

/** Reads the plan from a chunk on to its end. */
export async function readPlan(
  job: SpeechJob,
  voice: SpeechVoice,
  plan: readonly SpeechPlanChunk[],
  start: number,
): Promise<SpeechEnd> {
  const { bookmark } = job;
  const reading: SpeechReading = {
    job,
    voice,
    plan,
    start,
    startAt: bookmark?.seconds ?? 0,
    resumesNeural: bookmark?.engine === "neural",
    neural: voice.neural,
    isStreaming: voice.isStreaming,
    segment: -1,
  };
  try {
    for (let index = start; index < plan.length; index++) {
      const end = await readChunk(reading, index);
      if (end) return end;
    }
    return { status: "completed" };
  } finally {
    closeNextStream(reading);
  }
}
