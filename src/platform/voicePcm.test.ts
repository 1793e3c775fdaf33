/*
 * Runs playback and capture against fake devices, then the phone's module against fake libraries.
 * Time is faked, so long silences pass at once. The tests play the device's part: they say that
 * pieces were heard, or hand over sound, and compare the reports and answers that follow. The
 * module tests put their fakes in place before they load the module, because it keeps what it
 * loaded.
 */
import { createRequire } from "node:module";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { bytesToBase64 } from "./base64";
import type { PcmCaptureFrame, PcmPlaybackEvent } from "./voicePcm.types";
import { createPcmCapture } from "./voicePcmCapture";
import { createPcmPlayback } from "./voicePcmPlayback";

/**
 * Moves the fake clock and lets promises settle on the way.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
/** So many tenths of a second of sound. */
const sound = (tenths: number) => bytesToBase64(new Uint8Array(tenths * 4800));

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Begins playback "a" on a fake loudspeaker. The list pieces holds the samples in each queued
 * piece, told holds the reports, and hear(count) acts as a loudspeaker that has just finished so
 * many pieces.
 */
async function play() {
  const told: string[] = [];
  const pieces: number[] = [];
  const output = { queue: (samples: Int16Array) => void pieces.push(samples.length), close: vi.fn() };
  let onPlayed = () => {};
  const playback = createPcmPlayback(
    async (heard) => {
      onPlayed = heard;
      return output;
    },
    ({ status, audible }: PcmPlaybackEvent) => void told.push(`${status} ${audible}`),
  );
  expect(await playback.beginPlayback("a")).toBe(true);
  const hear = (count: number) => {
    for (let i = 0; i < count; i++) onPlayed();
  };
  return { ...playback, told, pieces, hear, output };
}

it("cuts what comes into tenths of a second, and tells what was heard in order", async () => {
  const { appendPlayback, finishPlayback, stopPlayback, told, pieces, hear, output } = await play();
  // With 2400 samples to a tenth, 600 and 600 are too few for a piece and are kept as the rest;
  // 4200 more make 5400, which gives two pieces and leaves 600 over.
  for (const tenths of [0.25, 0.25, 1.75]) expect(await appendPlayback("a", sound(tenths))).toBe(true);
  expect(pieces).toEqual([2400, 2400]);
  // Finishing queues the 600 left over as a short piece, and "completed" has to wait until that
  // one is heard too.
  void finishPlayback("a");
  expect(pieces).toEqual([2400, 2400, 600]);
  hear(2);
  expect(told).toEqual(["audible true"]);
  hear(1);
  expect(told).toEqual(["audible true", "completed true"]);
  // A completed playback stays known until it is stopped, so the first stop still answers true and
  // closes the output; the second finds nothing to stop.
  expect([await stopPlayback("a"), output.close.mock.calls.length, vi.getTimerCount()]).toEqual([true, 1, 0]);
  expect([await stopPlayback("a"), await appendPlayback("a", sound(1))]).toEqual([false, false]);
});

it("takes no more than three seconds ahead, and lets go of who waits when it is stopped", async () => {
  const { appendPlayback, stopPlayback, hear } = await play();
  // Thirty pieces just fit. Two more make 32, and their answer is held until the count is back at
  // 30, so the first piece heard, which leaves 31, frees nobody.
  expect(await appendPlayback("a", sound(30))).toBe(true);
  const answers: boolean[] = [];
  const more = () => appendPlayback("a", sound(2)).then((isTaken) => answers.push(isTaken));
  void more();
  hear(1);
  await pass(0);
  expect(answers).toEqual([]);
  hear(1);
  await pass(0);
  expect(answers).toEqual([true]);
  void more();
  // The playback is removed before those who wait are woken, so the held append answers false.
  await stopPlayback("a");
  await pass(0);
  expect(answers).toEqual([true, false]);
});

it.each([0, 3])(
  "gives up a loudspeaker that falls silent after %i pieces, but not one that waits for sound",
  async (count) => {
    const { appendPlayback, told, hear, output } = await play();
    // The stall timer runs only while pieces wait, so a minute with nothing queued is no failure.
    await pass(60_000);
    await appendPlayback("a", sound(10));
    await pass(2900);
    // Three pieces heard at 2900 ms restart the limit, so the stall comes at 5900, between the
    // checks at 5800 and 6000. With none heard it has already come at 3000, as "stalled false".
    hear(count);
    await pass(2900);
    expect(told.includes("stalled true")).toBe(false);
    await pass(200);
    expect([told.at(-1), output.close.mock.calls.length]).toEqual([`stalled ${count > 0}`, 1]);
  },
);

it("gathers small frames and keeps the last one", async () => {
  const frames: PcmCaptureFrame[] = [];
  let hear = (_sound: Uint8Array) => {};
  const clip = { uri: "a.wav", durationMs: 250 };
  const capture = createPcmCapture(
    async (_id, onSound) => {
      hear = onSound;
      return { end: async (discards) => (discards ? null : clip) };
    },
    (frame) => frames.push(frame),
  );
  expect(await capture.beginCapture("a")).toBe(true);
  // Each piece has 1066 bytes. Three make 3198, just short of the 3200 that send a frame, so the
  // fourth sends it. Samples at half of full scale give 20 * log10(0.5), about -6 decibels.
  const loud = new Uint8Array(new Int16Array(533).fill(16_384).buffer);
  for (let i = 0; i < 7; i++) hear(loud);
  expect(frames).toHaveLength(1);
  // Ending the capture sends the three pieces still held back, after the input has been closed.
  expect(await capture.endCapture("a", false)).toEqual(clip);
  expect(frames.map(({ id, audio, level }) => [id, atob(audio!).length, Math.round(level!)])).toEqual([
    ["a", 1066 * 4, -6],
    ["a", 1066 * 3, -6],
  ]);
  expect(await capture.endCapture("a", false)).toBeNull();
});

const require = createRequire(import.meta.url);
const library = require.resolve("react-native-audio-api");

/** The libraries of a phone, as far as they are used. */
function installLibraries(sampleRate = 16_000) {
  const calls: unknown[][] = [];
  const note =
    (name: string) =>
    (...args: unknown[]) =>
      void calls.push([name, ...args]);
  const source = {
    onBufferEnded: () => {},
    connect: note("connect"),
    enqueueBuffer: note("enqueue"),
    start: note("start"),
  };
  class AudioContext {
    destination = "loudspeaker";
    constructor(options: object) {
      calls.push(["context", options]);
    }
    createBufferQueueSource = () => source;
    createBuffer = (channels: number, length: number, rate: number) => ({
      form: [channels, length, rate],
      copyToChannel: () => undefined,
    });
    close = async () => note("close")();
  }
  class AudioStream {
    sampleRate = sampleRate;
    channels = 1;
    constructor(options: object) {
      calls.push(["stream", options]);
    }
    addListener = () => ({ remove: note("remove") });
    start = async () => note("open")();
    stop = note("stop");
    release = note("release");
    startFileRecordingAsync = async (options: object) => note("file")(options);
    stopFileRecordingAsync = async () => ({ duration: 2.5 });
  }
  vi.doMock("expo-audio", () => ({ AudioModule: { AudioStream }, setIsAudioActiveAsync: async () => undefined }));
  const exports = { AudioContext, AudioManager: { disableSessionManagement: note("no session") } };
  // The module gets this library by require, which looks into Node's cache first; the mock above
  // serves the import of expo-audio.
  require.cache[library] = { exports } as NodeJS.Module;
  return { calls, source };
}

/** The phone's own file, which has a twin for browsers. */
async function loadPhoneModule(): Promise<typeof import("./voicePcmModule")> {
  // The module remembers its first load, even a null, so each test needs a fresh copy to meet its
  // own fakes.
  vi.resetModules();
  (await import("@simulator/phone")).phone.disk.mount();
  return import("./voicePcmModule.ts" as "./voicePcmModule");
}

it("asks the phone's libraries for what they can do", async () => {
  const { calls, source } = installLibraries();
  const { getNativeVoicePcm } = await loadPhoneModule();
  const pcm = getNativeVoicePcm()!;
  await pcm.beginPlayback("a");
  await pcm.appendPlayback("a", sound(2));
  // One piece must be heard, or stopPlayback would answer false.
  source.onBufferEnded();
  expect(await pcm.stopPlayback("a")).toBe(true);
  const piece = ["enqueue", expect.objectContaining({ form: [1, 2400, 24_000] })];
  // The source starts after the first piece and not again for the second. Splicing empties the
  // list, so the capture below is compared by itself.
  expect(calls.splice(0)).toEqual([
    ["no session"],
    ["context", { sampleRate: 24_000 }],
    ["connect", "loudspeaker"],
    piece,
    ["start", 0, 0],
    piece,
    ["close"],
  ]);
  await pcm.beginCapture("b");
  expect(await pcm.endCapture("b", false)).toEqual({ uri: "file:///phone/cache/b.wav", durationMs: 2500 });
  expect(calls.map(([name]) => name)).toEqual(["stream", "open", "file", "stop", "remove", "release"]);
});

it("answers nothing where the libraries are missing, or stay silent", async () => {
  installLibraries();
  const { getNativeVoicePcm } = await loadPhoneModule();
  const pcm = getNativeVoicePcm()!;
  await pcm.beginPlayback("a");
  await pcm.appendPlayback("a", sound(2));
  // Three seconds in which nothing was heard end in a stall, after which the module answers null
  // instead of the player it had loaded.
  await pass(3000);
  expect(getNativeVoicePcm()).toBeNull();
  delete require.cache[library];
  expect((await loadPhoneModule()).getNativeVoicePcm()).toBeNull();
});

it("leaves a microphone with another rate to the phone's recorder", async () => {
  const { calls } = installLibraries(48_000);
  const { getNativeVoicePcm } = await loadPhoneModule();
  // The rate is checked once the stream has started, so a refused stream must be closed again; no
  // file has been begun by then.
  expect(await getNativeVoicePcm()!.beginCapture("a")).toBe(false);
  expect(calls.map(([name]) => name).slice(-3)).toEqual(["stop", "remove", "release"]);
});
