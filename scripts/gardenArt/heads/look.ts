import type { Brush } from "../brush";
import type { Tones } from "../colour";

/** How a head stands: closed to open, unlit to lit, each from 0 to 1. */
export interface Look {
  open: number;
  light: number;
  isRipe: boolean;
  isTired: boolean;
  hue: Tones;
  leaf: Tones;
  /** The colour of its own light. */
  lamp: string;
}

/**
 * Draws a head about 200 wide and high around the place where its stem meets it: bells hang down from there, discs lie
 * around it, all others stand on it. Heaps and ribbons grow out of the soil and are whole plants.
 */
export type Head = (brush: Brush, look: Look) => void;
