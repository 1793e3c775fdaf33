/*
 * Tries each vital just outside and on its limits: wrong values must vanish, right ones stay,
 * rounded where whole numbers are kept (72.6 becomes 73).
 */
import { expect, it } from "vitest";
import { hasSessionVital, sessionVitals } from "./vitals";

it.each([
  ["heartRate", [255, 0, 29, 221, Number.NaN], [30, 220, 72.6], [30, 220, 73]],
  ["spo2", [69, 101, 255], [70, 100], [70, 100]],
  ["hrv", [0, 255, 401], [1, 400], [1, 400]],
  ["temperature", [29.9, 45.1], [36.55, 45], [36.55, 45]],
  ["breathRate", [0, -1], [14.5], [14.5]],
])("counts a %s only where a body can have it", (name, wrong, right, read) => {
  // The cast only satisfies the compiler; the row's own name is read.
  const readOf = (value: number) => sessionVitals({ [name]: value })[name as "heartRate"];
  expect(wrong.map(readOf)).toEqual(wrong.map(() => undefined));
  expect(right.map(readOf)).toEqual(read);
  expect(hasSessionVital(sessionVitals({ [name]: wrong[0] }))).toBe(false);
});
