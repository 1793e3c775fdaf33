/*
 * Tests the file cache on the simulated phone's disk, with a clock and an amount of room that the
 * tests set. They share one cache and one disk, so both are put back after each test.
 */
import { phone } from "@simulator/phone";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { openFileCache } from "./fileCache";
import { writeFile } from "./fileSystem";

const MB = 2 ** 20;
const HOUR = 3_600_000;
const { disk } = phone;
const limits = { maxFiles: 9, maxBytes: 900 * MB, maxAgeMs: Number.POSITIVE_INFINITY };
const cache = openFileCache({ folder: "rain", ending: ".mp3", index: "index.json", limits });
const put = (key: string, megabytes = 10) => cache.keep(key, (uri) => writeFile(uri, new Uint8Array(megabytes * MB)));
const kept = () => disk.list("file:///phone/cache/rain/").filter((name) => name.endsWith(".mp3"));

beforeEach(() => {
  disk.mount();
  // Only the date stands still; real timers go on, so waiting code still finishes.
  vi.useFakeTimers({ toFake: ["Date"] });
});
afterEach(async () => {
  disk.room.bytes = Number.POSITIVE_INFINITY;
  await cache.clear();
  vi.useRealTimers();
});

it("gives the room of old files back to a phone that has hardly any left, and none that may be wanted tonight", async () => {
  for (const [key, hours] of Object.entries({ a: 48, b: 24, c: 12, d: 0 })) {
    await put(key);
    vi.setSystemTime(Date.now() + hours * HOUR);
  }
  // The files are now 84, 36, 12 and 0 hours old and hold 40 MB. About 95 MB are free, 5 short of
  // the least, so some 35 MB may stay and "a" goes.
  disk.room.bytes = 135 * MB;
  await cache.prune();
  expect(kept()).toEqual(["b.mp3", "c.mp3", "d.mp3"]);
  disk.room.bytes = 45 * MB;
  // Now "b" is 49 hours old, "c" 25 and "d" 13. The new 20 MB don't fit, so the first try fails,
  // "b" gives way and the second succeeds.
  vi.setSystemTime(Date.now() + 13 * HOUR);
  expect(await put("e", 20)).toContain("e.mp3");
  expect(kept()).toEqual(["c.mp3", "d.mp3", "e.mp3"]);
});

it("asks again for nothing when it was the network that failed", async () => {
  await put("a");
  vi.setSystemTime(Date.now() + 99 * HOUR);
  const fetch = vi.fn(() => Promise.reject(new Error("offline")));
  await expect(cache.fetch("b", fetch)).rejects.toThrow("offline");
  expect([fetch.mock.calls.length, kept()]).toEqual([1, ["a.mp3"]]);
});

it("starts anew when the phone emptied it", async () => {
  await put("a");
  await disk.remove("file:///phone/cache/rain/");
  // The index in memory still names the file, but `find` goes by the disk.
  expect([await cache.find("a"), kept()]).toEqual([null, []]);
  expect(await put("a")).toBe(await cache.find("a"));
});
