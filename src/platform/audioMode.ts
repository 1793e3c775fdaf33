import { setAudioModeAsync } from "expo-audio";
import type { AudioMode } from "./audio.types";

/** Rejects when the phone refuses. */
export const applyAudioMode = (mode: AudioMode): Promise<void> =>
  setAudioModeAsync({
    allowsRecording: mode.allowsRecording,
    playsInSilentMode: true,
    interruptionMode: mode.interruption,
    shouldPlayInBackground: mode.playsInBackground,
    allowsBackgroundRecording: mode.recordsInBackground,
    shouldRouteThroughEarpiece: false,
  });
