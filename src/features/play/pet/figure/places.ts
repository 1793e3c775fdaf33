import { type PeekCorner, petConfig } from "@/features/mind/velmo/persona/petConfig";
import type { PetEdge } from "../presence/types";

/** Velmo's upper left corner, in the window's points. */
export interface Place {
  x: number;
  y: number;
}

/** The window, and how much of it the phone's own bars take above and below. */
export interface Field {
  width: number;
  height: number;
  top: number;
  bottom: number;
}

/** A place that follows the window: its distance from the nearer side. */
export interface Rest extends Place {
  isRight: boolean;
  isLow: boolean;
}

export const PET = petConfig.petSize;
/** What the app's tab bar takes. */
const BAR = 80;
const REACH = 8;
const SNAP = petConfig.edgeSnapThreshold;
const VISIBLE = petConfig.edgeVisibleSize;
export const HALF = PET * petConfig.peekHalfFaceRatio;

const clamp = (value: number, least: number, most: number) => Math.max(least, Math.min(most, value));

export const startPlace = ({ width, height, top, bottom }: Field): Place => ({
  x: width - PET - 12,
  y: top + 0.45 * (height - top - bottom),
});

/** The place, as far as a finger takes Velmo. */
export const withinReach = ({ width, height, top, bottom }: Field, { x, y }: Place): Place => ({
  x: clamp(x, REACH - PET, width - REACH),
  y: clamp(y, top + 50, height - bottom - BAR - REACH),
});

/** Where Velmo comes to rest when she is let go at this place. */
export function dropAt({ width, height, top, bottom }: Field, { x, y }: Place): { edge: PetEdge; place: Place } {
  const floor = height - bottom - BAR;
  if (y < top + SNAP + 60) return { edge: "top", place: { x, y: top + 60 - PET + VISIBLE } };
  if (y > floor - PET - SNAP) return { edge: "bottom", place: { x, y: floor - VISIBLE } };
  if (x < SNAP) return { edge: "left", place: { x: VISIBLE - PET, y } };
  if (x > width - PET - SNAP) return { edge: "right", place: { x: width - VISIBLE, y } };
  return { edge: "none", place: { x, y } };
}

export function restAt({ width, height }: Field, { x, y }: Place): Rest {
  const isRight = x + PET / 2 > width / 2;
  const isLow = y + PET / 2 > height / 2;
  return { x: isRight ? width - x : x, y: isLow ? height - y : y, isRight, isLow };
}

/** A window that has shrunk must not leave her outside. */
export function placeOf({ width, height, bottom }: Field, { x, y, isRight, isLow }: Rest): Place {
  return {
    x: Math.min(isRight ? width - x : x, width - REACH),
    y: Math.min(isLow ? height - y : y, height - bottom - BAR - REACH),
  };
}

/** `chance`, from 0 to 1, decides the height at a side. */
export function peekPlace({ width, height, top, bottom }: Field, corner: PeekCorner, chance: number): Place {
  const y = top + (height - top - bottom) * (0.3 + 0.32 * chance);
  switch (corner) {
    case "left":
      return { x: 6 - HALF, y };
    case "right":
      return { x: width - HALF - 6, y };
    case "top":
      return { x: 0.62 * width, y: top + 52 - HALF };
    case "bottom":
      return { x: 0.06 * width, y: height - bottom - BAR - HALF - 4 };
  }
}
