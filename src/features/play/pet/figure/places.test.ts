/*
 * Checks where Velmo comes to rest, how far she can be carried and how her place follows a changed
 * window.
 */
import { expect, it } from "vitest";
import { dropAt, type Field, placeOf, restAt, startPlace, withinReach } from "./places";

const PHONE: Field = { width: 390, height: 844, top: 0, bottom: 0 };
/** With a notch and a home bar. */
const TALL: Field = { width: 390, height: 844, top: 47, bottom: 34 };

// Several rows sit on either side of a threshold: y 89 is still top, 90 no longer; x 313 is right,
// 312 not yet.
it.each([
  [PHONE, [350, 89], "top", [350, 32]],
  [PHONE, [10, 90], "left", [-28, 90]],
  [PHONE, [10, 686], "left", [-28, 686]],
  [PHONE, [10, 687], "bottom", [10, 744]],
  [PHONE, [30, 300], "none", [30, 300]],
  [PHONE, [312, 300], "none", [312, 300]],
  [PHONE, [313, 300], "right", [370, 300]],
  [TALL, [200, 136], "top", [200, 79]],
  [TALL, [200, 653], "bottom", [200, 710]],
] as const)("on %o, let go at %o, she rests at the edge %s at %o", (field, [x, y], edge, [toX, toY]) => {
  expect(dropAt(field, { x, y })).toEqual({ edge, place: { x: toX, y: toY } });
});

it("is never carried out of reach, and keeps to her side when the window changes", () => {
  expect(withinReach(TALL, { x: -500, y: 0 })).toEqual({ x: -40, y: 97 });
  expect(withinReach(TALL, { x: 500, y: 900 })).toEqual({ x: 382, y: 722 });
  const unfolded = { ...PHONE, width: 800, height: 700 };
  // Kept as 20 from the right and 100 from the bottom: 800 − 20 = 780, 700 − 100 = 600.
  expect(placeOf(unfolded, restAt(PHONE, { x: 370, y: 744 }))).toEqual({ x: 780, y: 600 });
  expect(placeOf(unfolded, restAt(PHONE, { x: -28, y: 100 }))).toEqual({ x: -28, y: 100 });
  // 379.8 from the top would lie below a window 360 high, so it is capped at 360 − 80 − 8 = 272.
  expect(placeOf({ ...PHONE, height: 360 }, restAt(PHONE, startPlace(PHONE)))).toEqual({ x: 330, y: 272 });
});
