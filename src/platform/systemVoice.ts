import { speak, stop } from "expo-speech";
import { Platform } from "react-native";
import type { SystemVoiceOptions } from "./systemVoice.types";

/** Android takes the language alone: with a country it would read Chinese in the phone's own language. */
const CHINESE = Platform.OS === "android" ? "zh" : "zh-CN";

/** Reads a short Chinese text in the phone's own voice. */
export const startSystemVoice = (text: string, options: SystemVoiceOptions): void =>
  speak(text, { language: CHINESE, ...options });

export const stopSystemVoice = (): Promise<void> => stop();
