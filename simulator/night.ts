import type { Acceleration } from "@/platform/accelerometer.types";
import { byPhoneClock } from "./lock";
import { wavOf } from "./pcmCapture";

const SECOND_MS = 1000;
const MINUTE_MS = 60 * SECOND_MS;

/** What is heard beside the bed, in decibels below the loudest, second by second. */
const ROOMS = {
  silence: (second: number) => -58 + (second % 5) / 2,
  fan: (second: number) => -36 + (second % 3) / 2,
  snoring: (second: number) => [-56, -24, -29, -54][second % 4]!,
  /** Somebody speaks a sentence in his sleep, twice a minute. */
  talking: (second: number) => (second % 30 > 6 && second % 30 < 12 ? -30 : -57),
  /** A door, every ten minutes. */
  door: (second: number) => (second % 600 > 300 && second % 600 < 304 ? -20 : -57),
} as const;

export interface NightScene {
  minutes: number;
  /** How much the phone moves from one second to the next, in units of the earth's pull; null while it tells nothing. */
  motion: number | null;
  room?: keyof typeof ROOMS;
}

let growl: Uint8Array<ArrayBuffer> | undefined;
/** What a recording of the night sounds like, whatever was played. */
const recorded = () =>
  (growl ??= wavOf([Int16Array.from({ length: 16_384 }, (_, i) => 9000 * Math.sin(i / 28) * Math.sin(i / 5200) ** 2)]));

/** Plays a night by its scenes, from now on: what the phone beside the pillow feels and hears. */
export function createPlayedNight(feel: (reading: Acceleration) => void) {
  let scenes: readonly NightScene[] = [];
  let startedAt = 0;
  let ticker: ReturnType<typeof setInterval> | undefined;

  function current(): NightScene | undefined {
    let left = Date.now() - startedAt;
    return scenes.find(({ minutes }) => {
      left -= minutes * MINUTE_MS;
      return left < 0;
    });
  }
  const second = () => Math.floor((Date.now() - startedAt) / SECOND_MS);

  function tick() {
    const scene = current();
    if (!scene) return end();
    // It lies aslant on the pillow, and rocks; each scene ends at rest.
    if (scene.motion !== null) feel({ x: 0.6 + ((second() + 1) % 2) * scene.motion, y: -0.48, z: 0.64 });
  }
  function end() {
    clearInterval(ticker);
    scenes = [];
  }
  return {
    play(next: readonly NightScene[]) {
      end();
      scenes = next;
      startedAt = Date.now();
      ticker = byPhoneClock(() => setInterval(tick, SECOND_MS));
    },
    end,
    /** What a microphone hears of the night; undefined while no night is played. */
    room() {
      if (!current()) return undefined;
      const level = () => ROOMS[current()?.room ?? "silence"](second());
      return {
        record: () => undefined,
        stop: async () => recorded(),
        close: () => undefined,
        level,
      };
    },
  };
}
