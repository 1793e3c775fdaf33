/*
 * Checks the geometry of the vital curve and its time labels with numbers that can be worked out
 * by hand.
 */
import { expect, it } from "vitest";
import { curveThrough, placeValues, timeLabels } from "./vitalCurve";

it("keeps each value at the place of its time and joins what lies beside a gap", () => {
  const places = placeValues([0, 60, 0, 70, 0]);
  expect(places.map(({ x }) => x)).toEqual([109, 255]);
  expect(curveThrough(places)).toMatch(/^M109 [\d.]+C145.5 [\d.]+ 218.5 [\d.]+ 255 [\d.]+$/);
  expect([placeValues([0, 0]), curveThrough([])]).toEqual([[], ""]);
  // A lone value sits halfway: x is 36 + 292 / 2 = 182, and with 2 spare on either side y is 96 -
  // 2 / 4 * 86 = 53.
  expect(placeValues([36.5])).toEqual([{ x: 182, y: 53 }]);
});

it("names five times of a day, and none of a day that has no beginning", () => {
  const midnight = Date.parse("2026-06-08T00:00+08:00");
  expect(timeLabels(48, midnight, 30).map(({ text }) => text)).toEqual(["00:00", "05:00", "10:00", "15:00", "20:00"]);
  expect(timeLabels(48, 0, 30)).toEqual([]);
});
