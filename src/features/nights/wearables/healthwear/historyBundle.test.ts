/*
 * Pins down how loosely shaped band data is read, and how the newest night is put together from a
 * summary and its list of nights.
 */
import { expect, it } from "vitest";
import { newestNight, parseHistoryBundle } from "./historyBundle";

const night = { totalMinutes: 400, deepMinutes: 90, startTimeMs: 1000, endTimeMs: 2000 };

// A top-level null lets `latest` fill in, and a 0 is kept as a value. In a curve, text that is no
// number is dropped while null becomes 0, so [60, "61", "x", null] gives [60, 61, 0].
it.each<[string, unknown, object]>([
  [
    "a value that stands in the wrong place",
    { heartRate: null, latest: { heartRate: "72", steps: 0 } },
    { heartRate: 72, steps: 0 },
  ],
  ["a battery only where it belongs", { latest: { battery: 50 } }, { battery: undefined }],
  [
    "curves in whatever form",
    { trends: { hrv: { values: [60, "61", "x", null], timestamps: {} }, spo2: "97" } },
    { trends: { hrv: { values: [60, 61, 0], timestamps: [] } } },
  ],
  [
    "no curves and no workouts",
    { trends: [], workoutHistory: "none" },
    { trends: undefined, workoutHistory: undefined },
  ],
  ["nothing", null, {}],
])("reads %s", (_name, raw, told) => {
  // Only the fields named in the case are compared; one named as undefined must have no value.
  expect(parseHistoryBundle(raw)).toMatchObject(told);
});

// In the second case the entry that ends at 3000 is the latest, but has no sleep in it, so the
// night that ends at 2000 is taken.
it.each<[string, object, object | null]>([
  [
    "with the times that only the list has",
    { totalMinutes: 400, sleepHistory: [{ ...night, endTimeMs: 1 }, night] },
    { totalMinutes: 400, startTimeMs: 1000, endTimeMs: 2000 },
  ],
  ["from the list alone", { totalMinutes: 0, sleepHistory: [{ totalMinutes: 0, endTimeMs: 3000 }, night] }, night],
  ["or none", { sleepHistory: [{ totalMinutes: 0 }] }, null],
])("tells the newest night %s", (_name, told, newest) => {
  expect(newestNight(parseHistoryBundle(told))).toEqual(newest && expect.objectContaining(newest));
});
