import { CAPTURE_RATE, type OpenPcmInput } from "@/platform/voicePcmCapture";

const FRAME_SAMPLES = 2048;

type Listen = (onFrame: (samples: Float32Array) => void) => Promise<() => void>;

/** Sends the browser's microphone frame by frame; rejects when the user does not allow it. */
const listen: Listen = async (onFrame) => {
  const stream = await navigator.mediaDevices.getUserMedia({ audio: { channelCount: 1 } });
  const context = new AudioContext({ sampleRate: CAPTURE_RATE });
  const frames = context.createScriptProcessor(FRAME_SAMPLES, 1, 1);
  frames.onaudioprocess = ({ inputBuffer }) => onFrame(inputBuffer.getChannelData(0));
  context.createMediaStreamSource(stream).connect(frames).connect(context.destination);
  return () => {
    for (const track of stream.getTracks()) track.stop();
    void context.close();
  };
};

/** Without a browser a steady tone is heard, as fast as the clock runs. */
const listenToTone: Listen = async (onFrame) => {
  const tone = Float32Array.from({ length: FRAME_SAMPLES }, (_, i) => 0.2 * Math.sin(i / 8));
  const ticker = setInterval(() => onFrame(tone), (FRAME_SAMPLES / CAPTURE_RATE) * 1000);
  return () => clearInterval(ticker);
};

/** What was heard as a file that any player takes; every frame but the last is whole. */
export function wavOf(frames: Int16Array[]): Uint8Array<ArrayBuffer> {
  const length = frames.reduce((bytes, frame) => bytes + frame.byteLength, 0);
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
  file.setUint32(24, CAPTURE_RATE, true);
  file.setUint32(28, CAPTURE_RATE * 2, true);
  file.setUint16(32, 2, true);
  file.setUint16(34, 16, true);
  write(36, "data");
  file.setUint32(40, length, true);
  frames.forEach((frame, i) => {
    new Int16Array(file.buffer, 44 + i * FRAME_SAMPLES * 2, frame.length).set(frame);
  });
  return new Uint8Array(file.buffer);
}

/** The microphone frame by frame; `keep` stores a finished clip and answers where. */
export function createPcmInput(keep: (name: string, bytes: Uint8Array<ArrayBuffer>) => Promise<string>) {
  const open = new Set<object>();
  const openInput: OpenPcmInput = async (id, onSound) => {
    const frames: Int16Array[] = [];
    const close = await (typeof AudioContext === "undefined" ? listenToTone : listen)((samples) => {
      const frame = Int16Array.from(samples, (sample) => Math.max(-1, Math.min(1, sample)) * 32767);
      frames.push(frame);
      onSound(new Uint8Array(frame.buffer));
    });
    const input = {
      async end(discards: boolean) {
        open.delete(input);
        close();
        if (!frames.length || discards) return null;
        const durationMs = Math.round((frames.length * FRAME_SAMPLES * 1000) / CAPTURE_RATE);
        return { uri: await keep(`${id}.wav`, wavOf(frames)), durationMs };
      },
    };
    open.add(input);
    return input;
  };
  return { openInput, isListening: () => open.size > 0 };
}
