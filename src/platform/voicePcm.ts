import type { PcmPlaybackEvent } from "./voicePcm.types";
import { getNativeVoicePcm } from "./voicePcmModule";

export { getNativeVoicePcm };

/** Calls with each frame of one capture, in Base64, and its loudness in decibels where the phone tells it. */
export function subscribePcmFrames(
  captureId: string,
  listener: (audio: string, level: number | null) => void,
): () => void {
  const subscription = getNativeVoicePcm()?.addListener("VelmoPcmCaptureFrame", ({ id, audio, level }) => {
    if (id === captureId && audio) listener(audio, level ?? null);
  });
  return () => subscription?.remove();
}

export function subscribePcmPlayback(playbackId: string, listener: (event: PcmPlaybackEvent) => void): () => void {
  const subscription = getNativeVoicePcm()?.addListener("VelmoPcmPlayback", (event) => {
    if (event.id === playbackId) listener(event);
  });
  return () => subscription?.remove();
}
