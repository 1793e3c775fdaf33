import { pickOne } from "@/core/random";

const MINUTE_MS = 60_000;

/** Hours are the phone's own; lengths are in points, times in milliseconds unless the name says minutes. */
export const petConfig = {
  peekDayStartHour: 7,
  peekDayEndHour: 17,
  peekMaxDaily: 4,
  peekIntervalMin: 45,
  peekIntervalMax: 90,
  peekUnlockMinGapMin: 20,
  peekDuration: 4500,
  peekAnimDuration: 550,
  peekBubbleChance: 0.45,
  peekShortBubbleDuration: 2400,
  peekHalfFaceRatio: 0.52,
  blinkIntervalMin: 2000,
  blinkIntervalMax: 6000,
  breatheDuration: 3000,
  edgeSnapThreshold: 30,
  petSize: 48,
  edgeVisibleSize: 20,
  bubbleDuration: 3500,
} as const;

export type PeekCorner = "top" | "bottom" | "left" | "right";

const CORNERS: readonly PeekCorner[] = ["right", "right", "bottom", "bottom", "left", "top"];

export function isDaytimePeekWindow(date: Date = new Date()): boolean {
  const hour = date.getHours();
  return hour >= petConfig.peekDayStartHour && hour < petConfig.peekDayEndHour;
}

export const pickPeekCorner = (): PeekCorner => pickOne(CORNERS);

/** How long until the next peek may come; 0 for now. */
export const msUntilNextPeekSlot = (lastPeekAt: number): number =>
  Math.max(0, petConfig.peekIntervalMin * MINUTE_MS - (Date.now() - lastPeekAt));

export function randomPeekDelayMs(): number {
  const { peekIntervalMin, peekIntervalMax } = petConfig;
  return (peekIntervalMin + Math.random() * (peekIntervalMax - peekIntervalMin)) * MINUTE_MS;
}
