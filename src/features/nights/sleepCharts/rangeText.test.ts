/*
 * Pins the spoken summary of a curve: gaps and zeros are skipped, and figures are rounded to one
 * decimal.
 */
import { expect, it } from "vitest";
import { rangeText } from "./rangeText";

it.each([
  [[52, 0, 88.04, undefined, 62], "心率最低 52bpm，最高 88bpm，最后 62bpm"],
  [[36.25], "心率最低 36.3bpm，最高 36.3bpm，最后 36.3bpm"],
  [[0, undefined], "心率没有记录"],
])("tells %j in words", (values, text) => expect(rangeText("心率", values, "bpm")).toBe(text));
