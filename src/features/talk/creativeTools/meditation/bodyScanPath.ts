/*
 * Turns a table of body parts into a curve, and elapsed time into a point on it with the words
 * that belong there. The tables are computed once on load, and their order matters: rows give
 * segments, segments give lengths, lengths give each station's share t, and stations give the
 * timed legs. scanPathState then spends the elapsed time leg by leg and pause by pause. Whether
 * the light should wait for a finger is a separate question, answered from state the caller keeps.
 */
import { ease } from "./breathTimeline";
import type { Point } from "./viewBox";

export interface ScanStation extends Point {
  id: string;
  label: string;
  cue: string;
  /**
   * The rest after arriving here; 0 lets the light walk straight on.
   */
  pauseMs: number;
  /** Where the part of the body stands on the whole curve, 0 to 1. */
  t: number;
}

export interface ScanPathState extends Point {
  label: string;
  stationId: string;
  cue: string | null;
  inPause: boolean;
  done: boolean;
  progress: number;
}

export const FOLLOW_RADIUS_PX = 56;
export const WAIT_RADIUS_PX = 80;
export const SCAN_INTRO_MS = 3000;
export const SCAN_OUTRO_MS = 2800;
export const SCAN_WAIT_HINT_MS = 4000;

const LENGTH_SAMPLES = 16;
const MIN_LENGTH = 0.01;
const MIN_WALK_MS = 1000;
/** The next part is named when the light has come this far towards it. */
const NAMES_NEXT_FROM = 0.4;

type Row = [id: string, label: string, x: number, y: number, pauseMs: number, cue: string];

/** The light's way: up one leg, out to the shoulder, along the middle line to the crown, and down to the chest. */
const ROWS: readonly Row[] = [
  ["toes-l", "脚趾", 34.9, 139.5, 0, "脚趾轻轻松开，不用绷着。"],
  ["soles", "脚底", 37.2, 132, 0, "脚底沉一沉，交给床。"],
  ["calves", "小腿", 37.6, 120, 0, "小腿放松，把力气卸下来。"],
  ["knees", "膝盖", 38.7, 105, 0, "膝盖不用撑着，软下来。"],
  ["thighs", "大腿", 40.8, 87, 0, "大腿沉下去，不用夹紧。"],
  ["belly", "腰腹", 46, 63, 0, "腰和肚子跟着呼吸，慢慢软下来。"],
  ["shoulders", "肩膀", 35, 36, 2800, "肩膀可以放下，不用扛着。"],
  ["chest", "胸口", 49.2, 48, 0, "胸口松开，气慢慢走。"],
  ["crown", "头顶", 49.2, 9, 0, "头顶轻轻打开，不用用力。"],
  ["jaw", "下颌", 49.2, 21, 2800, "牙关松开，下颌可以放下。"],
  ["rest", "胸口", 49.2, 48, 1400, "光停在胸口，整个人歇一会。"],
];

/** Start, two control points, end. */
export type CurveSegment = readonly [Point, Point, Point, Point];

const between = (a: Point, b: Point, part: number): Point => ({
  x: a.x + (b.x - a.x) * part,
  y: a.y + (b.y - a.y) * part,
});

/**
 * slice(1) shifts the index, so ROWS[index] is the row before: eleven rows give ten segments.
 * Control points at the thirds make each cubic a straight line run at even speed, so t on a
 * segment is also the share of its length.
 */
export const BODY_CURVE_SEGMENTS: readonly CurveSegment[] = ROWS.slice(1).map(([, , x, y], index) => {
  const [, , fromX, fromY] = ROWS[index]!;
  const from = { x: fromX, y: fromY };
  const to = { x, y };
  return [from, between(from, to, 1 / 3), between(from, to, 2 / 3), to];
});

function pointOnSegment([a, b, c, d]: CurveSegment, t: number): Point {
  const rest = 1 - t;
  const mix = (axis: keyof Point) =>
    rest ** 3 * a[axis] + 3 * rest ** 2 * t * b[axis] + 3 * rest * t ** 2 * c[axis] + t ** 3 * d[axis];
  return { x: mix("x"), y: mix("y") };
}

export function segmentLength(segment: CurveSegment): number {
  let length = 0;
  let last = segment[0];
  for (let step = 1; step <= LENGTH_SAMPLES; step += 1) {
    const next = pointOnSegment(segment, step / LENGTH_SAMPLES);
    length += Math.hypot(next.x - last.x, next.y - last.y);
    last = next;
  }
  // Two equal places would measure 0, and pointOnBodyCurve divides by this length.
  return Math.max(MIN_LENGTH, length);
}

const LENGTHS = BODY_CURVE_SEGMENTS.map(segmentLength);
const sum = (numbers: readonly number[]) => numbers.reduce((total, number) => total + number, 0);
const CURVE_LENGTH = sum(LENGTHS);

export function pointOnBodyCurve(t: number): Point {
  let rest = Math.min(1, Math.max(0, t)) * CURVE_LENGTH;
  for (const [index, segment] of BODY_CURVE_SEGMENTS.entries()) {
    const length = LENGTHS[index]!;
    if (rest <= length) return pointOnSegment(segment, rest / length);
    rest -= length;
  }
  // Rounding in the subtractions can leave a trace beyond the last length; it belongs to the end
  // of the curve.
  return BODY_CURVE_SEGMENTS.at(-1)![3];
}

export function bodyCurvePathD(): string {
  const { x, y } = BODY_CURVE_SEGMENTS[0]![0];
  const curves = BODY_CURVE_SEGMENTS.map(
    ([, ...points]) => ` C ${points.map((point) => `${point.x} ${point.y}`).join(" ")}`,
  );
  return `M ${x} ${y}${curves.join("")}`;
}

export const BODY_CURVE_PATH_D = bodyCurvePathD();

export const SCAN_STATIONS: readonly ScanStation[] = ROWS.map(([id, label, , , pauseMs, cue], index) => {
  // The first station sums an empty slice and gets 0. The shoulders, in the seventh row, get the
  // first six lengths out of ten, about 0.525 of the way.
  const t = sum(LENGTHS.slice(0, index)) / CURVE_LENGTH;
  return { id, label, cue, pauseMs, t, ...pointOnBodyCurve(t) };
});

export const scanPauseTotalMs = (): number => sum(SCAN_STATIONS.map(({ pauseMs }) => pauseMs));

const FIRST = SCAN_STATIONS[0]!;
const LAST = SCAN_STATIONS.at(-1)!;

const LEGS = SCAN_STATIONS.slice(1).map((to, index) => {
  const from = SCAN_STATIONS[index]!;
  return { from, to, distance: Math.max(MIN_LENGTH, Math.hypot(to.x - from.x, to.y - from.y)) };
});
const WALK_DISTANCE = sum(LEGS.map(({ distance }) => distance));

const at = ({ id, label, cue }: ScanStation, { x, y }: Point, progress: number, inPause = false): ScanPathState => ({
  x,
  y,
  label,
  stationId: id,
  cue,
  inPause,
  done: false,
  progress,
});

/** Where the light is and what it says there; the length holds the pauses and the way between them. */
export function scanPathState(elapsedMs: number, sessionLengthMs: number): ScanPathState {
  const pauseTotalMs = scanPauseTotalMs();
  // The pauses take 2800 + 2800 + 1400 = 7000 ms, so a session shorter than 8000 ms is stretched
  // to that. Without it walkMs could be zero or negative.
  const totalMs = Math.max(sessionLengthMs, pauseTotalMs + MIN_WALK_MS);
  const end = { ...at(LAST, LAST, 1, true), done: true };
  if (elapsedMs >= totalMs) return end;
  if (elapsedMs <= 0) return at(FIRST, FIRST, 0);

  const walkMs = totalMs - pauseTotalMs;
  const progress = elapsedMs / totalMs;
  let rest = elapsedMs;
  for (const { from, to, distance } of LEGS) {
    // Walking time is shared out by distance. Five minutes leave 293,000 ms for walking, and the
    // first leg is about 0.0386 of the way, so it takes some 11.3 s.
    const legMs = (walkMs * distance) / WALK_DISTANCE;
    if (rest < legMs) {
      // Easing runs anew on each leg, so the light slows down into every station. The eased value
      // passes 0.4 after about 45% of the leg's time, and there the next name and cue take over.
      const eased = ease(rest / legMs);
      return at(eased < NAMES_NEXT_FROM ? from : to, pointOnBodyCurve(from.t + (to.t - from.t) * eased), progress);
    }
    rest -= legMs;
    if (rest < to.pauseMs) return at(to, to, progress, true);
    rest -= to.pauseMs;
  }
  // Only rounding can bring a moment before totalMs this far, as legs and pauses together fill the
  // whole session.
  return end;
}

export const isNearFirefly = (distancePx: number): boolean => distancePx <= FOLLOW_RADIUS_PX;

export interface FingerState {
  everFollowed: boolean;
  touching: boolean;
  distancePx: number | null;
}

/** The light walks by itself until a finger has once come close; from then on it goes no further than the finger. */
export function shouldWaitForFinger({ everFollowed, touching, distancePx }: FingerState): boolean {
  if (!everFollowed) return false;
  // A finger counts as near up to 56 px but holds the light back only beyond 80, so small drifts
  // around the inner edge don't make it stop and go.
  return !touching || distancePx === null || distancePx > WAIT_RADIUS_PX;
}
