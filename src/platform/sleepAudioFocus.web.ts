/*
 * Hands out the simulated phone's audio focus at each call.
 */
import { phone } from "@simulator/phone";

export const sleepAudioFocus = () => phone.audio.focus;
