/*
 * Answers the voice that the simulated phone holds when called.
 */
import { phone } from "@simulator/phone";
import type { VoicePcm } from "./voicePcm.types";

export const getNativeVoicePcm = (): VoicePcm | null => phone.voice.pcm;
