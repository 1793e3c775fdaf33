import { createEmitter, type Emitter } from "@/core/emitter";
import type { PcmEvents, VoicePcm } from "@/platform/voicePcm.types";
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
  const capture = createPcmCapture(events.VelmoPcmCaptureFrame.emit, async (name, bytes) => {
    const folder = disk.folder("cache");
    // A browser gives the clip an address instead; the name after the # tells what it is.
    if (!folder) return `${URL.createObjectURL(new Blob([bytes], { type: "audio/wav" }))}#${name}`;
    await disk.write(folder + name, bytes);
    return folder + name;
  });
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
