/*
 * Runs one live recognition against a fake socket and a simulated phone and checks the answer that
 * `finish` promises. Before each test the capture exists and the phone already delivers frames,
 * but nothing is connected. `connect` opens the socket, and `stream` also lets the server say it
 * is ready. The endings fall into three groups: an answer from the server, null for an upload, and
 * a silent cancellation.
 */
import { type FakeSocket, stubSockets } from "@tests/socket";
import { type SpeakingPhone, startSpeaking } from "@tests/speech";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { RealtimeVoiceCapture } from "./realtimeCapture";

const CONSENT = { cloudVoiceStt: true, cloudRealtimeStt: true };
const CANCELLED = { text: null, error: "实时识别已取消，请重新录音", errorCode: "request_cancelled" };
const NOTHING_HEARD = { text: null, error: "没听清，请按住再说一次", errorCode: "no_speech" };

let app: SpeakingPhone;
let sockets: typeof FakeSocket;
let capture: RealtimeVoiceCapture;
let shown: string[];

/**
 * There is no socket before `activate` has run, so this is for use after `connect`.
 */
const socket = () => sockets.opened[0]!;
/**
 * Can also be called when the capture is over; the promise then already has its answer.
 */
const release = () => capture.finish(Date.now()).result;
/** A frame comes every 128 ms. */
const speak = (seconds: number) => app.pass(seconds);

async function connect() {
  // Not awaited: the passing of 0 seconds lets the session arrive and the socket open, then
  // `accept` triggers the "start" message.
  void capture.activate();
  await app.pass(0);
  socket().accept();
}
async function stream() {
  await connect();
  socket().say({ type: "ready" });
}

beforeEach(async () => {
  app = await startSpeaking({ consent: CONSENT });
  await app.loadPrivacyConsent();
  sockets = stubSockets();
  shown = [];
  const { createRealtimeVoiceCapture } = await import("./realtimeCapture");
  capture = createRealtimeVoiceCapture(Date.now(), (text) => shown.push(text));
  // Frames flow from here on, before `activate`, and are kept until the server is ready.
  await app.phone.voice.pcm!.beginCapture(capture.operationId);
});
afterEach(async () => {
  await app.phone.voice.pcm!.endCapture(capture.operationId, true);
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it("shows the words while they are spoken and answers with the whole", async () => {
  // In this second 7 frames are buffered. After the next one 2000 / 128 gives 15 full frames, and
  // the server must have got all of them, the early ones included.
  await speak(1);
  await stream();
  await speak(1);
  socket().say({ type: "partial", text: " 我今晚 " });
  const result = release();
  // A partial text after the release is ignored. The two empty strings in `shown` come from
  // `finish` and from the end of the capture.
  socket().say({ type: "partial", text: "late" });
  await speak(1);
  socket().say({ type: "final", outcome: "success", text: " 我今晚睡不着 " });
  expect(await result).toEqual({ text: "我今晚睡不着" });
  expect(shown).toEqual(["我今晚", "", ""]);
  expect(socket().heard()).toEqual(["start", 15, "finish"]);
  expect(JSON.parse(String(socket().sent[0]))).toEqual({
    type: "start",
    captureId: capture.operationId,
    consentRevision: "aliyun-asr-v1",
  });
  await app.pass(0);
  // The latency of 1000 ms runs from the release to the final text; the 2000 ms run from the press
  // to the first partial one.
  expect(app.sent("/ai/voice/events").map(({ body }) => body)).toEqual([
    {
      outcome: "asr_realtime_success",
      latencyMs: 1000,
      scene: "chat",
      engine: "neural",
      firstTranscriptMs: 2000,
      requestId: capture.operationId,
      providerId: "aliyun",
    },
  ]);
});

// Null leaves the recording to an upload; an object is the final word. Silence wins over a text
// that comes with it, and a message for another capture is not believed.
it.each([
  [{ type: "final", outcome: "success", text: "  " }, NOTHING_HEARD],
  [{ type: "final", outcome: "silence", text: "x" }, NOTHING_HEARD],
  [{ type: "error", fallback: true, reason: "x" }, null],
  [{ type: "error" }, { text: null, error: "实时识别未完成，请重试", errorCode: "audio_invalid" }],
  [
    { type: "error", reason: "quota_exceeded" },
    { text: null, error: "今天的语音识别额度已用完", errorCode: "quota_exceeded" },
  ],
  [{ type: "final", captureId: "another" }, null],
])("ends with %j as %j", async (message, expected) => {
  await stream();
  // Letting go comes first, because a "final" message before that is ignored.
  const result = release();
  socket().say(message);
  expect(await result).toEqual(expected);
  expect(socket().readyState).toBe(3);
});

// The numbers lie at the limits: 2.8 s bring 21 frames where 20 can wait, and 1.9 s and 3.6 s are
// the two time limits.
it.each<[string, () => unknown]>([
  ["more sound comes than can wait", () => speak(2.8)],
  ["the server is not ready in time", () => connect().then(() => app.pass(1.9))],
  ["the user lets go before the server is ready", connect],
  ["the final text does not come", () => stream().then(() => Promise.all([release(), app.pass(3.6)]))],
  ["the app is left", () => stream().then(() => app.phone.appState.set("background"))],
  [
    "the app is left after the last word",
    async () => {
      await stream();
      void release();
      app.phone.appState.set("background");
    },
  ],
  ["the connection closes", () => stream().then(() => socket().onclose?.())],
  [
    "the connection is too slow",
    async () => {
      await stream();
      // One byte above the allowed backlog; the next frame, at most 128 ms later, notices it.
      socket().bufferedAmount = 96_001;
      await speak(0.2);
    },
  ],
  ["the server says something unreadable", () => stream().then(() => socket().onmessage?.({ data: "x" }))],
])("leaves the recording to an upload when %s", async (_when, happen) => {
  await happen();
  expect(await release()).toBeNull();
});

it.each<[string, () => unknown]>([
  ["the consent is withdrawn", () => app.updatePrivacyConsent({ cloudRealtimeStt: false })],
  ["the account changes", () => app.invalidateMemoryScope()],
  ["it is cancelled", () => capture.cancel()],
])("is silent once %s", async (_when, happen) => {
  await stream();
  await happen();
  // What the server had heard at the cancellation must not grow while he speaks on.
  const heard = socket().heard();
  await speak(1);
  expect([await release(), socket().heard()]).toEqual([CANCELLED, heard]);
  // A cancelled capture isn't reported, even though it was released.
  await app.pass(0);
  expect(app.sent("/ai/voice/events")).toEqual([]);
});
