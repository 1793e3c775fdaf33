/*
 * Checks on a simulated phone which recordings are deleted and which survive: in the sweep by age,
 * when all voice data is cleared and when the account is reset. Every test starts from the same
 * five files, and the modules are imported only after the phone has been set up.
 */
import { type SpeakingPhone, startSpeaking } from "@tests/speech";
import { afterEach, beforeEach, expect, it, vi } from "vitest";

const HOUR = 3600;
const CACHE = "file:///phone/cache/";

let app: SpeakingPhone;
let cleanup: typeof import("./voiceCleanup");
let files: typeof import("./voiceFiles");

/**
 * Bare names, first of the cache and then of its subfolder, which itself shows up as "Audio".
 */
const names = () => [...app.phone.disk.list(CACHE), ...app.phone.disk.list(`${CACHE}Audio/`)];

beforeEach(async () => {
  app = await startSpeaking();
  [cleanup, files] = await Promise.all([import("./voiceCleanup"), import("./voiceFiles")]);
  await app.phone.disk.makeFolder(`${CACHE}Audio/`);
  // The capital ending must still match. The .mp3 and .part names are no recordings to the sweep,
  // so they appear in none of its counts.
  for (const name of ["old.M4A", "music.mp3", "old.wav.part", "Audio/old.webm", "Audio/held.wav"]) {
    await app.phone.disk.write(CACHE + name, new Uint8Array(9));
  }
  files.retainVoiceFile(`${CACHE}Audio/held.wav`);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it("deletes recordings of yesterday that nobody holds", async () => {
  await app.pass(HOUR);
  await app.phone.disk.write(`${CACHE}young.wav`, new Uint8Array(9));
  // The old files are now exactly 24 hours old, the first moment at which they may go; young.wav
  // is 23.
  await app.pass(23 * HOUR);
  expect(await cleanup.sweepOrphanVoiceRecordings()).toEqual({ removed: 2, kept: 2, failed: 0 });
  expect(names().sort()).toEqual(["Audio", "held.wav", "music.mp3", "old.wav.part", "young.wav"]);
  // Without a disk there is no folder to search, which counts as nothing to do and not as a
  // failure.
  app.phone.disk.mount(false);
  expect(await cleanup.sweepOrphanVoiceRecordings()).toEqual({ removed: 0, kept: 0, failed: 0 });
});

it("leaves no recording behind when all voice data goes, not even the running one", async () => {
  const { beginVoiceClipDetailed } = await import("./hear/voiceRecorder");
  await beginVoiceClipDetailed();
  const release = files.retainVoiceFile(`${CACHE}old.M4A`);
  // The holder lets go when recordings are invalidated, which happens before the sweep; otherwise
  // old.M4A would be kept like held.wav.
  files.subscribeVoiceRecordingReset(release);
  expect(await cleanup.clearAllLocalVoiceData()).toEqual({ removed: 2, kept: 1, failed: 0 });
  expect([app.phone.microphone.isOpen(), names().sort()]).toEqual([
    false,
    ["Audio", "held.wav", "music.mp3", "old.wav.part"],
  ]);
});

it("leaves neither spoken replies nor unsent recordings to the phone's next user", async () => {
  const [{ voice }, { writeTtsCache }] = await Promise.all([import("./join"), import("./speak/ttsAudioStore")]);
  const { resetLocalAccountData, setResetSteps } = await import("@/features/user/account/accountReset");
  const steps = Object.entries(voice.reset ?? {}).map(([phase, run]) => ({ name: "voice", phase, run }));
  setResetSteps(steps as Parameters<typeof setResetSteps>[0], (task) => task());
  const reply = await writeTtsCache("chat_1", new Uint8Array(9));
  expect(app.phone.disk.get(reply!)).toBeDefined();
  expect(await resetLocalAccountData()).toBe(true);
  expect([app.phone.disk.get(reply!), names()]).toEqual([
    undefined,
    ["music.mp3", "old.wav.part", "Audio", "held.wav"],
  ]);
});

it("counts what it could not do", async () => {
  app.phone.disk.remove = () => Promise.reject(new Error("read only"));
  // The two loose recordings alone make two failures; other steps may add their own.
  expect((await cleanup.clearAllLocalVoiceData()).failed).toBeGreaterThanOrEqual(2);
});
