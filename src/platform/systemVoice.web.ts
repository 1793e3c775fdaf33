/*
 * Passes texts and options unchanged to the simulated phone's voice, and stops it.
 */
import { phone } from "@simulator/phone";
import type { SystemVoiceOptions } from "./systemVoice.types";

export const startSystemVoice = (text: string, options: SystemVoiceOptions): void =>
  phone.voice.system.speak(text, options);

export const stopSystemVoice = async (): Promise<void> => phone.voice.system.stop();
