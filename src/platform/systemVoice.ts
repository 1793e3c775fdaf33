import { speak, stop } from "expo-speech";
import type { SystemVoiceOptions } from "./systemVoice.types";

/** Reads a short Chinese text in the phone's own voice. */
export const startSystemVoice = (text: string, options: SystemVoiceOptions): void =>
  speak(text, { language: "zh-CN", ...options });

export const stopSystemVoice = (): Promise<void> => stop();
