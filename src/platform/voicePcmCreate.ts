import { createEmitter, type Emitter } from "@/core/emitter";
import type { PcmEvents, VoicePcm } from "./voicePcm.types";
import { createPcmCapture, type OpenPcmInput } from "./voicePcmCapture";
import { createPcmPlayback, type OpenPcmOutput } from "./voicePcmPlayback";

/** The phone's sound frame by frame: the same for every phone, whatever opens its loudspeaker and its microphone. */
export function createVoicePcm(openOutput: OpenPcmOutput, openInput: OpenPcmInput): VoicePcm {
  const events: { [Name in keyof PcmEvents]: Emitter<[PcmEvents[Name]]> } = {
    VelmoPcmCaptureFrame: createEmitter(),
    VelmoPcmPlayback: createEmitter(),
  };
  return {
    ...createPcmPlayback(openOutput, events.VelmoPcmPlayback.emit),
    ...createPcmCapture(openInput, events.VelmoPcmCaptureFrame.emit),
    addListener: (name, listener) => ({ remove: events[name].subscribe(listener) }),
  };
}
