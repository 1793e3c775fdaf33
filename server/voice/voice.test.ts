/*
 * Tests the voice routes from outside, over HTTP and WebSocket, against one server started for all
 * tests. The guest token fetched at the start is shared by all requests. Words to be recognised
 * are planted in the server's queue and failures in its faults. Each test uses up the words it
 * plants, since any left over would be heard by the next one.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from "vitest";
import { type RunningServer, startServer } from "../app";
import { hum, joinSamples, wrapWav } from "./sound";

const SPEECH = {
  text: "晚安。睡个好觉",
  voiceStyleId: "a",
  scene: "chat",
  configVersion: "voice-profile-v2-preset-only",
};
let server: RunningServer;
let token: string;

const post = (path: string, body: object | FormData, headers = {}) =>
  fetch(`${server.url}${path}`, {
    method: "POST",
    headers: {
      Authorization: `Bearer ${token}`,
      ...(!(body instanceof FormData) && { "Content-Type": "application/json" }),
      ...headers,
    },
    body: body instanceof FormData ? body : JSON.stringify(body),
  });

beforeAll(async () => {
  server = await startServer();
  // This post comes before there is a token; its answer brings the one that later posts send.
  ({ token } = (await (await post("/auth/guest", { deviceId: "d" })).json()) as { token: string });
});
beforeEach(() => server.faults.clear());
afterAll(() => server.close());

it("speaks as long as the text is, and only in the voice that is in force", async () => {
  const size = async (text: string) =>
    (await (await post("/ai/tts/speech", { ...SPEECH, text })).arrayBuffer()).byteLength;
  // Twice the text must give twice the bytes, within 0.05 of the ratio.
  expect((await size("晚安晚安")) / (await size("晚安"))).toBeCloseTo(2, 1);
  const { headers } = await post("/ai/tts/speech", SPEECH);
  expect(headers.get("content-type")).toBe("audio/mpeg");
  expect(headers.get("x-tts-prompt-version")).toBe(SPEECH.configVersion);
  const old = await post("/ai/tts/speech", { ...SPEECH, configVersion: "old" });
  expect(await old.json()).toEqual({ error: "voice_config_changed" });
});

it("streams sound in numbered events, and breaks off when told to", async () => {
  const text = "晚安。".repeat(20);
  const stream = await (await post("/ai/tts/stream", { ...SPEECH, text })).text();
  const events = stream
    .trimEnd()
    .split("\n\n")
    .map((event) => event.split("\n"));
  // The second line of each event holds its data; the limit counts the "data: " in front too.
  expect(Math.max(...events.map(([, data = ""]) => data.length))).toBeLessThanOrEqual(14_000);
  const data = events.map(([, line = ""]) => JSON.parse(line.slice("data: ".length)));
  expect(data[0]).toMatchObject({ provider: "xiaomi", sampleRate: 24_000, channels: 1, format: "pcm16le" });
  // The first event tells the format and the last the outcome; those between carry sound.
  const sounds = data.slice(1, -1);
  expect(sounds.map(({ sequence }) => sequence)).toEqual(sounds.map((_, index) => index));
  // The outcome takes the next number after the sounds, which are counted from 0.
  expect(data.at(-1)).toEqual({ sequence: sounds.length, outcome: "success" });
  const whole = Buffer.concat(sounds.map(({ audio }) => Buffer.from(audio, "base64")));
  // The joined pieces must equal the whole hum byte for byte, so nothing may be lost or doubled
  // where they are cut.
  expect(whole.equals(joinSamples(hum(text, "a", 24_000)))).toBe(true);

  server.faults.add({ on: "POST /ai/tts/stream", how: "cut" });
  // The break may show in the request or while the body is read, so the expectation spans both.
  await expect(post("/ai/tts/stream", { ...SPEECH, text }).then((response) => response.text())).rejects.toThrow();
});

it("hears a clip's words once for each upload key, and silence as nothing", async () => {
  const upload = async (pcm: Buffer, key: string, type = "audio/wav") => {
    const form = new FormData();
    form.append("file", new File([new Uint8Array(wrapWav(pcm, 16_000))], "clip.wav", { type }));
    return (await post("/ai/stt/transcribe", form, { "Idempotency-Key": key })).json();
  };
  const speech = joinSamples(hum("今天有点累今天有点累", "", 16_000));
  server.heardTexts.push("今天有点累");
  expect(await upload(speech, "1")).toMatchObject({ text: "今天有点累" });
  // The queue is empty by now; the words come from what was kept under key "1".
  expect(await upload(speech, "1")).toMatchObject({ text: "今天有点累" });
  // A new key finds neither kept nor planted words, so the measured length is told.
  expect(await upload(speech, "2")).toMatchObject({ text: "这段录音有 2 秒" });
  // 32000 zero bytes are 16000 samples, one second of silence.
  expect(await upload(Buffer.alloc(32_000), "3")).toEqual({ error: "no_speech" });
  // 62 seconds is past the limit of 60 and its one second of grace. At about 2 MB the file is
  // still well below the size limit, so it is the length that refuses it.
  expect(await upload(Buffer.alloc(32_000 * 62), "4")).toEqual({ error: "audio_too_long" });
  expect(await upload(speech, "5", "text/plain")).toEqual({ error: "audio_type_unsupported" });
});

/** Everything that the recogniser says to a capture of these seconds of sound. */
async function dictate(seconds: number, address = `?token=${token}`): Promise<object[]> {
  // Replacing "http" also turns "https" into "wss".
  const socket = new WebSocket(`${server.url.replace("http", "ws")}/ai/stt/realtime${address}`);
  const messages: { type: string }[] = [];
  await new Promise((resolve, reject) => {
    socket.onerror = reject;
    socket.onopen = () => {
      socket.send(JSON.stringify({ type: "start", captureId: "c", consentRevision: "aliyun-asr-v1" }));
    };
    socket.onmessage = ({ data }) => {
      messages.push(JSON.parse(data));
      const { type } = messages.at(-1)!;
      // An error ends the capture as a final text does, and both are part of the answer; only a
      // failed connection rejects.
      if (type === "final" || type === "error") return resolve(undefined);
      if (type !== "ready") return;
      // More signs than needed are hummed, then cut to whole seconds of 32000 bytes each.
      const speech = joinSamples(hum("今".repeat(seconds * 6), "", 16_000)).subarray(0, seconds * 32_000);
      // A slice is a little over 3 seconds, so 8 seconds go out in three messages and one second
      // in a single one.
      for (let at = 0; at < speech.length; at += 100_000)
        socket.send(new Uint8Array(speech.subarray(at, at + 100_000)));
      socket.send('{"type":"finish"}');
    };
  });
  socket.close();
  return messages;
}

it("recognises while one speaks", async () => {
  server.heardTexts.push("我今晚又睡不着了");
  expect(await dictate(1)).toEqual([
    { captureId: "c", type: "ready" },
    { captureId: "c", type: "partial", text: "我今晚又" },
    { captureId: "c", type: "final", outcome: "success", text: "我今晚又睡不着了" },
  ]);
  // The first capture took the planted words, so this one is told its length.
  expect((await dictate(8)).at(-1)).toMatchObject({ text: "这段录音有 8 秒" });
  // This body replaces the type of the "ready" message, so the capture ends before any sound is
  // sent.
  server.faults.add({ on: "GET /ai/stt/realtime", body: { type: "error", fallback: true } });
  expect(await dictate(1)).toEqual([{ captureId: "c", type: "error", fallback: true }]);
  // Without a token the upgrade is answered with 401, and the socket reports an error instead of
  // opening.
  await expect(dictate(1, "")).rejects.toBeDefined();
});
