import { GARDEN_PLOT_MAX } from "./constants";

/** Fractions of the garden picture's width and height; it is painted to fit. */
export interface GardenPlace {
  readonly x: number;
  readonly y: number;
}

export const GARDEN_PLOT_LAYOUT: readonly GardenPlace[] = [
  { x: 0.419, y: 0.445 },
  { x: 0.581, y: 0.446 },
  { x: 0.322, y: 0.498 },
  { x: 0.499, y: 0.498 },
  { x: 0.673, y: 0.498 },
  { x: 0.419, y: 0.552 },
  { x: 0.582, y: 0.552 },
];

const FIRST_SLOT: GardenPlace = { x: 0.5, y: 0.412 };
export const GARDEN_PEST_SLOTS: readonly GardenPlace[] = [
  FIRST_SLOT,
  { x: 0.286, y: 0.498 },
  { x: 0.714, y: 0.498 },
  { x: 0.392, y: 0.578 },
  { x: 0.608, y: 0.578 },
  { x: 0.5, y: 0.592 },
];
export const GARDEN_PEST_SLOT_MAX = GARDEN_PEST_SLOTS.length;
/** The pest that is being slashed. */
export const GARDEN_PEST_SLASH_SIZE = 66;

export const PLOTS: readonly number[] = Array.from({ length: GARDEN_PLOT_MAX }, (_, index) => index);
export const isPlot = (index: unknown): index is number => PLOTS.includes(index as number);

export const pestSlotPos = (slot: number): GardenPlace => GARDEN_PEST_SLOTS[slot] ?? FIRST_SLOT;

/** Of two equally near plots the first one. */
function nearestTo({ x, y }: GardenPlace, plots: readonly number[], width = 1, height = 1): number | undefined {
  const distance = (plot: number) => {
    const place = GARDEN_PLOT_LAYOUT[plot];
    return place ? ((place.x - x) * width) ** 2 + ((place.y - y) * height) ** 2 : Number.POSITIVE_INFINITY;
  };
  const [first, ...others] = plots;
  return others.reduce((best, plot) => (distance(plot) < distance(best as number) ? plot : best), first);
}

/** The plot nearest to a pest, as the fractions lie, whatever the picture's shape. */
export const nearestPlotIndex = (slot: number, plots: readonly number[]): number | undefined =>
  nearestTo(pestSlotPos(slot), plots);

const WIDEST_FIELD = 96;

/** How large a plot's field for the finger is: it ends before the middle of the next plot. */
export function plotField(viewWidth: number, viewHeight: number): number {
  const gaps = GARDEN_PLOT_LAYOUT.flatMap((one, index) =>
    GARDEN_PLOT_LAYOUT.slice(index + 1).map((other) =>
      Math.max(Math.abs(one.x - other.x) * viewWidth, Math.abs(one.y - other.y) * viewHeight),
    ),
  );
  return Math.min(WIDEST_FIELD, 2 * Math.floor(Math.min(...gaps) - 1));
}

/** The fields lie one over the other: whose a touch is, is decided by the finger's place. */
export const touchedPlot = (x: number, y: number, viewWidth: number, viewHeight: number): number =>
  nearestTo({ x: x / viewWidth, y: y / viewHeight }, PLOTS, viewWidth, viewHeight) ?? 0;

const LABEL_HEIGHT = 16;
const FAR_BELOW = 0.45;
const NEAR_FROM = 0.54;

export interface PestBox {
  left: number;
  top: number;
  width: number;
  height: number;
  /** Nearer pests cover those farther away. */
  layer: number;
  /** The sprite's width and height. */
  size: number;
}

export function pestLayerBox(slot: number, viewWidth: number, viewHeight: number, isSelected: boolean): PestBox {
  const { x, y } = pestSlotPos(slot);
  const idleSize = y < FAR_BELOW ? 28 : y < NEAR_FROM ? 32 : 36;
  const size = isSelected ? GARDEN_PEST_SLASH_SIZE : idleSize;
  const width = isSelected ? 108 : 76;
  const body = isSelected ? 108 : Math.max(44, size + 12);
  return {
    left: x * viewWidth - width / 2,
    top: y * viewHeight - body + 8,
    width,
    // What is being slashed has no label.
    height: isSelected ? body : body + LABEL_HEIGHT,
    layer: isSelected ? 18 : y < NEAR_FROM ? 4 : 5,
    size,
  };
}
