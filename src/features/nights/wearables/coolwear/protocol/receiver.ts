import { createLog } from "@/core/log";
import { twoDigits } from "@/core/time";
import { createFragments } from "./fragments";
import { type Frame, joinBytes, readFrame, splitFrames } from "./frames";
import { parseRingResponse, type RingAnswer, tryParseLenientNotify } from "./parsers";

/** The parts of a frame follow each other at once. */
const PART_MS = 500;
/** Longer than any frame. */
const MOST_BYTES = 512;

const log = createLog("CoolWear");

const inHex = (bytes: Uint8Array) => Array.from(bytes, (byte) => twoDigits(byte.toString(16))).join(" ");

/** Joins the frames of one message. */
function createMessages(onMessage: (cmd: number, payload: Uint8Array) => void) {
  const open = new Map<string, Uint8Array[]>();
  return {
    clear: () => open.clear(),
    add({ device, cmd, packetSum, packetIndex, data }: Frame): void {
      const key = [device, cmd, packetSum].join("_");
      const parts = packetIndex === 0 ? [] : (open.get(key) ?? []);
      if (packetIndex !== parts.length) {
        log.warn("packet seq mismatch, discarding");
        open.delete(key);
        return;
      }
      parts.push(data);
      open.set(key, parts);
      if (parts.length < packetSum) return;
      open.delete(key);
      onMessage(cmd, joinBytes(...parts));
    },
  };
}

interface ReceiverOptions {
  /** For devices whose frames aren't known well: an answer may stand anywhere in a notification. */
  isLenient: boolean;
  onAnswer: (answer: RingAnswer) => void;
}

/**
 * Makes answers of notifications. The radio cuts a long frame wherever it likes and may join the next one to it, and the
 * devices have ways of their own.
 */
export function createReceiver({ isLenient, onAnswer }: ReceiverOptions) {
  const fragments = createFragments();
  const messages = createMessages((cmd, payload) => {
    const answer = parseRingResponse(cmd, payload);
    if (answer) onAnswer(answer);
  });
  /** What came last and is no frame yet. */
  let pending = new Uint8Array();
  let timer: ReturnType<typeof setTimeout> | undefined;

  function clear(): void {
    clearTimeout(timer);
    pending = new Uint8Array();
    fragments.clear();
  }
  function keep(bytes: Uint8Array): void {
    pending = new Uint8Array(bytes.subarray(-MOST_BYTES));
    clearTimeout(timer);
    timer = setTimeout(() => {
      log.warn("parse error: checksum mismatch", pending.length, inHex(pending.subarray(0, 16)));
      clear();
    }, PART_MS);
  }

  /** Whole frames, wherever they begin in what has come so far. */
  function takeStream(stream: Uint8Array): boolean {
    for (let from = 0; from < stream.length; from += 1) {
      const { frames, rest } = splitFrames(stream.subarray(from));
      if (!frames.length) continue;
      clear();
      if (rest.length) keep(rest);
      for (const frame of frames) messages.add(frame);
      return true;
    }
    return false;
  }
  function takeFrame(candidates: readonly Uint8Array[]): boolean {
    const frame = candidates.map(readFrame).find((found) => found !== null);
    if (!frame) return false;
    clear();
    messages.add(frame);
    return true;
  }
  function takeLenient(candidates: readonly Uint8Array[]): boolean {
    const answer = candidates.map(tryParseLenientNotify).find((found) => found !== undefined);
    if (answer) onAnswer(answer);
    return answer !== undefined;
  }

  return {
    receive(bytes: Uint8Array): void {
      if (!bytes.length) return;
      const stream = joinBytes(pending, bytes);
      if (takeStream(stream)) return;
      const candidates = [bytes, ...fragments.add(bytes)];
      if (takeFrame(candidates)) return;
      const bare = bytes[0] === 0 ? [bytes.subarray(1)] : [];
      if (isLenient && takeLenient([...candidates, ...bare])) return;
      keep(stream);
    },
    /** Nothing that has come so far belongs to what comes next. */
    clear(): void {
      clear();
      messages.clear();
    },
  };
}
