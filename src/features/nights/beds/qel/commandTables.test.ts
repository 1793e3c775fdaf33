/*
 * Compares the command tables' pure functions with literal results, edge values included.
 */
import { expect, it } from "vitest";
import {
  clampPressure,
  ibMotorInvokePlan,
  isQelAirbagMassageMode,
  parseIbRegular,
  qelAirbagModeLabel,
} from "./commandTables";

it("names airbag modes, and knows which of them massage", () => {
  // 0 has a name but is no massage, 5 deflates, and the unknown 9 is shown as its number.
  const modes = [undefined, 0, 3, 5, 9];
  expect(modes.map(qelAirbagModeLabel)).toEqual(["--", "无", "深睡", "抽气", "9"]);
  expect(modes.filter(isQelAirbagMassageMode)).toEqual([3]);
});

it("moves the heads of a bed before its leg", () => {
  const plan = (headR?: number, motors?: number) =>
    ibMotorInvokePlan({ head: 1350, headR, leg: 1550 }, motors).map(({ num, height }) => `${num}:${height}`);
  // Two motors drop the 900 of `headR`; a missing `headR` takes the head's 1350, and a missing
  // motor count gives the three-motor plan.
  expect([plan(900, 2), plan(undefined, 3), plan(), plan(900, 3)]).toEqual([
    ["1:1350", "2:1550"],
    ["1:1350", "3:1350", "2:1550"],
    ["1:1350", "3:1350", "2:1550"],
    ["1:1350", "3:900", "2:1550"],
  ]);
});

// In the second row `true` isn't 1, so that day stays off, 30:90 is limited to 23:59, and the
// missing tenth entry means disabled. Numbers given as text fall back to 7:00, and eight entries
// are too few.
it.each([
  [[1, 0, 0, 0, 0, 0, 1, 6, 45, 1], { days: [1, 0, 0, 0, 0, 0, 1], hour: 6, minute: 45, enable: true }],
  [[true, 0, 0, 0, 0, 0, 0, 30, 90], { days: [0, 0, 0, 0, 0, 0, 0], hour: 23, minute: 59, enable: false }],
  [[0, 0, 0, 0, 0, 0, 0, "6", "45", 1], expect.objectContaining({ hour: 7, minute: 0 })],
  [[0, 0, 0, 0, 0, 0, 0, 7], null],
  ["07:00", null],
])("reads the wake-up list %j", (list, expected) => {
  expect(parseIbRegular(list)).toEqual(expected);
});

it("keeps a pressure on its steps and within its limits", () => {
  // 1249 / 100 rounds to 12, 1250 / 100 to 13. 50 becomes 100 and is then raised to 850, which
  // needn't lie on a step.
  const cases = [
    [1249, 800, 8000],
    [1250, 800, 8000],
    [50, 850, 8000],
    [9000, 800, 7950],
    [3000, 1000, 8000, 200],
  ] as const;
  expect(cases.map(([value, least, most, step]) => clampPressure(value, least, most, step))).toEqual([
    1200, 1300, 850, 7950, 3000,
  ]);
});
