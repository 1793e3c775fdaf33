/*
 * Checks how a bed's messages are judged: whether one tells of the bed's state, whether its time
 * is recent enough, and both together for a reading. Ages are reckoned from the fixed `NOW`, which
 * is handed in, so the results don't hang on the real clock. The last test covers the merge of an
 * older state with newer news of the set-up.
 */
import { expect, it } from "vitest";
import { isQelRealtimeFresh, isQelSensorLive, preferQelRealtimeLatest, qelPayloadHasRealtime } from "./liveness";

const NOW = Date.parse("2026-06-08T23:00:00+08:00");
const iso = (ageMs: number) => new Date(NOW - ageMs).toISOString();

it("takes a report for fresh from a minute ahead to two minutes ago", () => {
  const isFresh = (time: unknown) => isQelRealtimeFresh(time, NOW);
  expect([NOW - 120_000, iso(120_000), NOW + 60_000].map(isFresh)).toEqual([true, true, true]);
  // One millisecond past either limit is already too much. A text that is no date parses to NaN,
  // which fails both comparisons.
  expect([NOW - 120_001, iso(-60_001), "", "soon", undefined, true].filter(isFresh)).toEqual([]);
});

it.each<[boolean, unknown]>([
  [true, { params: { pressureLeft: 0 } }],
  [true, { payload: { deviceStatus: {} } }],
  [true, { HR: [] }],
  [false, { params: { snoreStatus: 1 } }],
  [false, { params: { deviceStatus: [] } }],
  [false, { params: { HR: "60" } }],
  [false, { params: { firmwareVer: "1", characteristic: {} } }],
  [false, [{ HR: [] }]],
  [false, null],
])("says %s to %j as a report of the bed's state", (expected, message) => {
  expect(qelPayloadHasRealtime(message)).toBe(expected);
});

const raw = { params: { HR: [60] } };
it.each([
  [true, { raw, lastUpdated: iso(30_000) }],
  [true, { topic: "/qel/thing/property/post", receivedAt: NOW }],
  [false, { raw, lastUpdated: "", timeStamp: iso(0) }],
  [false, { raw, lastUpdated: iso(180_000) }],
  [false, { raw: { params: {} }, topic: "/ota", timeStamp: iso(0) }],
  [false, undefined],
])("says %s to a bed that told %j", (expected, extra) => {
  expect(isQelSensorLive(extra, NOW)).toBe(expected);
});

it("keeps the bed's state under newer news of its set-up", () => {
  const state = { sn: "A", raw, receivedAt: iso(300_000), sleepRaw: "S0", configRaw: "C0" };
  const setUp = { sn: "A", raw: { params: { characteristic: {} } }, receivedAt: iso(0), configRaw: "C1" };
  // The merged message keeps the state's `receivedAt`, five minutes old, so fresh news of the
  // set-up doesn't make the bed seem live.
  expect(preferQelRealtimeLatest(state, setUp)).toMatchObject({ ...state, configRaw: "C1" });
  expect(preferQelRealtimeLatest(null, setUp)).toBe(setUp);
  expect(preferQelRealtimeLatest(setUp, state)).toBe(state);
});
