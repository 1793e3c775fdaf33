import { loadPrivacyConsent } from "@/features/user/consent/consentStore";
import { canUseCloudNeuralTts } from "@/features/user/consent/gates";
import { isAppActive } from "@/platform/appState";
import { cacheDirectory } from "@/platform/fileSystem";
import { createVoiceRequestId } from "../requestId";
import { getEffectiveVoiceConfig } from "../voicePrefs";
import { createVoiceTask, type VoiceTask, waitForVoiceTask } from "../voiceTask";
import { ensureChunkCached, type NeuralSpeechContext } from "./chunkAudio";
import { buildSpeechPlan } from "./speechPlan";
import type { SpeechScene } from "./speechTypes";
import { currentTtsRenderProfile, isNeuralTtsAvailable } from "./ttsHealth";

/** The warm-ups under way, and whether each goes on when the app is left. */
const warmUps = new Map<VoiceTask, boolean>();

export function abortWarmUps({ onlyForeground }: { onlyForeground: boolean }): void {
  for (const [task, isBackground] of warmUps) if (!onlyForeground || !isBackground) task.abort();
}

/** What a warm-up needs of the cloud's voice. Never asks for consent: that belongs to the moment of speaking. */
async function openContext(task: VoiceTask, scene: SpeechScene): Promise<NeuralSpeechContext | null> {
  await loadPrivacyConsent();
  if (!task.isCurrent() || !canUseCloudNeuralTts()) return null;
  const session = await task.bindCloud();
  if (!session) return null;
  const voice = await getEffectiveVoiceConfig();
  if (!voice.useNeuralTts || !task.isCurrent()) return null;
  const profile = await waitForVoiceTask(currentTtsRenderProfile(), task.signal);
  if (!profile) return null;
  return { task, session, profile, voice, scene, playbackId: createVoiceRequestId(), madeUrls: new Set() };
}

/** Has the first chunks of a text made ahead, under the keys that its speech will look for; answers the first one's sound. */
async function prepareCachedSpeech(
  key: string,
  text: string,
  scene: SpeechScene,
  maxChunks: number,
): Promise<string | null> {
  const isBackground = scene === "bedtime";
  // Where no file can be kept, the sound would be made for nothing.
  if (!isNeuralTtsAvailable() || !cacheDirectory() || !(isBackground || isAppActive())) return null;
  const task = createVoiceTask("tts");
  warmUps.set(task, isBackground);
  try {
    const context = await openContext(task, scene);
    if (!context) return null;
    let first: string | null = null;
    for (const chunk of buildSpeechPlan([text], scene, key, false).slice(0, maxChunks)) {
      const { uri } = await ensureChunkCached(chunk, context);
      if (!uri) return null;
      first ??= uri;
    }
    return task.isCurrent() ? first : null;
  } finally {
    task.abort();
    task.dispose();
    warmUps.delete(task);
  }
}

/** Makes speech that will soon be wanted start at once. */
export function warmupSpeechCache(text: string, cacheKey: string, scene: SpeechScene = "chat"): void {
  prepareCachedSpeech(cacheKey, text, scene, scene === "chat" ? 1 : 2).catch(() => undefined);
}

export const synthesizeAndCacheSegment = (
  cacheKey: string,
  text: string,
  scene: SpeechScene = "bedtime",
): Promise<string | null> => prepareCachedSpeech(cacheKey, text, scene, 2).catch(() => null);
