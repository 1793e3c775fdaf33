import { setAudioModeAsync } from "expo-audio";
import { Platform } from "react-native";
import { isAppActive } from "./appState";
import type { AudioMode } from "./audio.types";

/** An iPhone gives controls on its lock screen only to sound that mixes with no other, and lets none such begin in the dark. */
const interruptionOf = ({ interruption }: AudioMode): AudioMode["interruption"] =>
  interruption === "mixWithOthers" && Platform.OS === "ios" && isAppActive() ? "doNotMix" : interruption;

/** Rejects when the phone refuses. */
export const applyAudioMode = (mode: AudioMode): Promise<void> =>
  setAudioModeAsync({
    allowsRecording: mode.allowsRecording,
    playsInSilentMode: true,
    interruptionMode: interruptionOf(mode),
    shouldPlayInBackground: mode.playsInBackground,
    // A locked Android stops the app's clock, and a locked iPhone lets no new recording begin: one endless one would go on.
    allowsBackgroundRecording: false,
    shouldRouteThroughEarpiece: false,
  });
