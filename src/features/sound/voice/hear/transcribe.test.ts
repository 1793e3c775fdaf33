/*
 * Drives the transcription module on a simulated phone with a simulated server. Before each test
 * the phone starts with the consent given, the server answers with a text and a clip lies on the
 * disk. A test then swaps the answer at `PATH`, calls `transcribeAudioUri`, and looks at three
 * things: the result, the requests that went out, and whether the clip is still there. The reading
 * of answers and file names needs no phone and is checked directly.
 */
import { hang, json, type SpeakingPhone, startSpeaking, tokenOf } from "@tests/speech";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { guessMime, parseSttResponseBody } from "./sttMessages";

const CLIP = "file:///phone/cache/a.m4a";
const PATH = "/ai/stt/transcribe";
const CANCELLED = { text: null, error: "语音识别已取消", errorCode: "request_cancelled" };
const LATE = { text: null, error: "语音识别超时，请重试", errorCode: "voice_timeout" };

let app: SpeakingPhone;
let stt: typeof import("./transcribe");

/**
 * 800 bytes are exactly the smallest size that is sent, so 799 below is refused.
 */
const record = (bytes = 800) => app.phone.disk.write(CLIP, new Uint8Array(bytes));
const isKept = () => app.phone.disk.get(CLIP) !== undefined;
const fail = () => Promise.reject(new Error("offline"));
/**
 * This one pays no heed to the abort signal; it fails by itself after the given time.
 */
const failAfter = (ms: number) => () => new Promise<Response>((_, reject) => setTimeout(() => reject(new Error()), ms));

beforeEach(async () => {
  app = await startSpeaking({ consent: { cloudVoiceStt: true } });
  stt = await import("./transcribe");
  // The spaces around the text must be gone from the result.
  app.server[PATH] = () => json({ text: " 我睡不着 " });
  await record();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it("sends the clip as one file, once, and deletes it", async () => {
  expect(await stt.transcribeAudioUri("/phone/cache/a.m4a", { operationId: "op" })).toEqual({
    text: "我睡不着",
    quality: "unknown",
  });
  const [request, ...others] = app.sent(PATH);
  const file = (request!.body as unknown as FormData).get("file") as File;
  expect([file.name, file.type, file.size, others]).toEqual(["a.m4a", "audio/mp4", 800, []]);
  expect(request!.headers.get("Idempotency-Key")).toBe("op");
  expect(request!.headers.get("Authorization")).toBe(`Bearer ${tokenOf("me")}`);
  expect(isKept()).toBe(false);
});

it("keeps the clip for a caller that may try again", async () => {
  app.server[PATH] = fail;
  expect(await stt.transcribeAudioUri(CLIP, { deleteAfter: false })).toMatchObject({ errorCode: "network" });
  // Two requests but one distinct key: the second try repeats the key of the first, even when the
  // caller gave none.
  const keys = app.sent(PATH).map(({ headers }) => headers.get("Idempotency-Key"));
  expect([keys.length, new Set(keys).size, isKept()]).toEqual([2, 1, true]);
});

it.each([
  [0, "录音文件为空"],
  [799, "录音太短，请按住多说一会"],
])("does not send %i bytes", async (bytes, error) => {
  await record(bytes);
  expect(await stt.transcribeAudioUri(CLIP)).toEqual({ text: null, error, errorCode: "audio_invalid" });
  expect([app.sent(PATH), isKept()]).toEqual([[], false]);
});

it("needs the consent and a session, which it opens for a guest who has none", async () => {
  vi.spyOn(console, "warn").mockImplementation(() => undefined);
  await (await import("@/features/user/account/session")).clearApiSession();
  const speak = () => stt.transcribeAudioUri(CLIP, { deleteAfter: false });
  expect(await speak()).toMatchObject({ error: "无法建立安全语音会话", errorCode: "unauthorized" });
  await app.updatePrivacyConsent({ cloudVoiceStt: false });
  // The session is still missing here, but the consent is checked first, so its message wins.
  expect(await speak()).toEqual({ text: null, error: "请先在数据与隐私中同意云端语音识别" });
  expect(app.sent(PATH)).toEqual([]);
  await app.updatePrivacyConsent({ cloudVoiceStt: true });
  app.server["/auth/guest"] = () => json({ token: tokenOf("new") });
  expect((await speak()).text).toBe("我睡不着");
});

it("gives a hanging upload 45 seconds, and no second try after them", async () => {
  app.server[PATH] = hang;
  const hanging = stt.transcribeAudioUri(CLIP, { deleteAfter: false });
  await app.pass(45);
  expect([await hanging, app.sent(PATH).length, app.sent(PATH)[0]!.signal.aborted]).toEqual([LATE, 1, true]);

  // The first try fails after 30 seconds, which leaves room for a second; that one fails at 60,
  // past the limit of 45, so the result is a timeout and not a network error. The count of 3
  // includes the hanging upload from above.
  app.server[PATH] = failAfter(30_000);
  const slow = stt.transcribeAudioUri(CLIP);
  await app.pass(60);
  expect([await slow, app.sent(PATH).length]).toEqual([LATE, 3]);
});

it.each<[string, () => unknown]>([
  ["by whoever cancels all", () => stt.cancelActiveSttRequests()],
  ["with the consent", () => app.updatePrivacyConsent({ cloudVoiceStt: false })],
  ["with the account", () => app.invalidateMemoryScope()],
])("ends at once %s", async (_how, end) => {
  app.server[PATH] = hang;
  const running = stt.transcribeAudioUri(CLIP);
  await app.pass(1);
  expect(app.sent(PATH)).toHaveLength(1);
  await end();
  expect([await running, isKept()]).toEqual([CANCELLED, false]);
});

it("sends nothing for a caller who has given up", async () => {
  // The signal is aborted before the call, so no check and no upload runs, but the clip is deleted
  // all the same.
  expect(await stt.transcribeAudioUri(CLIP, { signal: AbortSignal.abort() })).toEqual(CANCELLED);
  expect([app.sent(PATH), isKept()]).toEqual([[], false]);
});

// `toString` exists on every plain object, so it shows that only the table's own codes are looked
// up; the server's trimmed message is used instead. An unknown code such as `server_error` is
// still handed on, with the general text.
it.each([
  ['{"text":"好","quality":"needs_review"}', 200, { text: "好", quality: "needs_review" }],
  ['{"text":" "}', 200, { text: null, error: "没听清，请按住再说一次" }],
  ["null", 200, { text: null, error: "没听清，请按住再说一次" }],
  ["<html>", 500, { text: null, error: "语音识别暂不可用，请稍后重试" }],
  ['{"text":1}', 500, { text: null, error: "语音识别暂不可用，请稍后重试" }],
  ['{"error":"voice_busy"}', 503, { text: null, error: "语音服务正忙，请稍后再试", errorCode: "voice_busy" }],
  ['{"error":"server_error"}', 500, { text: null, error: "语音识别暂不可用，请稍后重试", errorCode: "server_error" }],
  ['{"error":"toString","message":" 稍等 "}', 400, { text: null, error: "稍等", errorCode: "toString" }],
])("reads %s with the status %i", (body, status, result) => expect(parseSttResponseBody(body, status)).toEqual(result));

it("does not trust the words of a refused session", async () => {
  // The body holds a usable text, but the status 401 decides before the body is read.
  app.server[PATH] = () => json({ text: "好", error: "x" }, 401);
  expect(await stt.transcribeAudioUri(CLIP)).toEqual({
    text: null,
    error: "安全语音会话已失效，请重试",
    errorCode: "unauthorized",
  });
});

it("knows a clip by its name", () => {
  expect(["blob:x#a.WEBM", "a.wav", "a.m4a"].map(guessMime)).toEqual(["audio/webm", "audio/wav", "audio/mp4"]);
});
