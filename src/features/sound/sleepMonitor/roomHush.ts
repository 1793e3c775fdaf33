/** One level a second. */
const HUSH_SECONDS = 600;
/** What lies above the quietest tenth is sound of the room. */
const QUIET_END = 0.1;
/** In decibels; what a sleeper's own breath doesn't reach beside the phone. */
const LEAST_RISE = 8;
const LEAST_LOUD_SECONDS = 2;
const LEAST_SWELLS = 3;

/** What a microphone answers that hasn't heard anything yet. */
const NOTHING_DB = -120;

export interface ClipSound {
  isLoud: boolean;
  isRhythmic: boolean;
}

const quietEnd = (levels: readonly number[]): number =>
  [...levels].sort((a, b) => a - b)[Math.floor(levels.length * QUIET_END)] ?? Number.POSITIVE_INFINITY;

/**
 * Tells the sounds of a night from its silence. The room's hush is the quiet end of the last ten minutes; a clip counts
 * that rises above it, and above its own quiet end: a fan's even hum is louder than the night, but never swells.
 */
export function createRoomHush() {
  /** The last ten minutes, the newest last. */
  const levels: number[] = [];
  let clipSeconds = 0;
  return {
    /** In decibels below the loudest. */
    hear(level: number) {
      if (level <= NOTHING_DB) return;
      levels.push(level);
      clipSeconds += 1;
      if (levels.length > HUSH_SECONDS) levels.shift();
    },
    /** Judges what was heard since the last call. */
    endClip(): ClipSound {
      const clip = clipSeconds ? levels.slice(-clipSeconds) : [];
      clipSeconds = 0;
      const floor = Math.max(quietEnd(levels), quietEnd(clip)) + LEAST_RISE;
      const isAbove = clip.map((level) => level >= floor);
      const swells = isAbove.filter((isLoud, second) => isLoud && !isAbove[second - 1]).length;
      const isLoud = isAbove.filter(Boolean).length >= LEAST_LOUD_SECONDS;
      return { isLoud, isRhythmic: isLoud && swells >= LEAST_SWELLS };
    },
  };
}

export type RoomHush = ReturnType<typeof createRoomHush>;
