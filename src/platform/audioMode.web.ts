/*
 * Hands the mode unchanged to the simulated phone; a throw becomes a rejection.
 */
import { phone } from "@simulator/phone";
import type { AudioMode } from "./audio.types";

export const applyAudioMode = async (mode: AudioMode): Promise<void> => phone.audio.setMode(mode);
