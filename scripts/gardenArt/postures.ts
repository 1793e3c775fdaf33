import type { Point } from "./brush";
import type { Silhouette } from "./recipes";

interface Posture {
  /** Where the head meets its stem, upright and tired, and how it hangs then. */
  head: Point;
  tired: Point;
  turn: number;
  scale: number;
  /** How far it is from there to the middle of the head's light. */
  light: number;
  leaves: readonly (readonly [x: number, long: number, wide: number, turn: number, bend: number])[];
}

/** The postures of what stands on a stem. */
export const POSTURES: Record<Exclude<Silhouette, "heap" | "ribbons">, Posture> = {
  bell: {
    head: [322, 142],
    tired: [356, 262],
    turn: 14,
    scale: 0.92,
    light: 120,
    leaves: [
      [-6, 214, 70, -132, -40],
      [6, 210, 64, -36, 40],
    ],
  },
  cup: {
    head: [258, 306],
    tired: [330, 240],
    turn: 160,
    scale: 1.1,
    light: -100,
    leaves: [
      [-8, 250, 74, -108, -92],
      [8, 236, 70, -74, 92],
    ],
  },
  disc: {
    head: [256, 168],
    tired: [350, 262],
    turn: 118,
    scale: 1.12,
    light: 0,
    leaves: [
      [-6, 196, 78, -126, -78],
      [6, 186, 74, -52, 72],
    ],
  },
  house: {
    head: [256, 318],
    tired: [322, 236],
    turn: 156,
    scale: 1.16,
    light: -95,
    leaves: [
      [-8, 214, 76, -128, -74],
      [8, 214, 72, -50, 72],
    ],
  },
  wings: {
    head: [256, 304],
    tired: [332, 236],
    turn: 154,
    scale: 1.12,
    light: -110,
    leaves: [
      [-6, 190, 64, -140, -48],
      [6, 206, 68, -42, 50],
    ],
  },
};
