/*
 * Tests the figures and labels drawn from night facts: averages over nights, the name of a night's
 * source, and the guess for a night not yet recorded.
 */
import { expect, it } from "vitest";
import type { CbtiNightFact } from "../types";
import { expectedNightFact, nightFactSourceLabel, summarizeNightFacts } from "./nightFacts";

/**
 * An included diary night by default; `over` comes last and replaces any field.
 */
const fact = (metrics: CbtiNightFact["metrics"], over: Partial<CbtiNightFact> = {}): CbtiNightFact => ({
  ...{ nightDate: "2026-06-08", mode: "diary", state: "included", reason: null, source: null, metrics },
  ...over,
});

it("averages the nights that count, each figure over those that have it", () => {
  // Only the first two nights count. The third has more sleep than time in bed (401 of 400), and
  // the others are special, waiting or without figures. Efficiency is total sleep over total time
  // in bed, 660 / 880 = 0.75, not the mean of both nights' ratios.
  const summary = summarizeNightFacts([
    fact({ tibMin: 480, tstMin: 420, solMin: 20, wasoMin: 10 }),
    fact({ tibMin: 400, tstMin: 240, wasoMin: 40 }),
    fact({ tibMin: 400, tstMin: 401 }),
    fact({ tibMin: 400, tstMin: 300 }, { reason: "special_night" }),
    fact({ tibMin: 400, tstMin: 300 }, { state: "waiting" }),
    fact(null),
  ]);
  expect(summary).toEqual({
    ...{ validNights: 2, avgTibMin: 440, avgTstMin: 330, se: 0.75 },
    ...{ avgSolMin: 20, solSamples: 1, avgWasoMin: 25, wasoSamples: 2 },
  });
  expect(summarizeNightFacts([])).toMatchObject({ validNights: 0, avgTibMin: null, se: null, avgSolMin: null });
});

it.each([
  [{ mode: "diary", source: null }, "用户日记"],
  [{ mode: "device", source: null }, "设备待配置"],
  [{ mode: "device", source: { kind: "radar", role: "primary_vitals" } }, "生物雷达 · 主体征"],
  [{ mode: "device", source: { kind: "unknown", role: "primary_sleep" } }, "睡眠设备 · 主睡眠"],
] as const)("names where a night comes from", (source, label) => {
  expect(nightFactSourceLabel(source)).toBe(label);
});

it("expects a night to be recorded as the one before it", () => {
  const bed = { kind: "qel_ib", role: "primary_sleep" } as const;
  const known = [
    fact(null),
    fact({ tibMin: 480, tstMin: 420 }, { nightDate: "2026-06-09", mode: "device", source: bed }),
  ];
  // A recorded night is returned as it is. A later one takes mode and source from 9 June and
  // waits; before the first there is nothing to go by.
  expect(expectedNightFact(known, "2026-06-08")).toBe(known[0]);
  expect(expectedNightFact(known, "2026-06-10")).toMatchObject({ mode: "device", state: "waiting", source: bed });
  expect(expectedNightFact(known, "2026-06-07")).toBeUndefined();
});
