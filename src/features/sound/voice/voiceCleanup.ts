import { cacheDirectory, documentDirectory, fileFacts, listDirectory, removeFile } from "@/platform/fileSystem";
import { cancelActiveSttRequests } from "./hear/transcribe";
import { cancelVoiceCapture } from "./hear/voiceRecorder";
import { clearTtsRuntimeCache, stopSpeaking } from "./speak/speechOrchestrator";
import { clearAllTtsCache, pruneTtsCache } from "./speak/ttsAudioStore";
import { invalidateVoiceRecordings, isVoiceFileInUse, normalizeVoiceFileUri } from "./voiceFiles";

/** The sounds of the nights lie among the recordings, and belong to a feature that this one doesn't know. */
interface NightClips {
  /** Null while nobody can tell which files are theirs. */
  uris(): Promise<string[] | null>;
  /** Stops the night's recording and deletes them all. */
  clear(): Promise<void>;
}

let nightClips: NightClips = { uris: async () => [], clear: async () => undefined };

export function registerNightClips(owner: NightClips): void {
  nightClips = owner;
}

export interface VoiceSweepResult {
  removed: number;
  kept: number;
  failed: number;
}

const DAY_MS = 86_400_000;
const RECORDING = /^[^/\\]+\.(m4a|aac|caf|3gp|webm|wav)$/i;
/** Smaller numbers are seconds. */
const FIRST_MILLISECONDS = 1e12;

/** Where recorders leave their files: Android's in "Audio/", an iPhone's in "ExpoAudio/", frame by frame in the cache itself. */
function recordingFolders(): string[] {
  const cache = cacheDirectory();
  const documents = documentDirectory();
  if (!cache) return [];
  return [cache, `${cache}Audio/`, `${cache}ExpoAudio/`, ...(documents ? [`${documents}Audio/`] : [])];
}

async function sweepFile(uri: string, now: number, maxAgeMs: number): Promise<keyof VoiceSweepResult | null> {
  if (isVoiceFileInUse(uri)) return "kept";
  const { exists, modifiedAt } = await fileFacts(uri);
  if (!exists) return null;
  const writtenAt = modifiedAt < FIRST_MILLISECONDS ? modifiedAt * 1000 : modifiedAt;
  const isYoung = maxAgeMs > 0 && (!writtenAt || now - writtenAt < maxAgeMs);
  if (isYoung || isVoiceFileInUse(uri)) return "kept";
  await removeFile(uri);
  return (await fileFacts(uri)).exists ? "failed" : "removed";
}

/** Deletes recordings that nobody holds. With an age of 0 every one goes; else one of unknown age stays. */
export async function sweepOrphanVoiceRecordings(maxAgeMs = DAY_MS): Promise<VoiceSweepResult> {
  const result = { removed: 0, kept: 0, failed: 0 };
  const now = Date.now();
  const clips = await nightClips.uris();
  if (!clips) return result;
  const kept = new Set(clips.map(normalizeVoiceFileUri));
  for (const folder of recordingFolders()) {
    const names = await listDirectory(folder).catch(() => null);
    if (!names) result.failed += 1;
    for (const name of names?.filter((name) => RECORDING.test(name)) ?? []) {
      const isKept = kept.has(normalizeVoiceFileUri(folder + name));
      const outcome = isKept ? "kept" : await sweepFile(folder + name, now, maxAgeMs).catch(() => "failed" as const);
      if (outcome) result[outcome] += 1;
    }
  }
  return result;
}

/** In the background of each start; what fails is tried again at the next one. */
export async function runStartupVoiceCleanup(): Promise<void> {
  await Promise.allSettled([pruneTtsCache(), sweepOrphanVoiceRecordings()]);
}

/** Ends everything that speaks or listens and deletes what it left on the phone; the counts are those of the recordings. */
export async function clearAllLocalVoiceData(): Promise<VoiceSweepResult> {
  invalidateVoiceRecordings();
  cancelActiveSttRequests();
  stopSpeaking();
  const stopped = await Promise.allSettled([nightClips.clear(), cancelVoiceCapture(), clearTtsRuntimeCache()]);
  const cleared = await Promise.allSettled([clearAllTtsCache()]);
  const result = await sweepOrphanVoiceRecordings(0);
  const failures = [...stopped, ...cleared].filter(({ status }) => status === "rejected");
  return { ...result, failed: result.failed + failures.length };
}
