/*
 * Opens each recorder on the simulated phone's microphone.
 */
import { phone } from "@simulator/phone";
import type { AudioRecorder } from "./audioRecorder.types";

export const createAudioRecorder = (): AudioRecorder => phone.microphone.openRecorder();
