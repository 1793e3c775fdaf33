export interface Point {
  x: number;
  y: number;
}

export interface Frame extends Point {
  width: number;
  height: number;
}

/** So far beside the vessel a card still falls onto it. */
const MARGIN = 28;

export const isOnVessel = ({ x, y }: Point, frame: Frame | null): boolean =>
  frame !== null &&
  x >= frame.x - MARGIN &&
  x <= frame.x + frame.width + MARGIN &&
  y >= frame.y - MARGIN &&
  y <= frame.y + frame.height + MARGIN;
