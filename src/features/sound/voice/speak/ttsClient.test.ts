/*
 * Runs the cloud voice's client and the health checks built on it against a simulated server,
 * whose answers each test replaces by path. The recorded requests show what was sent and how
 * often, which is how retries and cached lookups are told apart from fresh ones. Modules are
 * imported after the simulated app has started, and a real task supplies the session for the
 * requests.
 */
import { hang, json, refuse, type SpeakingPhone, speech, startSpeaking, VERSION } from "@tests/speech";
import { afterEach, beforeEach, expect, it, vi } from "vitest";

const URL = "/ai/tts/speech";
let app: SpeakingPhone;
let client: typeof import("./ttsClient");
let health: typeof import("./ttsHealth");
let task: import("../voiceTask").VoiceTask;
let session: import("@/features/user/account/captures").ApiVoiceSession;

beforeEach(async () => {
  app = await startSpeaking();
  await app.loadPrivacyConsent();
  [client, health] = await Promise.all([import("./ttsClient"), import("./ttsHealth")]);
  task = (await import("../voiceTask")).createVoiceTask("tts");
  session = (await task.bindCloud())!;
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * A function rather than a constant, because task and session are made anew before each test.
 */
const request = () => ({
  text: "晚安",
  scene: "chat" as const,
  voiceStyleId: "a",
  task,
  session,
  requestId: "r",
  operationId: "r:0:0",
  configVersion: VERSION,
  provider: "xiaomi",
});

it("names the operation, so that a repeated request is rendered once", async () => {
  expect(await client.requestTtsSpeech(request())).toMatchObject({ configVersion: VERSION, provider: "xiaomi" });
  const [{ body, headers }] = app.sent(URL) as [(typeof app.requests)[0]];
  // An exact match: the provider stays out of the body and serves only to check the answer.
  expect(body).toEqual({ text: "晚安", voiceStyleId: "a", scene: "chat", configVersion: VERSION, playbackId: "r" });
  const names = ["Authorization", "X-Request-Id", "Idempotency-Key"];
  expect(names.map((name) => headers.get(name))).toEqual([`Bearer ${session.token}`, "r", "r:0:0"]);
});

// Any answer from the server, even a 500 with HTML, is final. The single request proves that only
// a failed connection is repeated.
it.each([
  ["session", () => json({ error: "x" }, 401)],
  ["voice_busy", () => refuse("voice_busy")],
  ["timeout", () => refuse("voice_timeout")],
  ["network", () => new Response("<html>", { status: 500 })],
  ["voice_config_changed", () => speech("sound", { "X-Tts-Prompt-Version": "new" })],
  ["voice_config_changed", () => speech("sound", { "X-Tts-Provider": "siliconflow" })],
  ["invalid_response", () => speech("sound", { "Content-Type": "application/json" })],
  ["invalid_response", () => speech("")],
])("answers %s at once", async (error, answer) => {
  app.server[URL] = answer;
  expect(await client.requestTtsSpeech(request())).toEqual({ bytes: null, error });
  expect(app.sent(URL)).toHaveLength(1);
});

it("tries a lost connection once more, with the time that is left", async () => {
  app.server[URL] = async () => {
    await new Promise((resolve) => setTimeout(resolve, 30_000));
    // Set while the first attempt is still running, so the second one meets a server that does not
    // answer.
    app.server[URL] = hang;
    throw new TypeError("no connection");
  };
  let result: unknown;
  void client.requestTtsSpeech(request()).then((answer) => {
    result = answer;
  });
  // The first attempt uses 30 s of the 90, which leaves 60 for the second. After 89 s both are
  // sent and nothing is decided; at 91 s the shared time has run out. A fresh limit for each
  // attempt would end at 120 s.
  await app.pass(89);
  expect([result, app.sent(URL).length]).toEqual([undefined, 2]);
  await app.pass(2);
  expect(result).toEqual({ bytes: null, error: "timeout" });
});

it("says nothing of a request that is no longer wanted", async () => {
  app.server[URL] = () => refuse("voice_busy");
  await health.synthesizeSpeech(request());
  app.server[URL] = hang;
  const late = health.synthesizeSpeech(request());
  await app.pass(1);
  task.abort();
  expect(await late).toEqual({ bytes: null, error: "cancelled" });
  // The cancelled request leaves the earlier error in place, so the hint for the user still names
  // a real cause.
  expect(health.getLastTtsApiError()).toBe("voice_busy");
  expect(health.friendlyTtsFallbackHint("voice_busy")).toBe("云端朗读正忙，已切换系统朗读");
});

it("looks the voice up again when the server has changed it", async () => {
  await health.currentTtsRenderProfile();
  await health.currentTtsRenderProfile();
  expect(app.sent("/health/providers")).toHaveLength(1);
  // This refusal has to drop the remembered profile; otherwise the next lookup would still return
  // the old version.
  app.server[URL] = () => refuse("voice_config_changed", 409);
  await health.synthesizeSpeech(request());
  app.server["/health/providers"] = () => json({ voice: { tts: { status: "not_configured", promptVersion: "new" } } });
  expect(await health.currentTtsRenderProfile()).toMatchObject({ version: "new", available: false });
});

it("tells why replies are not read in Velmo's voice, and asks the server once in ten minutes", async () => {
  expect([await health.checkNeuralTtsHealth(), await health.checkNeuralTtsHealth()]).toEqual([
    { ok: true },
    { ok: true },
  ]);
  expect(app.sent("/health/providers")).toHaveLength(1);
  // Passing true asks afresh despite the remembered answer. The changes add up from one call to
  // the next: the server still says "not_configured" when the voice is switched off, and it is
  // still off when consent is withdrawn. So the hints also show the order of precedence: consent,
  // then the setting, then the server.
  const hintAfter = async (change: () => unknown) => {
    await change();
    return (await health.checkNeuralTtsHealth(true)).hint;
  };
  const answer = (status: string) => () => {
    app.server["/health/providers"] = () => json({ voice: { tts: { status } } });
  };
  expect(await hintAfter(answer("circuit_open"))).toBe("Velmo原声暂时繁忙，当前为系统朗读");
  expect(await hintAfter(answer("not_configured"))).toBe("Velmo原声暂不可用，当前为系统朗读");
  expect(await hintAfter(() => app.saveVoicePrefs({ useNeuralTts: false }))).toBe("已关闭Velmo原声，当前为系统朗读");
  const refused = await hintAfter(() => app.updatePrivacyConsent({ cloudNeuralTts: false }));
  expect(refused).toBe("未授权云端神经朗读，当前为系统朗读");
});
