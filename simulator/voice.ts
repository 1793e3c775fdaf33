import type { VoicePcm } from "@/platform/voicePcm.types";
import { createVoicePcm } from "@/platform/voicePcmCreate";
import { clipKeeper } from "./clips";
import type { createDisk } from "./files";
import { createPcmInput } from "./pcmCapture";
import { createPcmOutput } from "./pcmPlayback";
import { createSpeaker } from "./speaker";
import { createSystemVoice } from "./systemVoice";

/** The phone's own voice, and its sound frame by frame. */
export function createVoice(disk: ReturnType<typeof createDisk>) {
  const speaker = createSpeaker();
  const keep = clipKeeper(disk);
  const { openOutput, isSounding } = createPcmOutput(speaker);
  const { openInput, isListening } = createPcmInput((name, bytes) => keep(name, "audio/wav", bytes));
  const system = createSystemVoice(speaker);
  return {
    /** Null for a phone that can't. */
    pcm: createVoicePcm(openOutput, openInput) as VoicePcm | null,
    system,
    isListening,
    /** Whether frames or the phone's own voice can be heard; files are players of `phone.audio`. */
    isSpeaking: () => isSounding() || system.text() !== null,
  };
}
