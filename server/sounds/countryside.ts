/*
 * Lays a timetable of bird songs over insects, night air and rustling leaves. The songs are plain
 * data: each note is rendered with a gliding pitch and put at the start of its song plus its own
 * offset. All birds share one loop, so a single echo covers them before the layers are mixed.
 */
import { call } from "./grains";
import { mix } from "./mix";
import { air, chirp } from "./night";
import type { Recipe } from "./studio";

/** Each note: when it begins, how long it is, and through which pitches it glides. */
type Song = readonly (readonly [start: number, seconds: number, hertz: readonly number[]])[];

/**
 * Times count from the start of the song: the second note begins at 0.42 s and ends at 0.72 s. The
 * pitches are spread evenly over the note.
 */
const CUCKOO: Song = [
  [0, 0.2, [690, 700, 680]],
  [0.42, 0.3, [560, 555, 540]],
];
const TIT: Song = [
  [0, 0.11, [4300, 4400, 4200]],
  [0.17, 0.16, [3300, 3350, 3250]],
];
const BLACKBIRD: Song = [
  [0, 0.2, [1900, 2150, 2100]],
  [0.24, 0.16, [2500, 2300, 2350]],
  [0.45, 0.3, [1750, 1800, 2300, 2200]],
  [0.85, 0.1, [2900, 3600, 2800]],
];
const THRUSH: Song = [
  [0, 0.14, [2300, 2700, 2300]],
  [0.2, 0.14, [2300, 2700, 2300]],
  [0.55, 0.25, [2000, 1700, 1900]],
];

/** Who sings, how loud, and when: none of them for long. */
const CHOIR: readonly [song: Song, loudness: number, seconds: readonly number[]][] = [
  [CUCKOO, 0.9, [3, 4.7, 6.4, 8.1, 24, 25.7, 27.4]],
  [TIT, 0.3, [11, 11.5, 12, 12.5, 32, 32.5, 33]],
  [BLACKBIRD, 0.6, [15, 20.5, 36]],
  [THRUSH, 0.35, [18, 29.5]],
];

export const countryside: Recipe = (studio) => {
  // Starts silent and gathers every note. The cuckoo's start at 3 s puts its notes at 3 and 3.42
  // s; each carries a faint octave at a tenth of the strength.
  const birds = studio.silence();
  for (const [song, loudness, starts] of CHOIR)
    for (const start of starts)
      for (const [after, seconds, hertz] of song) birds.put(call(seconds, hertz, [1, 0.1]), start + after, loudness);
  // The two filters leave noise between about 1200 and 4500 Hz, and the slow curve never lets it
  // fall quite silent.
  const leaves = studio
    .pink()
    .highPass(1200)
    .lowPass(4500)
    .times(studio.wander(2.5, (r) => 0.2 + 0.8 * r));
  return mix(
    [birds.echo(0.8, 2), 0.65],
    [chirp(studio, { hertz: 4700, strokes: 12, strokeSeconds: 0.022, pace: 1.7, whim: 0.5 }).echo(0.6, 1.2), 0.3],
    [air(studio), 0.6],
    [leaves, 0.4],
  );
};
