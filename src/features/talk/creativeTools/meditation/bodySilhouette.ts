/** Half the width, and the height: one side of the body, from the neck down around arm and leg to the crotch. */
type Place = readonly [halfWidth: number, y: number];

const MIDDLE = 49.2;
const NECK: Place = [2.9, 22.4];
const CURVES: readonly (readonly [Place, Place, Place])[] = [
  [
    [2.9, 29.8],
    [7.4, 30],
    [12.2, 31.6],
  ],
  [
    [16, 32.9],
    [17.1, 37.4],
    [17.5, 42],
  ],
  [
    [18.2, 51],
    [21.6, 62],
    [22.9, 72],
  ],
  [
    [25.2, 78.5],
    [26.8, 87],
    [23.9, 87.2],
  ],
  [
    [21.9, 87.2],
    [21.3, 79.5],
    [20.3, 73],
  ],
  [
    [18.6, 64],
    [15.2, 56],
    [12.5, 43.6],
  ],
  [
    [11.7, 50],
    [9.5, 54.6],
    [9.4, 60],
  ],
  [
    [9.3, 67.4],
    [13.4, 72],
    [13.6, 84],
  ],
  [
    [13.7, 92],
    [12.5, 98],
    [12.9, 106],
  ],
  [
    [15.3, 115],
    [14, 123],
    [13.3, 131],
  ],
  [
    [14, 135.6],
    [18.6, 140.6],
    [14.8, 142],
  ],
  [
    [10.8, 142],
    [10.2, 136.5],
    [10.3, 131],
  ],
  [
    [7.4, 112],
    [7, 100],
    [0, 80],
  ],
];

const write = (side: 1 | -1, points: readonly Place[]) =>
  points.map(([halfWidth, y]) => `${Number((MIDDLE + side * halfWidth).toFixed(2))} ${y}`).join(" ");

const down = CURVES.map((points) => ` C ${write(-1, points)}`);
const up = CURVES.map(([first, second], index) => {
  const from = CURVES[index - 1]?.[2] ?? NECK;
  return ` C ${write(1, [second, first, from])}`;
}).reverse();

/** A standing body without its head, in the units of the scan. */
export const BODY_SILHOUETTE_D = `M ${write(-1, [NECK])}${down.join("")}${up.join("")} C ${write(1, [[1, 22.4]])} ${write(-1, [[1, 22.4], NECK])} Z`;
