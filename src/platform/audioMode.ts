import { setAudioModeAsync } from "expo-audio";
import { Platform } from "react-native";
import type { AudioMode } from "./audio.types";

/** Rejects when the phone refuses. */
export const applyAudioMode = (mode: AudioMode): Promise<void> =>
  setAudioModeAsync({
    allowsRecording: mode.allowsRecording,
    playsInSilentMode: true,
    interruptionMode: mode.interruption,
    shouldPlayInBackground: mode.playsInBackground,
    // A locked Android stops the app's clock: one endless recording would go on that nobody ends.
    allowsBackgroundRecording: mode.recordsInBackground && Platform.OS === "ios",
    shouldRouteThroughEarpiece: false,
  });
