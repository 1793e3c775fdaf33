import { vi } from "vitest";
import type { Disk } from "./phones";

export const VERSION = "voice-profile-v2-preset-only";
const FRAME_SECONDS = 0.2;
/** A fifth of a second of silence. */
const FRAME = Buffer.alloc(24_000 * 2 * FRAME_SECONDS).toString("base64");

type Json = Record<string, unknown>;
interface Request {
  path: string;
  body: Json;
  headers: Headers;
  signal: AbortSignal;
}
type Handler = (request: Request) => Response | Promise<Response>;

export const tokenOf = (sub: string, type = "guest") =>
  ["", btoa(JSON.stringify({ sub, type, exp: 4e9 })), ""].join(".");

export const json = (body: object, status = 200) => new Response(JSON.stringify(body), { status });
export const refuse = (error: string, status = 503) => json({ error }, status);

/** A request that is never answered. */
export const hang: Handler = () => new Promise(() => undefined);

const givenUp = (signal: AbortSignal) =>
  new Promise<never>((_, reject) => signal.addEventListener("abort", () => reject(new Error("aborted"))));

export const speech = (bytes: BodyInit = "sound", headers: Json = {}): Response =>
  new Response(bytes, {
    headers: { "Content-Type": "audio/mpeg", "X-Tts-Prompt-Version": VERSION, "X-Tts-Provider": "xiaomi", ...headers },
  });

export const START = { provider: "xiaomi", configVersion: VERSION, sampleRate: 24_000, channels: 1, format: "pcm16le" };
export const eventText = (name: string, data: unknown) => `event: ${name}\ndata: ${JSON.stringify(data)}\n\n`;

/** The stream of a spoken text, handed out as fast as it is read. */
export function stream(seconds: number, end: "success" | "cut" | "stuck" = "success"): Response {
  const count = Math.round(seconds / FRAME_SECONDS);
  const texts = [eventText("start", START)];
  for (let sequence = 0; sequence < count; sequence++) texts.push(eventText("audio", { sequence, audio: FRAME }));
  if (end === "success") texts.push(eventText("end", { sequence: count, outcome: end }));
  return streamOf(texts, end === "stuck");
}

export function streamOf(texts: string[], isStuck = false): Response {
  const parts = texts.values();
  const body = new ReadableStream({
    pull(controller) {
      const { done, value } = parts.next();
      if (done && isStuck) return new Promise(() => undefined);
      if (done) controller.close();
      else controller.enqueue(new TextEncoder().encode(value));
    },
  });
  return new Response(body, { headers: { "Content-Type": "text/event-stream" } });
}

/** A phone whose clock is in the test's hand, with the voice features on it and a server made of functions. */
export async function startSpeaking({ consent = { cloudNeuralTts: true } as Json, session = true } = {}) {
  vi.resetModules();
  vi.useFakeTimers({
    toFake: ["setTimeout", "clearTimeout", "setInterval", "clearInterval", "Date"],
    now: new Date().setHours(20, 0),
  });
  vi.stubEnv("EXPO_PUBLIC_API_BASE_URL", "https://api.test");
  (globalThis as { phoneDisk?: Disk }).phoneDisk = new Map();

  const requests: Request[] = [];
  const server: Record<string, Handler> = {
    "/health/providers": () =>
      json({ voice: { tts: { status: "available", provider: "xiaomi", promptVersion: VERSION } } }),
    "/ai/voice/capabilities": () => json({ ttsStream: true, asrRealtime: true, asrConsentRevision: "aliyun-asr-v1" }),
    "/ai/voice/events": () => json({}),
    "/ai/tts/speech": () => speech(),
    "/ai/tts/stream": ({ body }) => stream(String(body.text).length / 5),
  };
  vi.stubGlobal("fetch", async (address: string, init: RequestInit) => {
    const path = new URL(address).pathname;
    const body = typeof init.body === "string" ? JSON.parse(init.body) : (init.body ?? {});
    const request = { path, body, headers: new Headers(init.headers), signal: init.signal! };
    requests.push(request);
    const response = await Promise.race([server[path]!(request), givenUp(request.signal)]);
    // As in a real response, the signal ends the body too.
    const content = response.body?.pipeThrough(new TransformStream(), { signal: request.signal });
    return new Response(content, response);
  });

  const { phone } = await import("@simulator/phone");
  phone.disk.mount();
  phone.lock.watchTimers();
  if (consent) await phone.secure.store.setItem("@velmo_privacy_consent_v1", JSON.stringify(consent));
  const { storeSession } = await import("@/features/user/account/session");
  if (session) await storeSession(tokenOf("me"), "guest");
  const [orchestrator, consentStore, prefs, voiceConsent, audioSession, scope] = await Promise.all([
    import("@/features/sound/voice/speak/speechOrchestrator"),
    import("@/features/user/consent/consentStore"),
    import("@/features/sound/voice/voicePrefs"),
    import("@/features/sound/voice/voiceConsent"),
    import("@/features/sound/voice/audioSession"),
    import("@/features/mind/memory/memoryScope"),
  ]);
  return {
    phone,
    server,
    requests,
    ...orchestrator,
    ...consentStore,
    ...prefs,
    ...voiceConsent,
    ...audioSession,
    ...scope,
    sent: (path: string) => requests.filter((request) => request.path === path),
    /** What the server was told, in order. */
    told: () =>
      requests
        .filter(({ path }) => path === "/ai/voice/events")
        .map(({ body }) => [body.outcome, body.reasonCode].filter(Boolean).join(" ")),
    pass: (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000),
    isSilent: () => phone.audio.sounding().length === 0 && !phone.voice.isSpeaking(),
  };
}

export type SpeakingPhone = Awaited<ReturnType<typeof startSpeaking>>;
