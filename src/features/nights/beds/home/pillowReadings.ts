/*
 * Prepares what the view of a pillow shows over its picture: the tabs, the marked places, the
 * reading for each place, the place to stress and the height at which each reading stands. The ids
 * of the markers tie these together: the chips are keyed by them, the focus returns one of them,
 * and the tops are stored under them. Everything is computed from the arguments and constants, and
 * nothing is kept between calls.
 */
import { type QelNumbers, UNKNOWN } from "../qel/viewFields";
import type { PhotoMarker, ReadingChip } from "./types";
import { dash, presenceWord } from "./vitalValues";

export const PILLOW_TABS = [
  { id: "lastnight", label: "昨夜" },
  { id: "snore", label: "止鼾" },
  { id: "sleep", label: "助眠" },
  { id: "heat", label: "加热" },
  { id: "more", label: "更多" },
] as const;

/**
 * On each side the markers must run from top to bottom, since pillowChipTops stacks them in this
 * order without sorting.
 */
export const PILLOW_MARKERS: readonly PhotoMarker[] = [
  { id: "presence", x: 0.5, y: 0.22, side: "right" },
  { id: "left", x: 0.28, y: 0.5, side: "left" },
  { id: "right", x: 0.72, y: 0.48, side: "right" },
  { id: "heat", x: 0.5, y: 0.78, side: "left" },
];

/**
 * The index is the airbag's status. An unknown status is looked up as -1, which finds nothing, so
 * the chip names the side instead.
 */
const AIRBAG_STATES = ["停止", "充气", "放气"];
const isMoving = (state: number | undefined) => state === 1 || state === 2;

/** What the pillow is doing. */
export const pillowWork = ({ gasbagStatusLeft, gasbagStatusRight, heatingStatus }: QelNumbers) => ({
  left: isMoving(gasbagStatusLeft),
  right: isMoving(gasbagStatusRight),
  heat: heatingStatus === 1,
});

/** The one place that matters now. */
export function pillowFocus(tab: string, numbers: QelNumbers, inBed?: boolean): string {
  if (tab === "heat") return "heat";
  const { left, right } = pillowWork(numbers);
  // A moving right airbag wins over a moving left one. The left one wins over somebody lying
  // there, and is also the choice when nothing else applies.
  if (tab === "snore" || tab === "sleep" || right) return "right";
  return inBed && !left ? "presence" : "left";
}

export function pillowChips(numbers: QelNumbers, inBed?: boolean): Record<string, ReadingChip> {
  const { pressureLeft, pressureRight, gasbagStatusLeft, gasbagStatusRight, heatingTemp, heatingStatus } = numbers;
  const { heat } = pillowWork(numbers);
  // A status that was never told must not read as switched off.
  const heating = heatingStatus === undefined ? UNKNOWN : heat ? "开" : "关";
  return {
    presence: {
      label: "在枕",
      value: presenceWord(inBed === undefined ? undefined : Number(inBed), "有人", "离枕"),
      note: "中缝感应",
    },
    left: {
      label: "左气压",
      value: `${dash(pressureLeft)} Pa`,
      note: AIRBAG_STATES[gasbagStatusLeft ?? -1] ?? "左侧气囊",
    },
    right: {
      label: "右气压",
      value: `${dash(pressureRight)} Pa`,
      note: AIRBAG_STATES[gasbagStatusRight ?? -1] ?? "右侧气囊",
    },
    heat: {
      label: "加热",
      value: heatingTemp === undefined ? heating : `${heatingTemp}°C`,
      note: heatingStatus === undefined ? "加热区" : heat ? "加热中" : "未加热",
    },
  };
}

const LOWEST = 58;
const LINE_DROP = 22;
const GAP = 3;
/** How high a reading may stand: below the state of the link, or below the picture's edge. */
const FLOORS: Readonly<Record<string, number>> = { presence: 44 };
const FLOOR = 8;

/** The top of each reading: beside its marker, or just below the one above it. `heightOf` tells how high each is. */
export function pillowChipTops(height: number, heightOf: (id: string) => number): Map<string, number> {
  const tops = new Map<string, number>();
  const ends = { left: 0, right: 0 };
  for (const { id, y, side } of PILLOW_MARKERS) {
    const wanted = Math.max(FLOORS[id] ?? FLOOR, Math.min(height - LOWEST, y * height - LINE_DROP));
    // At a height of 200 with chips 54 high, the left chip stands at 78 and ends at 135 with the
    // gap; heat wants 134 and gets 135. On a low picture this can push a chip past the bottom
    // limit.
    const top = Math.max(ends[side], wanted);
    tops.set(id, top);
    ends[side] = top + heightOf(id) + GAP;
  }
  return tops;
}
