import { base64ToBytes } from "./base64";
import type { PcmPlaybackEvent, VoicePcm } from "./voicePcm.types";

export const PLAYBACK_RATE = 24_000;
/** A tenth of a second: what has been heard is counted in these. */
const PIECE = PLAYBACK_RATE / 10;
/** Three seconds wait to be heard at most. */
const FULL = 30;
/** A loudspeaker that says nothing for so long is not there; one in the ear may take a second or two to wake. */
const STALL_MS = 3000;

/** A loudspeaker for 24,000 samples a second, which plays what it gets without a gap. */
export interface PcmOutput {
  queue(samples: Int16Array): void;
  /** Silence at once. */
  close(): void;
}

/** `onPlayed` is called after each piece that was queued, once it has been heard. Rejects when it can't be opened. */
export type OpenPcmOutput = (onPlayed: () => void) => Promise<PcmOutput>;

interface Playback {
  output?: PcmOutput;
  /** Samples that are too few for a piece. */
  rest: Int16Array;
  /** Pieces not heard yet. */
  waiting: number;
  isHeard: boolean;
  isWhole: boolean;
  /** Called when there is room again for who has more to say. */
  onRoom: (() => void)[];
  stall?: ReturnType<typeof setTimeout>;
}

type PcmPlayback = Pick<VoicePcm, "beginPlayback" | "appendPlayback" | "finishPlayback" | "stopPlayback">;

function join(a: Int16Array, b: Int16Array): Int16Array {
  const whole = new Int16Array(a.length + b.length);
  whole.set(a);
  whole.set(b, a.length);
  return whole;
}

/** Cuts what comes into pieces, counts what has been heard, and tells it in order. */
export function createPcmPlayback(open: OpenPcmOutput, report: (event: PcmPlaybackEvent) => void): PcmPlayback {
  const playbacks = new Map<string, Playback>();

  function end(id: string): boolean {
    const playback = playbacks.get(id);
    playbacks.delete(id);
    clearTimeout(playback?.stall);
    playback?.output?.close();
    for (const goOn of playback?.onRoom ?? []) goOn();
    return playback?.isHeard ?? false;
  }

  function watch(id: string, playback: Playback) {
    clearTimeout(playback.stall);
    if (!playback.waiting) return;
    playback.stall = setTimeout(() => {
      end(id);
      report({ id, status: "stalled", audible: playback.isHeard });
    }, STALL_MS);
  }

  function tellEnd(id: string, { isWhole, waiting, isHeard }: Playback) {
    if (isWhole && !waiting) report({ id, status: "completed", audible: isHeard });
  }

  function onPlayed(id: string, playback: Playback) {
    if (playbacks.get(id) !== playback) return;
    playback.waiting -= 1;
    watch(id, playback);
    if (!playback.isHeard) {
      playback.isHeard = true;
      report({ id, status: "audible", audible: true });
    }
    if (playback.waiting <= FULL) for (const goOn of playback.onRoom.splice(0)) goOn();
    tellEnd(id, playback);
  }

  function queue(id: string, playback: Playback, samples: Int16Array) {
    const isIdle = !playback.waiting;
    playback.waiting += 1;
    playback.output?.queue(samples);
    if (isIdle) watch(id, playback);
  }

  return {
    async beginPlayback(id) {
      const playback: Playback = { rest: new Int16Array(), waiting: 0, isHeard: false, isWhole: false, onRoom: [] };
      playbacks.set(id, playback);
      const output = await open(() => onPlayed(id, playback)).catch(() => undefined);
      if (output && playbacks.get(id) === playback) {
        playback.output = output;
        return true;
      }
      output?.close();
      playbacks.delete(id);
      return false;
    },
    async appendPlayback(id, audio) {
      const playback = playbacks.get(id);
      if (!playback) return false;
      const samples = join(playback.rest, new Int16Array(base64ToBytes(audio).buffer));
      const end = samples.length - (samples.length % PIECE);
      playback.rest = samples.subarray(end);
      for (let at = 0; at < end; at += PIECE) queue(id, playback, samples.subarray(at, at + PIECE));
      if (playback.waiting > FULL) await new Promise<void>((resolve) => playback.onRoom.push(resolve));
      return playbacks.get(id) === playback;
    },
    async finishPlayback(id) {
      const playback = playbacks.get(id);
      if (!playback) return;
      playback.isWhole = true;
      if (playback.rest.length) queue(id, playback, playback.rest);
      else tellEnd(id, playback);
    },
    stopPlayback: async (id) => end(id),
  };
}
