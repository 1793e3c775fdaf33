import { PACKAGE_HEAD_SIZE } from "./constants";

/**
 * Everything travels in frames: device type, version, the message's number of frames and this one's place among them
 * (four bytes each), then the length of what follows, the command, its payload and a checksum.
 */
export interface Frame {
  device: number;
  packetSum: number;
  packetIndex: number;
  cmd: number;
  data: Uint8Array;
}

const VERSION = 1;
const BLOCK_AT = 10;
/** What the length byte can say, without the command. */
const MOST_PAYLOAD_BYTES = 254;
const MOST_FRAMES = 255;

export const joinBytes = (...parts: readonly ArrayLike<number>[]): Uint8Array => {
  const joined = new Uint8Array(parts.reduce((length, part) => length + part.length, 0));
  let at = 0;
  for (const part of parts) {
    joined.set(part, at);
    at += part.length;
  }
  return joined;
};

export const readU32 = (bytes: Uint8Array, at: number): number =>
  new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength).getUint32(at, true);

function u32(value: number): Uint8Array {
  const bytes = new Uint8Array(4);
  new DataView(bytes.buffer).setUint32(0, value, true);
  return bytes;
}

const checksumOf = (bytes: Uint8Array): number => ~bytes.reduce((sum, byte) => sum + byte, 0) & 0xff;
const appendChecksum = (bytes: Uint8Array): Uint8Array => joinBytes(bytes, [checksumOf(bytes)]);

/** The command with its payload, as it stands in a frame. */
export const buildOrgContent = (cmd: number, payload: ArrayLike<number>): Uint8Array =>
  joinBytes([payload.length + 1, cmd], payload);

/** A frame without its device type, which the checksum doesn't count. */
export const buildPacket = (cmd: number, payload: ArrayLike<number>, packetIndex = 0, packetSum = 1): Uint8Array =>
  appendChecksum(joinBytes([VERSION], u32(packetSum), u32(packetIndex), buildOrgContent(cmd, payload)));

export const prependDeviceType = (bytes: Uint8Array): Uint8Array => joinBytes([0], bytes);

/** A command in as many frames as writes of this size need. */
export function buildFrames(cmd: number, payload: Uint8Array, mtuSize: number): Uint8Array[] {
  const room = Math.min(mtuSize - PACKAGE_HEAD_SIZE, MOST_PAYLOAD_BYTES);
  const packetSum = Math.max(1, Math.ceil(payload.length / room));
  return Array.from({ length: packetSum }, (_, index) => {
    const chunk = payload.subarray(index * room, (index + 1) * room);
    return prependDeviceType(buildPacket(cmd, chunk, index, packetSum));
  });
}

/** Null for bytes that are no frame. Between the payload and the checksum more bytes may stand. */
export function parsePacket(bytes: Uint8Array, countsDeviceType = false): Frame | null {
  const [length = 0, cmd = 0] = bytes.subarray(BLOCK_AT);
  const isWhole = bytes.length >= PACKAGE_HEAD_SIZE && length >= 1 && BLOCK_AT + 1 + length < bytes.length;
  if (!isWhole || checksumOf(bytes.subarray(countsDeviceType ? 0 : 1, -1)) !== bytes.at(-1)) return null;
  const [packetSum, packetIndex] = [readU32(bytes, 2), readU32(bytes, 6)];
  // Bytes from the middle of something else, whose sum is right by chance.
  if (packetIndex > 0 && packetIndex >= packetSum) return null;
  return {
    device: bytes[0] as number,
    packetSum,
    packetIndex,
    cmd,
    data: bytes.subarray(BLOCK_AT + 2, BLOCK_AT + 1 + length),
  };
}

/** Some devices count the device type too, some leave it out. */
export function readFrame(bytes: Uint8Array): Frame | null {
  const candidates = bytes[0] === 0 ? [bytes] : [bytes, prependDeviceType(bytes)];
  for (const candidate of candidates) {
    const frame = parsePacket(candidate) ?? parsePacket(candidate, true);
    if (frame) return frame;
  }
  return null;
}

/**
 * The whole frames with which a stream of bytes begins, and what follows the last one. Stricter than the above: any bytes
 * may stand here, and a sum of eight bits is soon right by chance.
 */
export function splitFrames(stream: Uint8Array): { frames: Frame[]; rest: Uint8Array } {
  const frames: Frame[] = [];
  let rest = stream;
  while (rest.length >= PACKAGE_HEAD_SIZE) {
    const end = BLOCK_AT + 2 + (rest[BLOCK_AT] as number);
    const whole = rest.subarray(0, end);
    const frame = whole.length === end ? (parsePacket(whole) ?? parsePacket(whole, true)) : null;
    if (!frame || frame.packetSum < 1 || frame.packetSum > MOST_FRAMES) break;
    frames.push(frame);
    rest = rest.subarray(end);
  }
  return { frames, rest };
}
