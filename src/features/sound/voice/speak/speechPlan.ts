import { fnv1a32 } from "@/core/hash";
import { normalizeTextForTts, splitTextForTts } from "./speechText";
import type { SpeechScene } from "./speechTypes";
import type { EffectiveVoiceConfig } from "./voiceStyles";

export const TTS_PROMPT_VERSION = "voice-profile-v2-preset-only";

const SECOND_SEED = 0x9e3779b9;
/** A long reply starts with a short chunk, so that its sound comes soon. */
const FIRST_CHUNK = { longerThan: 220, from: 100 };

/** One unit of speech. */
export interface SpeechPlanChunk {
  text: string;
  segmentIndex: number;
  chunkIndex: number;
  lastInSegment: boolean;
  cacheKey: string;
}

export const speedForTtsScene = (scene: SpeechScene, voice: EffectiveVoiceConfig): number =>
  scene === "bedtime" ? voice.bedtimeSpeed : voice.chatSpeed;

const hex = (hash: number) => hash.toString(16).padStart(8, "0");

/** Names what is spoken: texts that sound alike have the same digest. */
export function textDigestForTts(text: string): string {
  const clean = normalizeTextForTts(text);
  return hex(fnv1a32(clean)) + hex(fnv1a32(clean, SECOND_SEED));
}

export interface FingerprintParts {
  baseKey?: string;
  text: string;
  voiceStyleId: string;
  scene: SpeechScene;
  speed: number;
  promptVersion?: string;
  /** The account that the sound belongs to. */
  namespace?: string;
}

const fileSafe = (text: string) => text.replace(/[^a-zA-Z0-9_-]/g, "_");

/** The name under which a chunk's sound is kept: everything that changes the sound is in it. */
export function buildTtsCacheFingerprint(parts: FingerprintParts): string {
  const { baseKey = "speech", text, voiceStyleId, scene, speed, promptVersion = TTS_PROMPT_VERSION, namespace } = parts;
  return [
    "tts_v4",
    namespace ? textDigestForTts(namespace) : "local",
    fileSafe(baseKey).slice(0, 72),
    voiceStyleId,
    scene,
    speed.toFixed(2),
    fileSafe(promptVersion),
    textDigestForTts(text),
  ].join("_");
}

/** The key of a story's segment, whether it is spoken or only prepared. */
export const storySegmentCacheKey = (key: string, segmentIndex: number): string => `${key}_segment_${segmentIndex + 1}`;

function splitSegment(text: string, scene: SpeechScene): string[] {
  const clean = normalizeTextForTts(text);
  const { longerThan, from } = FIRST_CHUNK;
  const end =
    scene === "chat" && clean.length > longerThan ? clean.slice(from, longerThan).search(/[。！？!?；;\n]/) : -1;
  if (end < 0) return splitTextForTts(clean);
  const cut = from + end + 1;
  return [clean.slice(0, cut), ...splitTextForTts(clean.slice(cut))];
}

/** Everything to be said, in order; empty when nothing can be said. */
export function buildSpeechPlan(
  texts: readonly string[],
  scene: SpeechScene,
  baseKey: string,
  isStory: boolean,
): SpeechPlanChunk[] {
  return texts.flatMap((text, segmentIndex) => {
    const segmentKey = isStory ? storySegmentCacheKey(baseKey, segmentIndex) : baseKey;
    return splitSegment(text, scene).map((piece, chunkIndex, { length }) => ({
      text: piece,
      segmentIndex,
      chunkIndex,
      lastInSegment: chunkIndex === length - 1,
      cacheKey: length === 1 ? segmentKey : `${segmentKey}_part_${chunkIndex + 1}_of_${length}`,
    }));
  });
}
