/*
 * Tests the store of radar nights against a simulated disk and a fake clock: how readings merge
 * into samples, which night they belong to, what is dropped and when it is written. Every test
 * loads the store anew, feeds it readings by their second after 23:50, and then looks at the
 * nights it answers or at the text on the disk.
 */
import { beforeEach, expect, it, vi } from "vitest";
import { MINUTE_MS } from "@/core/time";
import type { RadarLocalSample } from "./types";

vi.spyOn(console, "warn").mockImplementation(() => {});
const MAC = "246F28ABC61A";
/**
 * Ten minutes before midnight, so that half an hour later is already the next date.
 */
const EVENING = Date.parse("2026-06-08T23:50:00+08:00");
type Store = typeof import("./localNights");
let store: Store;
let disk: typeof import("@simulator/storage")["keyValueStore"]["store"];

// The store keeps its nights and its save timer in module variables, so the modules are reset
// before each import. The disk has to come from the same round of imports, or the tests would
// watch another one than the store writes to. The returned function runs after each test.
beforeEach(async () => {
  vi.useFakeTimers({ now: EVENING });
  vi.resetModules();
  const [nights, storage] = await Promise.all([import("./localNights"), import("@simulator/storage")]);
  store = nights;
  disk = storage.keyValueStore.store;
  return () => void vi.useRealTimers();
});

/** Seconds after 23:50. */
const add = (second: number, told: Omit<RadarLocalSample, "t"> = { inBed: 1 }, mac = MAC) =>
  store.appendRadarLocalSample(mac, { t: EVENING + second * 1000, ...told });
const seconds = async (nightDate?: string) =>
  (await store.getRadarLocalNight(MAC, nightDate))?.samples.map(({ t }) => (t - EVENING) / 1000);

// The slot that opens at 0 keeps its latest reading, 9; 10 is ten seconds on and opens the next. A
// change of presence at 25 and of alarm at 26 each start a sample; 27 replaces 26, being alike.
it("makes one sample of ten seconds, and at once another of each change", async () => {
  for (let second = 0; second <= 24; second += 1) await add(second);
  expect(await seconds()).toEqual([9, 19, 24]);
  await add(25, { inBed: 0 });
  await add(26, { inBed: 0, alarm: 14 });
  await add(27, { inBed: 0, alarm: 14 });
  await add(28, { inBed: 0, alarm: 0 });
  expect(await seconds()).toEqual([9, 19, 24, 25, 27, 28]);
});

// Samples stay in order of arrival, not of time.
it("goes on though the clock was set back", async () => {
  await add(0);
  for (const second of [-3600, -3590, -3580]) await add(second);
  expect(await seconds()).toEqual([0, -3600, -3590, -3580]);
});

// 23:50 on the 8th and 00:20 on the 9th are one night, the 9th; 12:00 on the 9th already opens the
// 10th. Seven later nights then push both out.
it("files by the date of the morning, from noon on the next, whatever the form of the address", async () => {
  await add(0);
  await add(30 * 60, {}, "24:6f:28:ab:c6:1a");
  await add(12 * 3600 + 10 * 60);
  const dates = async () => (await store.listRadarLocalNights(MAC)).map(({ nightDate }) => nightDate);
  expect(await dates()).toEqual(["2026-06-10", "2026-06-09"]);
  expect(await store.getRadarLocalNight(MAC, "2026-06-08")).toBeNull();
  for (let day = 2; day < 9; day += 1) await add(day * 86_400);
  expect(await dates()).toHaveLength(7);
  expect(await dates()).not.toContain("2026-06-10");
});

it("keeps the newest 6000 samples and writes them once a minute, or when it is told to", async () => {
  await add(0, { inBed: 0 });
  await vi.advanceTimersByTimeAsync(0);
  const writes = vi.spyOn(disk, "setItem");
  // Presence alternates, so no two readings merge: 6001 samples lose the first. Only the first 600
  // steps move the clock, ten minutes in all, hence ten writes.
  for (let step = 1; step <= 6000; step += 1) {
    await add(step, { inBed: step % 2 });
    await vi.advanceTimersByTimeAsync(step <= 600 ? 1000 : 0);
  }
  expect(writes).toHaveBeenCalledTimes(10);
  expect([(await seconds())?.length, (await seconds())?.[0]]).toEqual([6000, 1]);
  await store.flushRadarLocalNights();
  // The flush also cleared the timer, so five more minutes add no write.
  await vi.advanceTimersByTimeAsync(5 * MINUTE_MS);
  expect(writes).toHaveBeenCalledTimes(11);
  const [night] = JSON.parse((await disk.getItem("@velmo/radar_ble_nights_v1")) ?? "");
  // The start of the slot is held in memory only and must not reach the disk.
  expect(Object.keys(night).sort()).toEqual(["deviceId", "nightDate", "samples", "updatedAt"]);
});

// Seven nights lie under the first key, as one list. The new one drops the oldest and takes an
// empty place, so the next write holds that night alone.
it("writes the night that goes on, and none of those before it", async () => {
  const old = (day: number) => ({ deviceId: MAC, nightDate: `2026-06-0${day}`, samples: [], updatedAt: day });
  await disk.setItem("@velmo/radar_ble_nights_v1", JSON.stringify([7, 6, 5, 4, 3, 2, 1].map(old)));
  await add(0);
  await store.flushRadarLocalNights();
  const dates = (await store.listRadarLocalNights()).map(({ nightDate }) => nightDate.slice(-1));
  expect(dates.join("")).toBe("9765432");
  const writes = vi.spyOn(disk, "setItem");
  await add(60);
  await store.flushRadarLocalNights();
  expect(writes.mock.calls.map(([, text]) => JSON.parse(text))).toMatchObject([[{ nightDate: "2026-06-09" }]]);
});

it("starts empty over what can't be read", async () => {
  await disk.setItem("@velmo/radar_ble_nights_v1", '{"no":"list"}');
  expect(await store.listRadarLocalNights()).toEqual([]);
  await add(0);
  await store.flushRadarLocalNights();
  expect(JSON.parse((await disk.getItem("@velmo/radar_ble_nights_v1")) ?? "")).toMatchObject([{ deviceId: MAC }]);
});
