import { bytesToBase64 } from "@/platform/base64";
import type { PcmCaptureFrame, VoicePcm } from "@/platform/voicePcm.types";

const RATE = 16_000;
const FRAME_SAMPLES = 2048;
const SILENCE_DB = -160;

interface Capture {
  frames: Int16Array[];
  close(): void;
}

/** Sends the browser's microphone frame by frame; rejects when the user does not allow it. */
async function listen(onFrame: (samples: Float32Array) => void): Promise<() => void> {
  const stream = await navigator.mediaDevices.getUserMedia({ audio: { channelCount: 1 } });
  const context = new AudioContext({ sampleRate: RATE });
  const frames = context.createScriptProcessor(FRAME_SAMPLES, 1, 1);
  frames.onaudioprocess = ({ inputBuffer }) => onFrame(inputBuffer.getChannelData(0));
  context.createMediaStreamSource(stream).connect(frames).connect(context.destination);
  return () => {
    for (const track of stream.getTracks()) track.stop();
    void context.close();
  };
}

/** Without a browser a steady tone is heard, as fast as the clock runs. */
async function listenToTone(onFrame: (samples: Float32Array) => void): Promise<() => void> {
  const tone = Float32Array.from({ length: FRAME_SAMPLES }, (_, i) => 0.2 * Math.sin(i / 8));
  const ticker = setInterval(() => onFrame(tone), (FRAME_SAMPLES / RATE) * 1000);
  return () => clearInterval(ticker);
}

function levelOf(samples: Float32Array): number {
  const power = samples.reduce((sum, sample) => sum + sample * sample, 0) / samples.length;
  return power ? Math.max(SILENCE_DB, 10 * Math.log10(power)) : SILENCE_DB;
}

/** The captured frames as a file that any player takes. */
function wavOf(frames: Int16Array[]): Uint8Array<ArrayBuffer> {
  const length = frames.length * FRAME_SAMPLES * 2;
  const file = new DataView(new ArrayBuffer(44 + length));
  const write = (at: number, text: string) =>
    [...text].forEach((sign, i) => {
      file.setUint8(at + i, sign.charCodeAt(0));
    });
  write(0, "RIFF");
  file.setUint32(4, 36 + length, true);
  write(8, "WAVEfmt ");
  file.setUint32(16, 16, true);
  file.setUint16(20, 1, true);
  file.setUint16(22, 1, true);
  file.setUint32(24, RATE, true);
  file.setUint32(28, RATE * 2, true);
  file.setUint16(32, 2, true);
  file.setUint16(34, 16, true);
  write(36, "data");
  file.setUint32(40, length, true);
  frames.forEach((frame, i) => {
    new Int16Array(file.buffer, 44 + i * FRAME_SAMPLES * 2, FRAME_SAMPLES).set(frame);
  });
  return new Uint8Array(file.buffer);
}

/** The microphone frame by frame; `keep` stores a finished clip and answers where. */
export function createPcmCapture(
  report: (frame: PcmCaptureFrame) => void,
  keep: (name: string, bytes: Uint8Array<ArrayBuffer>) => Promise<string>,
) {
  const captures = new Map<string, Capture>();
  const module: Pick<VoicePcm, "beginCapture" | "endCapture"> = {
    async beginCapture(id) {
      const frames: Int16Array[] = [];
      const take = (samples: Float32Array) => {
        const frame = Int16Array.from(samples, (sample) => Math.max(-1, Math.min(1, sample)) * 32767);
        frames.push(frame);
        report({ id, audio: bytesToBase64(new Uint8Array(frame.buffer)), level: levelOf(samples) });
      };
      try {
        captures.set(id, { frames, close: await (typeof AudioContext === "undefined" ? listenToTone : listen)(take) });
        return true;
      } catch {
        return false;
      }
    },
    async endCapture(id, discard) {
      const capture = captures.get(id);
      captures.delete(id);
      capture?.close();
      if (!capture?.frames.length || discard) return null;
      const durationMs = Math.round((capture.frames.length * FRAME_SAMPLES * 1000) / RATE);
      return { uri: await keep(`${id}.wav`, wavOf(capture.frames)), durationMs };
    },
  };
  return { module, isListening: () => captures.size > 0 };
}
