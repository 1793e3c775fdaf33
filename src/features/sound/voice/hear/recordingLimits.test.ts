/*
 * Checks the helpers at their limits with tables of input and expected output; where the present
 * time matters, a fixed 1000 is passed, so no real clock is read.
 */
import { expect, it } from "vitest";
import {
  getRecordingDurationMs,
  isClearlyUncertainTranscript,
  isRecordingTooShort,
  meteringToLevel,
  recordingClockLabel,
  voiceDurationLabel,
} from "./recordingLimits";

it.each([
  [-5, "0:00"],
  [44_999, "0:44"],
  [45_000, "还可以说 10 秒"],
  [54_001, "还可以说 1 秒"],
  [56_000, "还可以说 0 秒"],
])("shows %i ms as %s", (elapsed, label) => expect(recordingClockLabel(elapsed)).toBe(label));

// -27.5 lies halfway up from -55: (-27.5 + 55) / 55 = 0.5.
it.each([
  [null, 0],
  [Number.NaN, 0],
  [-60, 0],
  [-27.5, 0.5],
  [3, 1],
])("lights the meter for %s dB to %s", (decibels, level) => expect(meteringToLevel(decibels)).toBe(level));

it.each([
  ["嗯嗯，啊。", true],
  ["好", true],
  ["。", true],
  ["", true],
  ["好的", false],
  ["嗯好的", false],
])("takes %j for doubtful: %s", (text, isDoubtful) => expect(isClearlyUncertainTranscript(text)).toBe(isDoubtful));

it("measures only what has begun", () => {
  expect([0, 2000, Number.NaN, 400].map((start) => getRecordingDurationMs(start, 1000))).toEqual([0, 0, 0, 600]);
  // A start at 721 has run 279 ms, one less than the minimum; 720 just reaches it.
  expect([721, 720, 0].map((start) => isRecordingTooShort(start, 1000))).toEqual([true, false, true]);
  expect([0, 400, 1500].map(voiceDurationLabel)).toEqual(["1″", "1″", "2″"]);
});
