import { bytesToBase64 } from "./base64";
import type { PcmCaptureFrame, PcmClip, VoicePcm } from "./voicePcm.types";

/** What the server's recogniser takes the frames for: mono, 16 bit. */
export const CAPTURE_RATE = 16_000;
/** A tenth of a second. Smaller pieces, as some phones send them, are gathered. */
const SMALLEST_FRAME_BYTES = CAPTURE_RATE / 5;
const SILENCE_DB = -160;

/** An open microphone that also writes a file. */
export interface PcmInput {
  /** Closes it; the file is answered, or deleted. */
  end(discards: boolean): Promise<PcmClip | null>;
}

/** Calls with what it hears, 16,000 samples a second. Rejects when it can't be opened so. */
export type OpenPcmInput = (id: string, onSound: (sound: Uint8Array) => void) => Promise<PcmInput>;

function levelOf(sound: Uint8Array): number {
  const samples = new Int16Array(sound.buffer, sound.byteOffset, sound.length >> 1);
  const power = samples.reduce((sum, sample) => sum + (sample / 32_768) ** 2, 0) / samples.length;
  return power ? Math.max(SILENCE_DB, 10 * Math.log10(power)) : SILENCE_DB;
}

function join(parts: readonly Uint8Array[]): Uint8Array {
  const whole = new Uint8Array(parts.reduce((length, part) => length + part.length, 0));
  let at = 0;
  for (const part of parts) {
    whole.set(part, at);
    at += part.length;
  }
  return whole;
}

export function createPcmCapture(
  open: OpenPcmInput,
  report: (frame: PcmCaptureFrame) => void,
): Pick<VoicePcm, "beginCapture" | "endCapture"> {
  const captures = new Map<string, { input: PcmInput; flush(): void }>();
  return {
    async beginCapture(id) {
      let parts: Uint8Array[] = [];
      const flush = () => {
        const frame = join(parts);
        parts = [];
        if (frame.length) report({ id, audio: bytesToBase64(frame), level: levelOf(frame) });
      };
      const hear = (sound: Uint8Array) => {
        parts.push(sound);
        if (parts.reduce((length, part) => length + part.length, 0) >= SMALLEST_FRAME_BYTES) flush();
      };
      try {
        captures.set(id, { input: await open(id, hear), flush });
        return true;
      } catch {
        return false;
      }
    },
    async endCapture(id, discard) {
      const capture = captures.get(id);
      captures.delete(id);
      const clip = (await capture?.input.end(discard)) ?? null;
      if (!discard) capture?.flush();
      return clip;
    },
  };
}
