export interface Point {
  x: number;
  y: number;
}

export interface ViewBoxLayout {
  scale: number;
  offsetX: number;
  offsetY: number;
}

/** The units in which the body and the way of the light are drawn. */
export const SCAN_VIEWBOX = { width: 100, height: 150 } as const;

/** The drawing fitted inside a box and centred in it. */
export function containViewBoxLayout(width: number, height: number): ViewBoxLayout {
  const scale = Math.min(width / SCAN_VIEWBOX.width, height / SCAN_VIEWBOX.height);
  return {
    scale,
    offsetX: (width - SCAN_VIEWBOX.width * scale) / 2,
    offsetY: (height - SCAN_VIEWBOX.height * scale) / 2,
  };
}

export function touchToViewBox(touchX: number, touchY: number, width: number, height: number): Point {
  const { scale, offsetX, offsetY } = containViewBoxLayout(width, height);
  const divisor = Math.max(scale, 0.0001);
  return { x: (touchX - offsetX) / divisor, y: (touchY - offsetY) / divisor };
}

export const viewBoxDistanceToPx = (dx: number, dy: number, width: number, height: number): number =>
  Math.hypot(dx, dy) * containViewBoxLayout(width, height).scale;
