/**
 * Holds the launch screen's measures, mostly as shares of the screen, and works out the sizes of
 * mark and tagline from them.
 */
export const LAUNCH_LAYOUT = {
  ICON_WIDTH_RATIO: 0.352,
  ICON_PNG_FILL: 0.883,
  TAGLINE_FONT_RATIO: 0.055,
  STACK_GAP: 6,
  MAX_STACK_HEIGHT_RATIO: 0.42,
  MIN_DURATION_MS: 2000,
  SPLASH_IMAGE_WIDTH: 920,
  SPLASH_CANVAS_WIDTH: 1000,
  TAGLINE: "Velmo-AI改变睡眠",
  BG: "#0F1528",
} as const;

const { ICON_WIDTH_RATIO, ICON_PNG_FILL, TAGLINE_FONT_RATIO, STACK_GAP, MAX_STACK_HEIGHT_RATIO } = LAUNCH_LAYOUT;

export const launchTaglineFontSize = (width: number): number => Math.max(16, Math.round(width * TAGLINE_FONT_RATIO));

/** Mark and tagline together keep to their share of the screen's height. */
export function launchIconSize(width: number, height = 0): number {
  const size = Math.round(width * ICON_WIDTH_RATIO);
  if (height <= 0) return size;
  const taglineHeight = Math.round(launchTaglineFontSize(width) * 1.2);
  // At 800 by 360 the mark would be 282, but 151 - 6 - 53 leaves room for 92.
  const room = Math.round(height * MAX_STACK_HEIGHT_RATIO) - STACK_GAP - taglineHeight;
  // With no room left the full size is used, never zero or less.
  return room > 0 ? Math.min(size, room) : size;
}

/**
 * The box is larger than the mark: at width 390 it is 155 for a mark of 137. Height doesn't limit
 * it.
 */
export const launchIconPngBoxSize = (width: number): number => Math.round((width * ICON_WIDTH_RATIO) / ICON_PNG_FILL);
