/*
 * Drives the recorder on a simulated phone through starts, endings and interruptions, and checks
 * what the caller is told, who holds the audio session and which files remain. The phone is set up
 * before the recorder is imported, since the import already subscribes to account changes. Where
 * timing matters, a test holds or slows the microphone's steps, so that a second action lands in
 * the middle of the first.
 */
import { type SpeakingPhone, startSpeaking } from "@tests/speech";
import { afterEach, beforeEach, expect, it, vi } from "vitest";

let app: SpeakingPhone;
let recorder: typeof import("./voiceRecorder");

/**
 * A recording that is given up must leave nothing in this folder, so the tests count what lies
 * here.
 */
const recordings = () => app.phone.disk.list("file:///phone/cache/");
/** Nothing listens, nobody has the audio session, nothing is left. */
const isClean = () =>
  !app.phone.microphone.isOpen() &&
  !app.phone.voice.isListening() &&
  app.getActiveAudioSessionOwner() === null &&
  recordings().length === 0;
const SUPERSEDED = { ok: false, reason: "busy", message: "录音已取消，请重新按住说话" };

beforeEach(async () => {
  app = await startSpeaking();
  recorder = await import("./voiceRecorder");
  vi.spyOn(console, "warn").mockImplementation(() => undefined);
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it.each([
  [undefined, "webm", { ok: true }],
  ["live", "wav", { ok: true, pcm: true }],
])("records with the id %s into a %s file", async (pcmId, ending, started) => {
  // The id decides the way of recording: with one the sound comes frame by frame and the result
  // carries the pcm flag.
  expect(await recorder.beginVoiceClipDetailed({ pcmId })).toEqual(started);
  await app.pass(2);
  expect(recorder.getVoiceInputMetering()).toBeLessThan(0);
  const clip = await recorder.endVoiceClip();
  expect(clip!.uri.endsWith(ending)).toBe(true);
  expect(Math.round(clip!.durationMs / 1000)).toBe(2);
  expect(app.phone.disk.get(clip!.uri)).toBeDefined();
  expect([recorder.getVoiceInputMetering(), app.getActiveAudioSessionOwner()]).toEqual([null, null]);
  // Ending takes the capture out of the recorder, so a second call finds none and can't hand out
  // the same clip twice.
  expect(await recorder.endVoiceClip()).toBeNull();
});

it("falls back to the phone's recorder when it can't hear frame by frame", async () => {
  // The start then goes on to the file recorder, which shows in the result: ok without the pcm
  // flag.
  app.phone.voice.pcm!.beginCapture = async () => false;
  expect(await recorder.beginVoiceClipDetailed({ pcmId: "live" })).toEqual({ ok: true });
  await recorder.cancelVoiceCapture();
  expect(isClean()).toBe(true);
});

// The limit itself is long enough: 240 ms stays as one file, 239 ms is deleted and gives null.
it.each([
  [239, false],
  [240, true],
])("keeps a clip of %i ms: %s", async (ms, isKept) => {
  await recorder.beginVoiceClipDetailed();
  await app.pass(ms / 1000);
  expect((await recorder.endVoiceClip()) !== null).toBe(isKept);
  expect(recordings()).toHaveLength(Number(isKept));
});

type Ending = [string, () => unknown];

it.each<Ending>([
  ["a cancel", () => recorder.cancelVoiceCapture()],
  ["another account", () => app.invalidateMemoryScope()],
  ["a newer start", () => recorder.beginVoiceClipDetailed({ permissionGranted: true })],
])("gives up a start that is superseded by %s while the microphone opens", async (how, supersede) => {
  let open = () => {};
  app.phone.microphone.onStep = () => new Promise((resolve) => (open = resolve));
  const early = recorder.beginVoiceClipDetailed();
  // Lets the start run up to the microphone, where it hangs until open() is called.
  await app.pass(0);
  // Not awaited: a cancel or a newer start first waits for the opening under way, which only
  // open() below can settle.
  const later = supersede();
  // Must come before open(), or the newer start would hang at the microphone as well.
  app.phone.microphone.onStep = async () => undefined;
  open();
  expect(await early).toEqual(SUPERSEDED);
  if (how === "a newer start") expect(await later).toEqual({ ok: true });
  await recorder.cancelVoiceCapture();
  expect(isClean()).toBe(true);
});

// Ending takes the capture and the lease before it waits, so a later cancel finds nothing to
// discard, and a session that can't be given back is only logged. A change of account is checked
// after the wait and deletes the clip.
it.each<[...Ending, boolean]>([
  ["a cancel", () => recorder.cancelVoiceCapture(), true],
  ["a phone that refuses its mode", () => (app.phone.audio.refusesModes = true), true],
  ["another account", () => app.invalidateMemoryScope(), false],
])("when %s comes while the clip is finished, hands it over: %s", async (_how, interfere, isKept) => {
  await recorder.beginVoiceClipDetailed();
  await app.pass(2);
  // Each step of the microphone now takes half a second, so the interference comes before the clip
  // is finished.
  app.phone.microphone.onStep = () => new Promise((resolve) => setTimeout(resolve, 500));
  const ending = recorder.endVoiceClip();
  await interfere();
  await app.pass(1);
  expect([(await ending) !== null, recordings().length]).toEqual([isKept, Number(isKept)]);
  expect(app.getActiveAudioSessionOwner()).toBeNull();
});

it("leaves the microphone to the night's recording", async () => {
  await recorder.beginVoiceClipDetailed();
  await app.pass(2);
  // The stronger owner ends the recording through the lease's onPreempt, and the unfinished clip
  // is discarded.
  const night = await app.acquireAudioSession("sleep_monitor");
  expect([night.ok, app.phone.microphone.isOpen(), recordings()]).toEqual([true, false, []]);
  expect(await recorder.endVoiceClip()).toBeNull();
  expect(await recorder.beginVoiceClipDetailed()).toEqual({
    ok: false,
    reason: "sleep_monitor_active",
    message: "睡眠声音监测正在使用麦克风，请先结束监测再按住说话",
  });
  // The refused start must not release a session that it never got.
  expect(app.getActiveAudioSessionOwner()).toBe("sleep_monitor");
});

it.each([
  ["permission", () => (app.phone.microphone.answer = "denied"), "需要麦克风权限"],
  ["audio_mode", () => (app.phone.audio.refusesModes = true), "暂时无法切换麦克风模式，请稍后重试"],
  ["recorder", () => (app.phone.microphone.onStep = () => Promise.reject(new TypeError())), "录音启动失败，请稍后重试"],
])("says why it can't start: %s", async (reason, breakIt, message) => {
  breakIt();
  const started = recorder.beginVoiceClipDetailed();
  // One second covers both tries of the recorder, each followed by a pause of 160 ms.
  await app.pass(1);
  expect(await started).toEqual({ ok: false, reason, message });
  expect(isClean()).toBe(true);
  const warnings = vi.mocked(console.warn).mock.calls.map(([, , details]) => details);
  // Only the recorder is tried twice, with one warning for each try. The other two cases end
  // before a recorder is opened.
  expect(warnings).toEqual(reason === "recorder" ? [1, 2].map((attempt) => ({ attempt, name: "TypeError" })) : []);
});

it("protects what it records, however the file is named", async () => {
  const { isVoiceFileInUse, retainVoiceFile } = await import("../voiceFiles");
  // Both spellings mean one file: the scheme, the /private prefix and the encoded space make no
  // difference.
  const releases = [retainVoiceFile("/private/var/a b.m4a"), retainVoiceFile("file:///var/a%20b.m4a")];
  releases[0]!();
  // A repeated release counts once. If it counted twice, two holds minus two releases would free
  // the file while the second holder still needs it.
  releases[0]!();
  expect(isVoiceFileInUse("file:///private/var/a%20b.m4a")).toBe(true);
  releases[1]!();
  expect(isVoiceFileInUse("/var/a b.m4a")).toBe(false);
});
