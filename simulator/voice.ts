import { createEmitter, type Emitter } from "@/core/emitter";
import type { PcmEvents, VoicePcm } from "@/platform/voicePcm.types";
import { clipKeeper } from "./clips";
import type { createDisk } from "./files";
import { createPcmCapture } from "./pcmCapture";
import { createPcmPlayback } from "./pcmPlayback";
import { createSpeaker } from "./speaker";
import { createSystemVoice } from "./systemVoice";

/** The phone's own voice, and its module for sound frame by frame. */
export function createVoice(disk: ReturnType<typeof createDisk>) {
  const speaker = createSpeaker();
  const events: { [Name in keyof PcmEvents]: Emitter<[PcmEvents[Name]]> } = {
    VelmoPcmCaptureFrame: createEmitter(),
    VelmoPcmPlayback: createEmitter(),
  };
  const playback = createPcmPlayback(speaker, events.VelmoPcmPlayback.emit);
  const keep = clipKeeper(disk);
  const capture = createPcmCapture(events.VelmoPcmCaptureFrame.emit, (name, bytes) => keep(name, "audio/wav", bytes));
  const pcm: VoicePcm = {
    ...playback.module,
    ...capture.module,
    addListener: (name, listener) => ({ remove: events[name].subscribe(listener) }),
  };
  const system = createSystemVoice(speaker);
  return {
    /** Null for a phone without the module. */
    pcm: pcm as VoicePcm | null,
    system,
    isListening: capture.isListening,
    /** Whether frames or the phone's own voice can be heard; files are players of `phone.audio`. */
    isSpeaking: () => playback.isSounding() || system.text() !== null,
  };
}
