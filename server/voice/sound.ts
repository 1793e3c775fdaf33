export { hum } from "../../simulator/hum";

/**
 * A view on the same memory. Offset and length matter, because the samples may be only a part of
 * their buffer.
 */
const bytesOf = (samples: Int16Array) => Buffer.from(samples.buffer, samples.byteOffset, samples.byteLength);
export const joinSamples = (pieces: Iterable<Int16Array>): Buffer => Buffer.concat([...pieces].map(bytesOf));

const WAV_HEADER_BYTES = 44;

/** Mono, 16 bit. */
export function wrapWav(pcm: Buffer, rate: number): Buffer {
  const header = Buffer.alloc(WAV_HEADER_BYTES);
  header.write("RIFF", 0);
  // RIFF doesn't count its first 8 bytes: 32000 bytes of sound give 36 + 32000 = 32036.
  header.writeUInt32LE(WAV_HEADER_BYTES - 8 + pcm.length, 4);
  header.write("WAVEfmt ", 8);
  header.writeUInt32LE(16, 16);
  header.writeUInt16LE(1, 20);
  header.writeUInt16LE(1, 22);
  header.writeUInt32LE(rate, 24);
  header.writeUInt32LE(rate * 2, 28);
  header.writeUInt16LE(2, 32);
  header.writeUInt16LE(16, 34);
  header.write("data", 36);
  header.writeUInt32LE(pcm.length, 40);
  return Buffer.concat([header, pcm]);
}

export interface Recording {
  seconds: number;
  isSilent: boolean;
}

/** Tells of 16-bit sound what can be told without understanding it. */
export function openEar(rate: number) {
  let count = 0;
  let sum = 0;
  return {
    hear(pcm: Buffer) {
      for (let i = 0; i + 1 < pcm.length; i += 2) sum += Math.abs(pcm.readInt16LE(i));
      count += pcm.length / 2;
    },
    // Silent means that the samples are on average less than 60 away from zero. With no samples at
    // all, 0 < 0 is false, so an empty recording has 0 seconds but is not silent.
    recording: (): Recording => ({ seconds: count / rate, isSilent: sum < count * 60 }),
  };
}

/** Undefined for anything but plain 16-bit WAV. */
export function listenToWav(file: Buffer): Recording | undefined {
  if (file.length < WAV_HEADER_BYTES || file.toString("latin1", 0, 4) !== "RIFF" || file.readUInt16LE(34) !== 16)
    return undefined;
  // Samples of all channels are counted together, so stereo at 44100 needs 88200 a second to give
  // the right length.
  const ear = openEar(file.readUInt32LE(24) * file.readUInt16LE(22));
  ear.hear(file.subarray(WAV_HEADER_BYTES));
  return ear.recording();
}
