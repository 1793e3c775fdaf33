/*
 * Plays whole presses of the hold-to-speak bar on a simulated phone and checks what reaches the
 * handlers and what stays behind. `start` builds phone, handlers and bar anew before each test,
 * and a test that needs other consents or no clip handler calls it again. The handlers write into
 * `clips` and `told`, which the tests compare with the phase, the microphone and the files in the
 * cache. Time moves only through `app.pass`, which takes seconds; passing 0 lets pending promises
 * run.
 */
import { stubSockets } from "@tests/socket";
import { hang, json, type SpeakingPhone, startSpeaking } from "@tests/speech";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { HoldToSpeak, HoldToSpeakHandlers } from "./holdToSpeak";
import type { VoiceClip } from "./voiceClip";

const CONSENT = { cloudVoiceStt: true, cloudRealtimeStt: true };
const PATH = "/ai/stt/transcribe";

let app: SpeakingPhone;
let hold: HoldToSpeak;
let clips: VoiceClip[];
let told: string[];
let handlers: HoldToSpeakHandlers;

const phase = () => hold.view().phase;
const isClean = () => !app.phone.microphone.isOpen() && !app.phone.voice.isListening();
/**
 * Files still in the cache: a clip that was handed over keeps its file, a discarded recording must
 * leave none.
 */
const recordings = () => app.phone.disk.list("file:///phone/cache/");

/**
 * With "text" there is no `onClip`, which makes the bar recognise the recording itself.
 */
async function start(consent: object = CONSENT, sends: "clip" | "text" = "clip") {
  app = await startSpeaking({ consent: consent as Record<string, unknown> });
  stubSockets();
  clips = [];
  told = [];
  handlers = {
    onClip: sends === "clip" ? (clip) => clips.push(clip) : undefined,
    // The prefixes "sent" and "asked" show in `told` which of the two text handlers was called.
    onTranscript: (text) => told.push(`sent ${text}`),
    onUncertainTranscript: (text) => told.push(`asked ${text}`),
    onError: (message) => told.push(message),
  };
  // The bar gets a getter and reads the current `handlers` each time it needs one.
  hold = (await import("./holdToSpeak")).createHoldToSpeak(() => handlers);
  hold.warmUp();
  await app.pass(0);
}
async function press() {
  // The cancel distance is measured from this 700, so the heights in the tests below only make
  // sense relative to it.
  hold.press(700);
  await app.pass(0);
}

beforeEach(() => start());
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it("hands over one clip with its live recognition", async () => {
  await press();
  // A second press while one is current is ignored; otherwise there would be two pulses.
  hold.press(700);
  expect([phase(), app.phone.pulses]).toEqual(["recording", [18]]);
  await app.pass(2);
  hold.release();
  await app.pass(0);
  const [clip, ...others] = clips;
  expect([others, told, phase(), isClean()]).toEqual([[], [], "idle", true]);
  expect(clip!.realtime!.operationId).toMatch(/^asr_rt_voice_/);
  // The server was never ready.
  expect(await clip!.realtime!.result).toBeNull();
});

it("records with the phone's recorder where it can't hear frame by frame", async () => {
  // Without frames there is nothing to stream, so the live recognition is dropped and the clip
  // carries no `realtime`.
  app.phone.voice.pcm!.beginCapture = async () => false;
  await press();
  await app.pass(2);
  hold.release();
  await app.pass(0);
  expect(clips).toEqual([{ uri: expect.stringContaining(".webm"), durationMs: 2000 }]);
});

it("sends by itself when the time is over", async () => {
  await press();
  // 54.9 s and 0.2 s enclose the moment of the automatic stop. The release that follows must not
  // send a second clip.
  await app.pass(54.9);
  expect(clips).toEqual([]);
  await app.pass(0.2);
  hold.release();
  await app.pass(1);
  expect([clips.length, told, phase()]).toEqual([1, [], "idle"]);
});

// From 700 to 628 is 72, just enough to cancel. Going to 600 cancels as well, but returning to 629
// leaves only 71 and the clip is sent after all.
it.each([
  [[628], 0],
  [[600, 629], 1],
])("after the finger went to %j, sends %i clips", async (path, count) => {
  await press();
  await app.pass(2);
  for (const y of path) hold.move(y);
  hold.release();
  await app.pass(0);
  expect([clips.length, told, phase(), isClean()]).toEqual([count, [], "idle", true]);
  expect(recordings()).toHaveLength(count);
});

it("throws away a touch that was too short, even one that ended before the microphone was open", async () => {
  // The release comes before the recording runs, so it is remembered and carried out once the
  // start is through; the recording is then too short.
  hold.press(700);
  hold.release();
  await app.pass(1);
  await press();
  await app.pass(0.27);
  hold.release();
  await app.pass(0);
  expect([clips, told, recordings(), isClean()]).toEqual([[], ["说话时间太短", "说话时间太短"], [], true]);
});

// Up to 10 the steps are turns of the promise queue, which lets the stop fall between the awaits
// of the start. 2000 stands for milliseconds and stops a running recording.
it.each([0, 1, 3, 10, 2000])("is silent when it is stopped %i steps after the press", async (steps) => {
  hold.press(700);
  if (steps > 100) await app.pass(steps / 1000);
  else for (let i = 0; i < steps; i++) await Promise.resolve();
  hold.stop();
  expect(phase()).toBe("idle");
  await app.pass(1);
  // The audio session must have been given back, too, or nobody else could record.
  expect([clips, told, recordings(), isClean(), app.getActiveAudioSessionOwner()]).toEqual([[], [], [], true, null]);
});

it("sends what the finger has sent, though the app is left at once", async () => {
  const { cancelVoiceCapture } = await import("./voiceRecorder");
  await press();
  await app.pass(2);
  // Nothing is awaited between release and stop: the release marks the press as finishing at once,
  // and that mark is what keeps `stop` from discarding it.
  hold.release();
  app.phone.appState.set("background");
  hold.stop();
  await cancelVoiceCapture();
  await app.pass(0);
  expect([clips.length, told, recordings().length, phase(), isClean()]).toEqual([1, [], 1, "idle", true]);
  // Going to the background ended the live recognition with null, but the clip itself still
  // arrives.
  expect(await clips[0]!.realtime!.result).toBeNull();
});

it.each([
  [true, "云端语音识别已开启，请重新按住说话"],
  [false, "未开启云端语音识别，可在设置 → 隐私与安全中开启"],
])("without any consent asks for it, and records nothing in the same press: %s", async (isGranted, message) => {
  await start({});
  const asked: string[] = [];
  app.registerVoiceConsentPromptHost((kind) => asked.push(kind));
  await press();
  // The prompt waits for the finger to be lifted, so nothing has been asked yet.
  expect([phase(), asked]).toEqual(["authorizing", []]);
  hold.release();
  await app.pass(1);
  expect([told, asked]).toEqual([[], ["stt"]]);
  // Either answer ends the press without a recording; only the message differs.
  await app.completeVoiceConsentPrompt("stt", isGranted);
  await app.pass(0);
  expect([phase(), told, isClean()]).toEqual(["idle", [message], true]);
});

it("asks whether words may be shown while they are spoken once the first of them are sent", async () => {
  await start({ cloudVoiceStt: true });
  const asked: string[] = [];
  app.registerVoiceConsentPromptHost((kind) => asked.push(kind));
  const speak = async () => {
    await press();
    await app.pass(2);
    // Both counts are 0 during the first recording and 1 during the second: the question never
    // opens while he speaks, and it isn't put twice.
    expect([phase(), asked.length]).toEqual(["recording", clips.length]);
    hold.release();
    await app.pass(0);
  };
  await speak();
  expect([asked, clips.map(({ realtime }) => realtime)]).toEqual([["realtime_stt"], [undefined]]);
  await app.completeVoiceConsentPrompt("realtime_stt", true);
  await speak();
  expect([asked.length, told, clips[1]?.realtime]).toEqual([1, [], expect.anything()]);
});

it("speaks of no question where the answer is known", async () => {
  await start({});
  // The refusal is already stored when the press begins, so it fails at once and never shows
  // "authorizing".
  await app.completeVoiceConsentPrompt("stt", false);
  await press();
  expect([phase(), told]).toEqual(["idle", ["未开启云端语音识别，可在设置 → 隐私与安全中开启"]]);
});

it("says what the phone refuses", async () => {
  app.phone.microphone.answer = "blocked";
  await press();
  app.phone.microphone.answer = "granted";
  // Another owner holds the audio session now; the permission is granted, yet the recording can't
  // begin.
  await app.acquireAudioSession("sleep_monitor");
  await press();
  expect(told).toEqual(["需要麦克风权限", "睡眠声音监测正在使用麦克风，请先结束监测再按住说话"]);
  expect(phase()).toBe("idle");
});

// A text goes to the user for a look either because it is itself doubtful, like "嗯", or because
// the server marks it. In every row the recording is deleted afterwards.
it.each([
  [{ text: "我睡不着" }, 200, "sent 我睡不着"],
  [{ text: "嗯" }, 200, "asked 嗯"],
  [{ text: "我睡不着", quality: "needs_review" }, 200, "asked 我睡不着"],
  [{ error: "no_speech" }, 422, "没听清，请按住再说一次"],
])("without a taker for clips, has %j recognised itself", async (answer, status, outcome) => {
  await start(CONSENT, "text");
  app.server[PATH] = () => json(answer, status);
  await press();
  await app.pass(2);
  hold.release();
  await app.pass(0);
  expect([told, phase(), recordings()]).toEqual([[outcome], "idle", []]);
});

it("ends a recognition that is no longer wanted", async () => {
  await start(CONSENT, "text");
  // The server never answers, which holds the press in "transcribing" until `stop` aborts the
  // request.
  app.server[PATH] = hang;
  await press();
  await app.pass(2);
  hold.release();
  await app.pass(0);
  expect(phase()).toBe("transcribing");
  hold.stop();
  await app.pass(0);
  expect([app.sent(PATH)[0]!.signal.aborted, told, recordings()]).toEqual([true, [], []]);
});
