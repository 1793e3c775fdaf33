import type { ChunkAudio, NeuralSpeechContext } from "./chunkAudio";
import type { PcmStreamHandle } from "./pcmSpeech";
import type { SpeechVoice } from "./speechEngine";
import type { SpeechJob } from "./speechJob";
import { setJobPhase } from "./speechPhases";
import type { SpeechPlanChunk } from "./speechPlan";
import type { SpeechEngine } from "./speechTypes";

/** A speech on its way through its plan. */
export interface SpeechReading {
  job: SpeechJob;
  voice: SpeechVoice;
  plan: readonly SpeechPlanChunk[];
  start: number;
  /** In seconds, of the first chunk. */
  startAt: number;
  /** The speech goes on where the cloud's voice stopped, which no other voice may replace. */
  resumesNeural: boolean;
  /** Gone once the phone's own voice has taken over. */
  neural?: NeuralSpeechContext;
  isStreaming: boolean;
  /** The next chunk's sound, as a stream or a file: begun while the chunk before still sounds. */
  nextStream?: PcmStreamHandle;
  nextFile?: Promise<ChunkAudio>;
  segment: number;
}

let lastEngine: SpeechEngine | null = null;

/** The voice that spoke last. */
export const getLastPlaybackEngine = (): SpeechEngine | null => lastEngine;
export const forgetLastPlaybackEngine = (): void => {
  lastEngine = null;
};

export function startEngine(job: SpeechJob, engine: SpeechEngine, isNews: boolean): void {
  if (isNews) job.options.onEngine?.(engine);
  job.engine = engine;
  lastEngine = engine;
}

/** Notes where to go on should the speech end here. */
export function markPlace({ job, voice, neural }: SpeechReading, chunk: SpeechPlanChunk, seconds: number): void {
  job.bookmark = {
    contentVersion: job.contentVersion,
    playbackId: job.id,
    segmentIndex: chunk.segmentIndex,
    chunkIndex: chunk.chunkIndex,
    seconds,
    engine: neural ? "neural" : "native",
    voice: voice.voice,
    profile: job.profile,
  };
  job.options.onBookmark?.(job.bookmark);
}

/** Called whenever something of the speech sounds. */
export function hearSound(job: SpeechJob): void {
  if (!job.task.isCurrent()) return;
  if (job.firstAudioMs === undefined) {
    job.firstAudioMs = Date.now() - job.queuedAt;
    job.options.onPlaying?.();
  }
  setJobPhase(job, "playing");
}
