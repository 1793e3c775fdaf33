/*
 * Speaks the server's side of the WebSocket protocol over a raw stream. After the handshake,
 * incoming bytes pile up until a whole frame can be read; the fragments of a message are then
 * joined and handed on as text or bytes. Pings and closes are answered here and don't reach the
 * caller. The buffer, the fragments and their kind belong to one connection.
 */
import { createHash } from "node:crypto";
import type { IncomingMessage } from "node:http";
import type { Duplex } from "node:stream";

const OPCODES = { more: 0, text: 1, binary: 2, close: 8, ping: 9, pong: 10 };
const LARGEST_MESSAGE = 1_000_000;

export interface Socket {
  send(text: string): void;
  close(): void;
}

interface Frame {
  opcode: number;
  isLast: boolean;
  data: Buffer;
  /** Bytes of the whole frame. */
  size: number;
}

/** The first frame of the bytes, or undefined while it is not complete. Phones mask theirs. */
function readFrame(bytes: Buffer): Frame | undefined {
  if (bytes.length < 2) return undefined;
  const [first = 0, second = 0] = bytes;
  const short = second & 127;
  const lengthBytes = short === 126 ? 2 : short === 127 ? 8 : 0;
  // Two bytes of head, the longer length if there is one, and four bytes of mask. For 300 bytes of
  // data the short length is 126, so the data starts at 2 + 2 + 4 = 8 and the frame takes 308.
  const start = 2 + lengthBytes + 4;
  if (bytes.length < start) return undefined;
  const length =
    lengthBytes === 0 ? short : lengthBytes === 2 ? bytes.readUInt16BE(2) : Number(bytes.readBigUInt64BE(2));
  // Judged from the head alone, before waiting for the data to arrive.
  if (length > LARGEST_MESSAGE || !(second & 128)) throw new Error("bad frame");
  if (bytes.length < start + length) return undefined;
  const mask = bytes.subarray(start - 4, start);
  // A copy, so that unmasking doesn't change the bytes still held by the caller.
  const data = Buffer.from(bytes.subarray(start, start + length));
  for (let i = 0; i < length; i++) data[i]! ^= mask[i % 4]!;
  return { opcode: first & 15, isLast: (first & 128) !== 0, data, size: start + length };
}

function writeFrame(opcode: number, data: Buffer): Buffer {
  const head = Buffer.alloc(data.length < 126 ? 2 : 4);
  head[0] = 128 | opcode;
  // 126 says that two bytes of length follow: 200 bytes of data get the length bytes 126, 0, 200.
  head[1] = Math.min(data.length, 126);
  if (head.length === 4) head.writeUInt16BE(data.length, 2);
  return Buffer.concat([head, data]);
}

/** Takes a WebSocket in; messages come as text or as bytes. It sends only short texts. */
export function acceptSocket(
  { headers }: IncomingMessage,
  stream: Duplex,
  onMessage: (message: string | Buffer) => void,
): Socket {
  const secret = `${headers["sec-websocket-key"]}258EAFA5-E914-47DA-95CA-C5AB0DC85B11`;
  const accept = createHash("sha1").update(secret).digest("base64");
  stream.write(
    `HTTP/1.1 101 Switching Protocols\r\nUpgrade: websocket\r\nConnection: Upgrade\r\nSec-WebSocket-Accept: ${accept}\r\n\r\n`,
  );
  let bytes: Buffer = Buffer.alloc(0);
  let parts: Buffer[] = [];
  let kind = OPCODES.text;
  // A send that comes after the stream has ended, such as a delayed one, is dropped.
  const write = (opcode: number, data: Buffer) => void (stream.writable && stream.write(writeFrame(opcode, data)));
  const close = () => {
    write(OPCODES.close, Buffer.alloc(0));
    stream.end();
  };

  function take({ opcode, isLast, data }: Frame): void {
    if (opcode === OPCODES.close) close();
    if (opcode === OPCODES.ping) write(OPCODES.pong, data);
    // Control frames may come between the fragments of a message, so they must leave the parts and
    // the kind alone.
    if (opcode >= OPCODES.close) return;
    // Only the first fragment names the kind; the later ones carry 0.
    if (opcode !== OPCODES.more) kind = opcode;
    parts.push(data);
    if (!isLast) return;
    const message = Buffer.concat(parts);
    parts = [];
    onMessage(kind === OPCODES.text ? message.toString() : message);
  }

  stream.on("error", () => stream.destroy());
  stream.on("data", (more: Buffer) => {
    bytes = Buffer.concat([bytes, more]);
    try {
      // One chunk may hold several frames or half a frame; the rest waits for more bytes. An error
      // thrown by onMessage also lands in the catch and ends the connection.
      for (let frame = readFrame(bytes); frame; frame = readFrame(bytes)) {
        bytes = bytes.subarray(frame.size);
        take(frame);
      }
    } catch {
      stream.destroy();
    }
  });
  return { send: (text) => write(OPCODES.text, Buffer.from(text)), close };
}
