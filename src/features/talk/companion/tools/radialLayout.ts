/** Where the middle of a circle stands on the screen, and how wide the circle and its nodes are. */
export interface RadialLayout {
  x: number;
  y: number;
  radius: number;
  nodeWidth: number;
}

export function layoutRadial(width: number, height: number): RadialLayout {
  const side = Math.min(width, height);
  return { x: width / 2, y: 0.38 * height, radius: Math.max(100, 0.22 * side), nodeWidth: Math.min(64, 0.09 * side) };
}

/** The first place is straight above the middle; the others follow clockwise. */
export function radialPlace({ x, y, radius, nodeWidth }: RadialLayout, index: number, count: number) {
  const angle = (index / count) * 2 * Math.PI - Math.PI / 2;
  return {
    left: x + radius * Math.cos(angle) - nodeWidth / 2,
    top: y + radius * Math.sin(angle) - 0.65 * nodeWidth,
  };
}
