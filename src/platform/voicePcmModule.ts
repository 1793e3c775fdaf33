import { AudioModule, setIsAudioActiveAsync } from "expo-audio";
import { cacheDirectory, removeFile } from "./fileSystem";
import type { VoicePcm } from "./voicePcm.types";
import { CAPTURE_RATE, type OpenPcmInput } from "./voicePcmCapture";
import { createVoicePcm } from "./voicePcmCreate";
import { type OpenPcmOutput, PLAYBACK_RATE } from "./voicePcmPlayback";

type AudioApi = typeof import("react-native-audio-api");

const openLoudspeaker =
  ({ AudioContext }: AudioApi): OpenPcmOutput =>
  async (onPlayed) => {
    await setIsAudioActiveAsync(true);
    // The queue plays every sample at the context's own rate.
    const context = new AudioContext({ sampleRate: PLAYBACK_RATE });
    const source = context.createBufferQueueSource();
    source.onBufferEnded = onPlayed;
    source.connect(context.destination);
    let isStarted = false;
    return {
      queue(samples) {
        const buffer = context.createBuffer(1, samples.length, PLAYBACK_RATE);
        buffer.copyToChannel(
          Float32Array.from(samples, (sample) => sample / 32_768),
          0,
        );
        source.enqueueBuffer(buffer);
        // Without an offset the source throws at its own default.
        if (!isStarted) source.start(0, 0);
        isStarted = true;
      },
      close: () => void context.close().catch(() => undefined),
    };
  };

const openMicrophone: OpenPcmInput = async (id, onSound) => {
  const stream = new AudioModule.AudioStream({ sampleRate: CAPTURE_RATE, channels: 1, encoding: "int16" });
  const uri = `${cacheDirectory()}${id}.wav`;
  const subscription = stream.addListener("audioStreamBuffer", ({ data }) => onSound(new Uint8Array(data)));
  const close = () => {
    stream.stop();
    subscription.remove();
    stream.release();
  };
  try {
    await stream.start();
    // Some phones answer with a rate of their own.
    if (stream.sampleRate !== CAPTURE_RATE || stream.channels !== 1) throw new Error("another format");
    await stream.startFileRecordingAsync({ uri, format: "wav" });
  } catch (failure) {
    close();
    throw failure;
  }
  return {
    async end(discards) {
      try {
        const { duration } = await stream.stopFileRecordingAsync();
        if (!discards) return { uri, durationMs: Math.round(duration * 1000) };
        await removeFile(uri);
        return null;
      } finally {
        close();
      }
    },
  };
};

let module: VoicePcm | null | undefined;

function load(): VoicePcm | null {
  try {
    const api: AudioApi = require("react-native-audio-api");
    // The phone's one audio session has its master already.
    api.AudioManager.disableSessionManagement();
    const pcm = createVoicePcm(openLoudspeaker(api), openMicrophone);
    // A loudspeaker of which nothing was ever heard is not tried again before the next start.
    pcm.addListener("VelmoPcmPlayback", ({ status, audible }) => {
      if (status === "stalled" && !audible) module = null;
    });
    return pcm;
  } catch {
    return null;
  }
}

/** Phones on which the libraries can't be loaded or started record and play whole files. */
export function getNativeVoicePcm(): VoicePcm | null {
  if (module === undefined) module = load();
  return module;
}
