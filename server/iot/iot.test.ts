/*
 * Checks the simulated beds without going through HTTP: what commands change, when a bed last
 * reported, and how a night grows with the clock. Each test opens its own store or works on pure
 * functions, so the tests share no state and can run in any order.
 */
import { expect, it } from "vitest";
import { DAY_MS, MINUTE_MS } from "@/core/time";
import type { QelProductKey } from "@/features/nights/beds/qelCatalog";
import { setServerClock } from "../clock";
import { openStore } from "../store";
import { type Bed, changeBed, findBed, lastReportOf } from "./bed";
import { obey } from "./commands";
import { settingsOf } from "./messages";
import { epochsOf, summaryOf } from "./night";

/**
 * A bed that the store doesn't know has no settings of its own, so the expected values below build
 * on the factory's.
 */
const bedOf = (productKey: QelProductKey) => findBed(openStore(undefined), "SNDEMO0001", productKey);

// The last column holds just the settings worth checking, or null where the bed must refuse: a
// pressure that is missing, or a motor that qel_ip has no service for.
it.each<[QelProductKey, string, object, object | null]>([
  ["qel_ip", "setPressure", { num: 1, pressure: 1800 }, { pressureLeft: 1500, pressureRight: 1800 }],
  ["qel_ip", "setAiSleep", { sleepStall: 2, duration: 10, sleepLowTime: 3, sleepHeightTime: 4 }, { sleepHighTime: 4 }],
  ["qel_ip", "stopMorning", { enable: 1 }, { workMode: 0 }],
  ["qel_ip", "setPressure", { num: 1 }, null],
  ["qel_ip", "setMotor", { num: 1, height: 50 }, null],
  ["qel_iswb", "setPressure", { num: 1, pressure: 1800 }, { pressureLeft: 1800, pressureRight: 2000 }],
  ["qel_iswb", "setHeat", { bedSide: 1, enable: 1, level: 2 }, { heatData: [0, 24, 1, 1, 38, 2] }],
  ["qel_ib", "setAirbagsMode", { bedSide: 1, mode: 3, duration: 20 }, { airbagsMode: [0, 0, 3, 20] }],
  ["qel_ib", "setMotor", { num: 3, height: 900 }, { motorHeight: [0, 0, 900] }],
  [
    "qel_ib",
    "setRegularTime",
    { weekDayTime: [1, 0, 0, 0, 0, 0, 1, 6, 45], enable: 1, bedSide: 1 },
    { RightRegularTime: [1, 0, 0, 0, 0, 0, 1, 6, 45, 1] },
  ],
])("has a %s obey %s", (productKey, service, sent, expected) => {
  const bed = bedOf(productKey);
  const change = obey(bed, service, { ...sent });
  if (expected) expect(settingsOf({ ...bed, ...change })).toMatchObject(expected);
  else expect(change).toBeNull();
});

it("reports by the minute while it is on, and out of turn when something changes", () => {
  const store = openStore(undefined);
  // Sets the bed's clock to the given time of day and asks for its last report. Only a call with a
  // change writes to the store; a plain reading uses a copy, since `changeBed` would itself count
  // as a report.
  const at = (text: string, change: Partial<Bed> = {}) => {
    const clockMs = Date.parse(`2026-06-08T${text}+08:00`) - Date.now();
    const bed = findBed(store, "SNDEMO0001");
    return lastReportOf(
      store,
      Object.keys(change).length ? changeBed(store, bed, { clockMs, ...change }) : { ...bed, clockMs },
    );
  };
  // Rounded down, because some milliseconds pass between setting the clock and reading it.
  const seconds = (time: number) => Math.floor(time / 1000) % 60;
  // The snoring is told at once, at second 10. By 23:01:30 the report of the full minute,
  // 23:01:00, is the later one.
  expect([at("23:00:10", { isSnoring: true }), at("23:01:30")].map(seconds)).toEqual([10, 0]);
  const last = at("23:01:40", { isOn: false });
  // Switching off is the last thing told, so nineteen minutes later the answer is still that very
  // moment.
  expect([seconds(last), at("23:20:00")]).toEqual([40, last]);
});

it("goes by its server's time, wherever that was moved", () => {
  const store = openStore(undefined);
  const tomorrow = Date.now() + DAY_MS;
  setServerClock(store, tomorrow);
  expect(Math.abs(lastReportOf(store, findBed(store, "SNDEMO0001")) - tomorrow)).toBeLessThan(2 * MINUTE_MS);
});

it("goes on with a night as its clock does", () => {
  const until = (time: string) => summaryOf("2026-06-08", Date.parse(`${time}+08:00`));
  // The sleeper lies down at 22:45 and falls asleep at 23:02: at 22:50 there is no sleep to sum
  // up, and at 00:02 it is exactly 60 minutes.
  const [evening, midnight, morning] = ["2026-06-07T22:50", "2026-06-08T00:02", "2026-06-08T09:00"].map(until);
  expect([evening, midnight?.durationMinutes, morning?.awakenings]).toEqual([null, 60, 2]);
  const { durationMinutes = 0, awakeMinutes = 0 } = morning ?? {};
  // Two epochs make a minute, and each counts as either asleep or awake.
  expect(epochsOf("2026-06-08", Date.now()).length / 2).toBe(durationMinutes + awakeMinutes);
});
