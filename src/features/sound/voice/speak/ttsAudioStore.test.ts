/*
 * Checks the store of synthesised sounds against a simulated disk: finding, removing and pruning
 * files, and the fallback to memory. The disk's content hangs on a global object while the modules
 * are loaded afresh, so a test can restart the app and see what survived. The clock is faked to
 * give files their age.
 */
import { beforeEach, describe, expect, it, vi } from "vitest";

const DAY = 86_400_000;
const TODAY = 20_000;
const FOLDER = "file:///phone/cache/tts-cache/";
const OLD_FOLDER = "file:///phone/documents/tts-cache/";
const sound = (size = 1) => new Uint8Array(size);

let store: typeof import("./ttsAudioStore");
let disk: typeof import("@simulator/phone")["phone"]["disk"];

/** The app starts, on the same disk. */
async function start() {
  // Without the reset the import would return the same module with its state in memory, and
  // nothing would prove that the files are found from disk.
  vi.resetModules();
  ({ disk } = (await import("@simulator/phone")).phone);
  disk.mount();
  store = await import("./ttsAudioStore");
}

beforeEach(async () => {
  Object.assign(globalThis, { phoneDisk: new Map() });
  // Faking the date alone leaves real timers running, so awaited work still finishes.
  vi.useFakeTimers({ toFake: ["Date"], now: TODAY * DAY });
  await start();
});

const kept = () => disk.list(FOLDER).filter((name) => name.endsWith(".mp3"));

describe("kept sounds", () => {
  it("are found again after a restart, and gone after a clearing", async () => {
    expect(await store.readTtsCache("chat_1.5")).toBeNull();
    const uri = await store.writeTtsCache("chat_1.5", sound());
    expect(uri).toBe(`${FOLDER}chat_1_5.mp3`);
    await start();
    expect(await store.readTtsCache("chat_1.5")).toBe(uri);
    await store.clearAllTtsCache();
    expect(await store.readTtsCache("chat_1.5")).toBeNull();
  });

  it("are whole: a write that fails or is no longer wanted leaves none", async () => {
    let isWanted = true;
    const writing = store.writeTtsCache("a", sound(), () => isWanted);
    // Changed after the call has begun but before it is awaited: the store has to ask again later,
    // not just at the start.
    isWanted = false;
    expect(await writing).toBeNull();
    disk.faults.writes = true;
    await expect(store.writeTtsCache("b", sound())).rejects.toThrow();
    disk.faults.writes = false;
    // An empty file counts as no sound.
    await disk.write(`${FOLDER}c.mp3`, sound(0));
    for (const key of ["a", "b", "c"]) expect(await store.readTtsCache(key)).toBeNull();
  });

  it("can be removed by the beginning of their key", async () => {
    for (const key of ["chat_1.5_a", "chat_1.5_b", "chat_2"]) await store.writeTtsCache(key, sound());
    await store.deleteTtsCachePrefix("chat_1.5");
    expect(kept()).toEqual(["chat_2.mp3"]);
  });

  it("stay in memory where the phone keeps no files", async () => {
    disk.mount(false);
    const uri = await store.writeTtsCache("a", sound());
    expect(uri).toMatch(/^blob:/);
    store.revokeBlobUrl(uri!);
    expect(await store.readTtsCache("a")).toBeNull();
  });
});

describe("what is thrown away", () => {
  /** Writes files whose last use lies these days back. */
  async function fill(files: [name: string, daysAgo: number, size?: number][]) {
    await disk.makeFolder(FOLDER);
    for (const [name, daysAgo, size] of files) {
      vi.setSystemTime((TODAY - daysAgo) * DAY);
      await disk.write(`${FOLDER}${name}.mp3`, sound(size));
    }
    vi.setSystemTime(TODAY * DAY);
  }

  // "old" is 15 days unused and exceeds the default 14 in all three cases. With maxBytes 30, "d"
  // (10) and "c" (20) fill the limit exactly and stay, so "b" has to go.
  it.each([
    ["what was not heard for two weeks", {}, ["old"]],
    ["the oldest beyond a number", { maxFiles: 2 }, ["old", "b"]],
    ["the oldest beyond a size, the limit itself being allowed", { maxBytes: 30 }, ["old", "b"]],
  ])("%s", async (_, limits, removed) => {
    await fill([
      ["old", 15],
      ["b", 3, 10],
      ["c", 2, 20],
      ["d", 1, 10],
    ]);
    await store.pruneTtsCache(limits);
    const names = ["old", "b", "c", "d"].filter((name) => !removed.includes(name));
    expect(kept().sort()).toEqual(names.map((name) => `${name}.mp3`));
  });

  it("is what was used last, not written last, and the folder of early versions", async () => {
    await fill([["heard", 20]]);
    // Written 20 days ago but read today. The file outlives the restart and the pruning only if
    // that reading was recorded on disk.
    await store.readTtsCache("heard");
    await disk.makeFolder(OLD_FOLDER);
    await disk.write(`${OLD_FOLDER}x.mp3`, sound());
    await start();
    await store.pruneTtsCache();
    expect([kept(), disk.list(OLD_FOLDER)]).toEqual([["heard.mp3"], []]);
  });
});
