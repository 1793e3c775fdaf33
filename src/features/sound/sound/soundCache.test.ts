import { beforeEach, expect, it, vi } from "vitest";

type Cache = typeof import("./soundCache");
let cache: Cache;
let phone: typeof import("@simulator/phone")["phone"];
const answer = vi.fn(async (_address: string, _options?: RequestInit) => new Response(new Uint8Array(100_000)));
const address = (id: string) => `https://sounds.example/${id}.mp3`;
const file = (name: string) => `file:///phone/documents/sounds/${name}.mp3`;

beforeEach(async () => {
  vi.resetModules();
  vi.spyOn(console, "warn").mockImplementation(() => undefined);
  vi.stubGlobal("fetch", answer);
  answer.mockClear();
  ({ phone } = await import("@simulator/phone"));
  phone.disk.mount();
  cache = await import("./soundCache");
});

it("downloads a sound once, also for callers at the same time", async () => {
  const answers = await Promise.all([
    cache.resolveSoundUri("a b", address("x")),
    cache.resolveSoundUri("a_b", address("x")),
  ]);
  expect(answers).toEqual([file("a_b"), file("a_b")]);
  await cache.resolveSoundUri("a b", address("x"));
  expect(answer).toHaveBeenCalledOnce();
  expect(await cache.isSoundCached("a b")).toBe(true);
});

it.each([
  ["an error page", () => new Response("sorry", { status: 404 })],
  ["a file cut short", () => new Response(new Uint8Array(79_999))],
])("never keeps %s as sound", async (_case, broken) => {
  answer.mockResolvedValueOnce(broken());
  expect(await cache.resolveSoundUri("rain", address("rain"))).toBe(address("rain"));
  expect(phone.disk.list("file:///phone/documents/sounds/")).toEqual([]);
  expect(await cache.resolveSoundUri("rain", address("rain"))).toBe(file("rain"));
});

it("gives up a download that stands still, however far it came", async () => {
  vi.useFakeTimers();
  answer.mockImplementationOnce(async (_address, { signal } = {}) => {
    const body = new ReadableStream({
      start(stream) {
        stream.enqueue(new Uint8Array(90_000));
        signal?.addEventListener("abort", () => stream.error(signal.reason));
      },
    });
    return new Response(body);
  });
  const resolved = cache.resolveSoundUri("rain", address("rain"));
  await vi.advanceTimersByTimeAsync(21_000);
  vi.useRealTimers();
  expect(await resolved).toBe(address("rain"));
  expect(await cache.isSoundCached("rain")).toBe(false);
});

it("clears away what an app that ended had half downloaded", async () => {
  await phone.disk.makeFolder("file:///phone/documents/sounds/");
  await phone.disk.write(`${file("rain")}.part`, new Uint8Array(90_000));
  await cache.resolveSoundUri("wind", address("wind"));
  expect(phone.disk.list("file:///phone/documents/sounds/")).toEqual(["wind.mp3", "cache_index.json"]);
});

it("lets the sound go that was not heard for longest", async () => {
  vi.useFakeTimers();
  for (let number = 0; number < 30; number++) {
    await cache.resolveSoundUri(`s${number}`, address("x"));
    vi.advanceTimersByTime(1000);
  }
  await cache.resolveSoundUri("s0", address("x"));
  vi.advanceTimersByTime(1000);
  await cache.resolveSoundUri("s30", address("x"));
  await vi.runAllTimersAsync();
  vi.useRealTimers();
  expect(await Promise.all(["s0", "s1", "s2", "s30"].map(cache.isSoundCached))).toEqual([true, false, true, true]);
});

it("plays from afar when the disk is full", async () => {
  phone.disk.faults.writes = true;
  expect(await cache.resolveSoundUri("rain", address("rain"))).toBe(address("rain"));
  phone.disk.faults.writes = false;
  expect(await cache.resolveSoundUri("rain", address("rain"))).toBe(file("rain"));
});
