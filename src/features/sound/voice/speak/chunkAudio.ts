import { withTimeLimit } from "@/core/async";
import type { ApiVoiceSession } from "@/features/user/account/captures";
import { type VoiceTask, waitForVoiceTask } from "../voiceTask";
import { buildTtsCacheFingerprint, type SpeechPlanChunk, speedForTtsScene } from "./speechPlan";
import type { SpeechScene, TtsRenderProfile } from "./speechTypes";
import { readTtsCache, revokeBlobUrl, writeTtsCache } from "./ttsAudioStore";
import { synthesizeSpeech } from "./ttsHealth";
import type { EffectiveVoiceConfig } from "./voiceStyles";

/** What speech needs to use the cloud's voice. */
export interface NeuralSpeechContext {
  task: VoiceTask;
  session: ApiVoiceSession;
  profile: TtsRenderProfile;
  voice: EffectiveVoiceConfig;
  scene: SpeechScene;
  playbackId: string;
  /** Every sound made for the speech: those that lie only in memory are given back when the speech ends. */
  madeUrls: Set<string>;
}

export type ChunkAudio = { uri: string } | { uri: null; reason: string };

const failed = (reason: string): ChunkAudio => ({ uri: null, reason });

/** The syntheses under way: whoever needs the same sound waits for the one that runs. */
const syntheses = new Map<string, Promise<ChunkAudio>>();

/** The operation's id, which a resumed speech repeats, so that the server renders each chunk once. */
export const operationIdOf = ({ segmentIndex, chunkIndex }: SpeechPlanChunk, playbackId: string): string =>
  `${playbackId}:${segmentIndex}:${chunkIndex}`;

export const fingerprint = (chunk: SpeechPlanChunk, { session, profile, voice, scene }: NeuralSpeechContext): string =>
  buildTtsCacheFingerprint({
    baseKey: chunk.cacheKey,
    text: chunk.text,
    voiceStyleId: voice.voiceStyleId,
    scene,
    speed: speedForTtsScene(scene, voice),
    promptVersion: profile.version,
    namespace: `${session.subjectType}:${session.subjectId}`,
  });

async function synthesize(chunk: SpeechPlanChunk, key: string, context: NeuralSpeechContext): Promise<ChunkAudio> {
  const { task, session, profile, voice, scene, playbackId, madeUrls } = context;
  try {
    const result = await synthesizeSpeech({
      text: chunk.text,
      scene,
      voiceStyleId: voice.voiceStyleId,
      task,
      session,
      requestId: playbackId,
      operationId: operationIdOf(chunk, playbackId),
      configVersion: profile.version,
      provider: profile.provider,
    });
    if (!task.isCurrent()) return failed("cancelled");
    if (!result.bytes) return failed(result.error);
    const uri = await writeTtsCache(key, result.bytes, task.isCurrent);
    if (!task.isCurrent()) {
      if (uri) revokeBlobUrl(uri);
      return failed("cancelled");
    }
    if (!uri) return failed("cache_write_failed");
    madeUrls.add(uri);
    return { uri };
  } catch {
    return failed(task.isCurrent() ? "synthesis_failed" : "cancelled");
  }
}

/** Finds a chunk's sound on the phone or has it made. Never rejects. */
export async function ensureChunkCached(chunk: SpeechPlanChunk, context: NeuralSpeechContext): Promise<ChunkAudio> {
  const { task, profile } = context;
  const key = fingerprint(chunk, context);
  if (!task.isCurrent()) return failed("cancelled");
  const uri = await readTtsCache(key);
  if (!task.isCurrent()) return failed("cancelled");
  if (uri) return { uri };
  for (let running = syntheses.get(key); running; running = syntheses.get(key)) {
    const shared = await waitForVoiceTask(running, task.signal);
    if (!shared || !task.isCurrent()) return failed("cancelled");
    // A synthesis that was stopped by its owner is taken over.
    if (shared.uri !== null || shared.reason !== "cancelled") return shared;
    if (syntheses.get(key) === running) syntheses.delete(key);
  }
  if (!profile.available) return failed("provider_unavailable");
  const synthesis = synthesize(chunk, key, context);
  syntheses.set(key, synthesis);
  const audio = await synthesis;
  if (syntheses.get(key) === synthesis) syntheses.delete(key);
  return audio;
}

/** Waits until nothing is being synthesised any more, but not for long. */
export const drainSyntheses = (limitMs: number): Promise<unknown> =>
  withTimeLimit(Promise.allSettled(syntheses.values()), limitMs).catch(() => undefined);
