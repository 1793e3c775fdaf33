/*
 * Plays one chunk of the plan from a live stream and opens the stream of the following chunk as
 * soon as this one is rendered, which shortens the gap between them. The stream opened ahead waits
 * in the reading until the next call takes it over. The result tells the caller to go on
 * (undefined), to stop, or to play the same chunk as a file.
 */
import { type NeuralSpeechContext, operationIdOf } from "./chunkAudio";
import { type PcmStreamHandle, playMimoPcm, prepareMimoPcm } from "./pcmSpeech";
import { CANCELLED, type SpeechEnd } from "./speechJob";
import { hearSound, type SpeechReading, startEngine } from "./speechReading";

function openStream(reading: SpeechReading, neural: NeuralSpeechContext, index: number): PcmStreamHandle | undefined {
  const { job, plan } = reading;
  const chunk = plan[index];
  if (!chunk) return undefined;
  return prepareMimoPcm({
    text: chunk.text,
    voiceStyleId: neural.voice.voiceStyleId,
    configVersion: neural.profile.version,
    session: neural.session,
    task: job.task,
    operationId: operationIdOf(chunk, job.id),
    playbackId: job.id,
  });
}

export function closeNextStream(reading: SpeechReading): void {
  reading.nextStream?.close();
  reading.nextStream = undefined;
}

/** Plays a chunk while it arrives. "silent": nothing of it could be heard, and it may still be played as a file. */
export async function playStreamedChunk(
  reading: SpeechReading,
  neural: NeuralSpeechContext,
  index: number,
): Promise<SpeechEnd | "silent" | undefined> {
  const { job } = reading;
  const stream = reading.nextStream ?? openStream(reading, neural, index);
  // Cleared before playing, so that closing the next stream can't hit the one now in use.
  reading.nextStream = undefined;
  if (!stream) return undefined;
  startEngine(job, "neural", job.engine !== "neural");
  const { status, audible } = await playMimoPcm(stream, {
    onAudible() {
      job.streamNote = "mimo_pcm_stream";
      hearSound(job);
    },
    onRendered() {
      reading.nextStream = openStream(reading, neural, index + 1);
    },
  });
  if (!job.task.isCurrent() || status === "cancelled") return CANCELLED;
  if (status === "completed") return undefined;
  if (audible) job.streamNote = "mimo_pcm_stream";
  // Once something was heard, starting the chunk again as a file would repeat words, so the job
  // fails instead.
  if (audible || job.firstAudioMs !== undefined) return { status: "failed", reason: "pcm_stream_interrupted" };
  closeNextStream(reading);
  job.streamNote = "mimo_pcm_to_mp3";
  reading.isStreaming = false;
  return "silent";
}
