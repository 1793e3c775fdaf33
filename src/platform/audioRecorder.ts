import { AudioModule, AudioQuality, IOSOutputFormat, type RecordingOptions } from "expo-audio";
import { Platform } from "react-native";
import type { AudioRecorder } from "./audioRecorder.types";

/** Speech needs no more, and a minute of it stays under a quarter of a megabyte. */
const SPEECH = {
  directory: "cache",
  extension: ".m4a",
  sampleRate: 16_000,
  numberOfChannels: 1,
  // At this sample rate Apple's encoder takes 48,000 at most, and refuses the whole recording above.
  bitRate: 32_000,
  isMeteringEnabled: true,
} as const satisfies Partial<RecordingOptions>;

const IOS = {
  outputFormat: IOSOutputFormat.MPEG4AAC,
  audioQuality: AudioQuality.HIGH,
  linearPCMBitDepth: 16,
  linearPCMIsBigEndian: false,
  linearPCMIsFloat: false,
};
const ANDROID = { outputFormat: "mpeg4", audioEncoder: "aac" } as const;

export function createAudioRecorder(): AudioRecorder {
  const recorder = new AudioModule.AudioRecorder({ ...SPEECH, ...(Platform.OS === "ios" ? IOS : ANDROID) });
  return {
    prepare: () => recorder.prepareToRecordAsync(),
    record: () => recorder.record(),
    stop: () => recorder.stop(),
    release: () => recorder.release(),
    uri: () => recorder.uri || recorder.getStatus().url,
    durationMs: () => recorder.getStatus().durationMillis || 0,
    level: () => recorder.getStatus().metering ?? null,
  };
}
