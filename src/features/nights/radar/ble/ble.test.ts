/*
 * Checks packet parsing, motion scores and the merging of vitals as plain functions, then runs the
 * direct link against a simulated phone. The link tests move a fake clock by hand, so pauses of
 * minutes pass at once and can be measured exactly.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { RadarLinkEvent, RadarWaveform } from "../types";
import { mergeVitals } from "./codes";
import { liveMovement, waveMotionScore } from "./movement";
import { parseRadarBlePacket } from "./packets";

for (const method of ["warn", "info"] as const) vi.spyOn(console, method).mockImplementation(() => {});

/**
 * By the cases below, byte 3 tells presence, 4 and 5 the rates, 6 and 7 the movement with the high
 * byte first, and 8 the signal.
 */
const BYTES = [0x55, 0xaa, 0xa1, 1, 14, 72, 0, 30, 50, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0];
const VITALS = { inBed: 1, breathRate: 14, heartRate: 72, movement: 30, signal: 50, alarmType: 0 };
/**
 * Changes a copy by place: changed([6, 2]) makes the movement 2 * 256 + 30 = 542 and leaves BYTES
 * as it was.
 */
const changed = (...changes: [number, number][]) => Object.assign([...BYTES], Object.fromEntries(changes));

it.each([
  ["a reading", BYTES, { kind: "vitals", vitals: VITALS }],
  ["much motion", changed([6, 2]), { kind: "vitals", vitals: { ...VITALS, movement: 542 } }],
  [
    "no rates",
    changed([3, 0], [4, 0], [5, 0]),
    { kind: "vitals", vitals: { inBed: 0, movement: 30, signal: 50, alarmType: 0 } },
  ],
  [
    "a wave that begins like a reading",
    changed([19, 1]),
    { kind: "wave", breath: [0xaa, 0xa1, 1, 14, 72, 0, 30, 50, 0], heart: [0, 0, 0, 0, 0, 0, 0, 0, 1] },
  ],
  ["a packet that was cut", BYTES.slice(1), { kind: "ignore" }],
  ["two that were joined", [...BYTES, ...BYTES], { kind: "ignore" }],
])("reads %s", (_name, bytes, expected) => expect(parseRadarBlePacket(bytes)).toEqual(expected));

/**
 * Swings between 0 and height, so each step is exactly height: zigzag(10, 10) has nine steps of
 * 10.
 */
const zigzag = (count: number, height: number) => Array.from({ length: count }, (_, place) => (place % 2) * height);
it.each([
  ["too short to tell", zigzag(7, 100), 0],
  ["still", Array(40).fill(90), 0],
  ["a little restless", zigzag(10, 10), 60],
  ["thrashing about", zigzag(10, 100), 255],
  ["always like that", zigzag(60, 40), 0],
  // The seam lies among the recent ones: nine steps of 20, beside a base of 10.
  ["more than before", [...zigzag(30, 10), ...zigzag(10, 20)], 119],
])("scores a wave: %s", (_name, samples, score) => expect(waveMotionScore(samples)).toBe(score));

it("takes the strongest sign of motion, within its bounds", () => {
  // 300 and -4 are cut to the bounds; in the third call the wave's score of 60 beats the 20 that
  // was told.
  expect([liveMovement(300), liveMovement(-4), liveMovement(20, zigzag(10, 10)), liveMovement(80)]).toEqual([
    255, 0, 60, 80,
  ]);
});

it("keeps what isn't told again, but no rates of somebody who has left", () => {
  const asleep = mergeVitals({ heartRate: 60, signal: 40 }, { heartRate: 62, inBed: 1 });
  expect(asleep).toEqual({ heartRate: 62, signal: 40, inBed: 1, inBedBool: true });
  expect(mergeVitals(asleep, { movement: 3 })).toMatchObject({ heartRate: 62, movement: 3 });
  expect(mergeVitals(asleep, { inBed: 0 })).toEqual({ signal: 40, inBed: 0, inBedBool: false });
  // Presence may come as either field, and the other one follows from it.
  expect(mergeVitals(asleep, { inBedBool: false })).toEqual({ signal: 40, inBed: 0, inBedBool: false });
});

async function openRadio() {
  // The registry is emptied before both imports, so each test gets a new phone, and the bridge
  // talks to that same one.
  vi.resetModules();
  const [{ phone }, link] = await Promise.all([import("@simulator/phone"), import("./directLink")]);
  Object.assign(phone.radar, { isInReach: true });
  Object.assign(phone.bluetooth, { knowsAddresses: false });
  const bridge = link.createRadarIosBleBridge();
  const events: RadarLinkEvent[] = [];
  const waves: RadarWaveform[] = [];
  // Listens before any connect, so that the first events are caught as well.
  bridge.onConnectionStateChange((event) => events.push(event));
  bridge.onWaveformUpdate((wave) => waves.push(wave));
  return { phone, bridge, events, waves };
}
const ID = "6E400001B5A3F393E0A9246F28ABC61A";

// The bridge's pauses and its pacing go by setTimeout and Date.now, which both follow this clock.
beforeEach(() => void vi.useFakeTimers({ now: new Date("2026-06-08T23:00:00+08:00") }));
afterEach(() => void vi.useRealTimers());

it("joins the slices of a wave, and keeps no more than its end", async () => {
  const { bridge, waves } = await openRadio();
  // Not awaited, because the fake clock moves only with the next line.
  void bridge.connect(ID);
  await vi.advanceTimersByTimeAsync(3100);
  // Each told wave holds one more slice of nine samples than the one before.
  expect(waves.map(({ breathWave }) => breathWave.length)).toEqual([9, 18, 27]);
  expect(bridge.getVitals()).toMatchObject({ inBed: 1, heartRate: expect.any(Number), mac: ID });
  await vi.advanceTimersByTimeAsync(30_000);
  expect(waves.at(-1)).toMatchObject({ breathWave: { length: 120 }, heartWave: { length: 120 } });
  const breath = waves.at(-1)?.breathWave ?? [];
  // One stretch of a calm sleeper's breath: a slice that is missing or told twice would leave a step in it.
  const steps = breath.slice(1).map((sample, place) => Math.abs(sample - (breath[place] ?? 0)));
  expect(Math.max(...steps)).toBeLessThan(7);
});

it("tries again more and more rarely, until it is told to stop", async () => {
  const { phone, bridge, events } = await openRadio();
  const connects: number[] = [];
  // Keeps the simulator's own connect, which the counting one below hands over to while the radar
  // is in reach.
  const { connect } = phone.bluetooth;
  phone.bluetooth.connect = async (id, timeoutMs) => {
    connects.push(Date.now());
    if (!phone.radar.isInReach) throw new Error("out of reach");
    return connect(id, timeoutMs);
  };
  void bridge.connect(ID);
  await vi.advanceTimersByTimeAsync(1000);
  expect(bridge.isConnectedSync()).toBe(true);
  phone.radar.isInReach = false;
  const lostAt = Date.now();
  phone.bluetooth.dropLinks();
  expect(events.at(-1)).toEqual({ connected: false, mac: ID, error: "Disconnected" });
  await vi.advanceTimersByTimeAsync(91_000);
  // The first connect succeeded and is left out. The first pause counts from the loss, the others
  // from the try before; together they make 90 seconds, which fit into the 91 that passed.
  const pauses = connects.slice(1).map((at, place, all) => at - (place ? (all[place - 1] ?? 0) : lostAt));
  expect(pauses).toEqual([2000, 4000, 8000, 16_000, 30_000, 30_000]);
  phone.radar.isInReach = true;
  await vi.advanceTimersByTimeAsync(31_000);
  expect(events.at(-1)).toEqual({ connected: true, mac: ID });

  // This loss plans another try, and disconnect must call it off; two minutes are far more than
  // the longest pause.
  phone.bluetooth.dropLinks();
  await bridge.disconnect();
  const tried = connects.length;
  await vi.advanceTimersByTimeAsync(120_000);
  expect([connects.length, bridge.isConnectedSync()]).toEqual([tried, false]);
});
