import { IB_AIRBAG_ZONES } from "../qel/commandTables";
import type { PhotoMarker } from "./types";

const marker = (id: string, x: number, y: number, side: PhotoMarker["side"]): PhotoMarker => ({ id, x, y, side });

export const ISWB_MARKERS: readonly PhotoMarker[] = [
  marker("leftBed", 0.32, 0.24, "left"),
  marker("rightBed", 0.68, 0.22, "right"),
  marker("leftPa", 0.32, 0.52, "left"),
  marker("rightPa", 0.68, 0.52, "right"),
];

/** Shoulder, waist, hip and leg, on either side. */
const ZONE_HEIGHTS = [0.4, 0.51, 0.64, 0.8];
const ZONES_A_SIDE = ZONE_HEIGHTS.length;

/** Where each airbag lies on the picture. */
export const IB_ZONE_ANCHOR: Readonly<Record<string, Omit<PhotoMarker, "id">>> = Object.fromEntries(
  IB_AIRBAG_ZONES.map(({ num }) => {
    const isLeft = num <= ZONES_A_SIDE;
    const y = ZONE_HEIGHTS[(num - 1) % ZONES_A_SIDE] ?? 0;
    return [String(num), { x: isLeft ? 0.34 : 0.66, y, side: isLeft ? "left" : "right" }];
  }),
);

/** The zone and the one that faces it; the shoulders for a zone that there isn't. */
export function ibZonePair(zone: string) {
  const known = IB_AIRBAG_ZONES.find(({ num }) => num === Number(zone))?.num ?? 1;
  const left = known > ZONES_A_SIDE ? known - ZONES_A_SIDE : known;
  return { leftZone: String(left), rightZone: String(left + ZONES_A_SIDE) };
}

export const ibZoneLabel = (zone: string): string =>
  IB_AIRBAG_ZONES.find(({ num }) => String(num) === zone)?.label ?? "气囊";

export function ibPhotoMarkers(zone: string): PhotoMarker[] {
  const { leftZone, rightZone } = ibZonePair(zone);
  const anchor = (num: string) => IB_ZONE_ANCHOR[num] ?? { x: 0, y: 0, side: "left" as const };
  return [
    marker("leftHead", 0.38, 0.16, "left"),
    marker("rightHead", 0.62, 0.16, "right"),
    { id: "leftPa", ...anchor(leftZone) },
    { id: "rightPa", ...anchor(rightZone) },
    marker("leftBed", 0.35, 0.58, "left"),
    marker("rightBed", 0.65, 0.58, "right"),
  ];
}

interface ChipLayoutOptions {
  /** The height of one chip. */
  chipH?: number;
  gap?: number;
  /** Where the left chips may begin: the state of the link stands above them. */
  leftMin?: number;
}

const EDGE = 8;
/** From the top of a chip to its line. */
const LINE_DROP = 22;

/** The top of each marker's chip: level with its marker where there is room, never over another one. */
export function layoutChipTops(
  markers: readonly PhotoMarker[],
  height: number,
  { chipH = 54, gap = 6, leftMin = 48 }: ChipLayoutOptions = {},
): Map<string, number> {
  const tops = new Map<string, number>();
  for (const side of ["left", "right"] as const) {
    const column = markers.filter((entry) => entry.side === side).sort((a, b) => a.y - b.y);
    const floor = side === "left" ? leftMin : EDGE;
    const lowest = Math.max(floor, height - chipH - EDGE);
    let cursor = floor;
    const wanted = column.map(({ y }) => {
      const top = Math.max(cursor, Math.min(lowest, y * height - LINE_DROP));
      cursor = top + chipH + gap;
      return top;
    });
    const overflow = Math.max(0, (wanted.at(-1) ?? 0) + chipH + EDGE - height);
    // What doesn't fit runs past the bottom, not over the top.
    const shift = Math.max(-overflow, floor - (wanted[0] ?? floor));
    column.forEach(({ id }, index) => void tops.set(id, (wanted[index] ?? 0) + shift));
  }
  return tops;
}
