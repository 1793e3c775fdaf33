import { wait } from "@/core/async";
import { createLog } from "@/core/log";
import { createAudioRecorder } from "@/platform/audioRecorder";
import { getNativeVoicePcm, subscribePcmFrames } from "@/platform/voicePcm";
import { deleteTemporaryClip, retainVoiceFile } from "../voiceFiles";
import type { VoiceClip } from "./voiceClip";

/** The open microphone, in one of two ways. Neither `end` nor `discard` ever fails. */
export interface VoiceCapture {
  isPcm: boolean;
  /** In decibels; null while unknown. */
  level(): number | null;
  end(fallbackDurationMs: number): Promise<VoiceClip | null>;
  /** Ends the capture and deletes what was recorded. */
  discard(): Promise<void>;
}

const URI_READS = 4;
const URI_PAUSE_MS = 80;

export const captureLog = createLog("VoiceRecorder");
export const errorName = (failure: unknown): string => (failure instanceof Error ? failure.name : "unknown");

/** A recorder that failed may fail again when it is asked anything. */
function quietly<T>(ask: () => T): T | null {
  try {
    return ask();
  } catch {
    return null;
  }
}

/** Opens the microphone frame by frame, for a recogniser that listens along; null on a phone that can't, or won't. */
export async function openPcmCapture(id: string): Promise<VoiceCapture | null> {
  const pcm = getNativeVoicePcm();
  if (!pcm) return null;
  let latest: number | null = null;
  const unsubscribe = subscribePcmFrames(id, (_audio, level) => {
    latest = level;
  });
  const capture: VoiceCapture = {
    isPcm: true,
    level: () => latest,
    end(_fallbackDurationMs) {
      unsubscribe();
      return pcm.endCapture(id, false).catch(() => null);
    },
    async discard() {
      unsubscribe();
      await pcm.endCapture(id, true).catch(() => null);
    },
  };
  if (await pcm.beginCapture(id).catch(() => false)) return capture;
  await capture.discard();
  return null;
}

/**
 * Records into a file, by the phone's own recorder. Null when it is no longer wanted by the time it is ready; rejects
 * when it can't record.
 */
export async function openFileCapture(isWanted: () => boolean): Promise<VoiceCapture | null> {
  const recorder = createAudioRecorder();
  let releaseFile: (() => void) | undefined;

  async function close(keepsFile: boolean) {
    const uri = quietly(() => recorder.uri());
    if (uri && !keepsFile) await deleteTemporaryClip(uri);
    releaseFile?.();
    quietly(() => recorder.release());
  }

  /** Some phones name the file a moment after the end. */
  async function findFile(): Promise<string | null> {
    for (let reads = 0; reads < URI_READS && !recorder.uri(); reads++) await wait(URI_PAUSE_MS);
    return recorder.uri();
  }

  try {
    await recorder.prepare();
    if (!isWanted()) {
      await close(false);
      return null;
    }
    recorder.record();
  } catch (failure) {
    await close(false);
    throw failure;
  }
  const uri = recorder.uri();
  if (uri) releaseFile = retainVoiceFile(uri);

  return {
    isPcm: false,
    level: () => recorder.level(),
    async end(fallbackDurationMs) {
      let clip: VoiceClip | null = null;
      try {
        const heardMs = recorder.durationMs();
        await recorder.stop();
        const file = await findFile();
        if (file) clip = { uri: file, durationMs: heardMs || recorder.durationMs() || fallbackDurationMs };
      } catch (failure) {
        captureLog.warn("end failed", { name: errorName(failure) });
      }
      await close(clip !== null);
      return clip;
    },
    async discard() {
      await recorder.stop().catch(() => undefined);
      await close(false);
    },
  };
}
