/*
 * Answers requests for speech with a hummed voice, either as one WAV file or as a stream of
 * events. Both ways first pass the same check of text and configuration, then take blocks of
 * samples from hum. The file joins them at once; the stream cuts them into frames of equal size
 * and sends each in base64 between a "start" and an "end" event. The other routes give fixed
 * answers about what the voice service can do.
 */
import { Readable } from "node:stream";
import { pipeline } from "node:stream/promises";
import { type Answer, type Call, refuse, route, textOf } from "./http";
import { hum, joinSamples, wrapWav } from "./voice/sound";

const PROVIDER = "xiaomi";
const MODEL = "velmo-hum";
const PROMPT_VERSION = "voice-profile-v2-preset-only";
const LONGEST_TEXT = 1800;
const FILE_RATE = 16_000;
const STREAM_RATE = 24_000;
/** A fifth of a second: in base64, it stays below the 14,000 characters that a line may have. */
const FRAME_BYTES = STREAM_RATE * 2 * 0.2;
/**
 * Counts audio events alone: a cut comes after "start" and the frames 0 and 1. Speech of two
 * frames or fewer ends normally, as the check stands inside the loop over frames.
 */
const EVENTS_BEFORE_CUT = 2;

function refuseSpeech({ body }: Call): Answer {
  // Spaces around the text don't count, so a text of nothing else is refused, while one of exactly
  // 1800 characters passes.
  const { length } = textOf(body.text).trim();
  if (!length || length > LONGEST_TEXT) return refuse(400, "invalid_text");
  return body.configVersion === PROMPT_VERSION ? undefined : refuse(409, "voice_config_changed");
}

/** The app asks for MP3 and names it so; players look at the bytes, and these are WAV. */
function speakFile(call: Call): Answer {
  const refused = refuseSpeech(call);
  if (refused) return refused;
  const { text, voiceStyleId, scene } = call.body;
  // The scene matters here alone; the stream calls hum without a fourth argument.
  const sound = hum(textOf(text), textOf(voiceStyleId), FILE_RATE, scene === "bedtime" ? 0.24 : undefined);
  return {
    bytes: wrapWav(joinSamples(sound), FILE_RATE),
    type: "audio/mpeg",
    headers: { "X-Tts-Prompt-Version": PROMPT_VERSION, "X-Tts-Provider": PROVIDER, "X-Tts-Model": MODEL },
  };
}

function* framesOf(text: string, voice: string): Generator<Buffer> {
  let waiting: Buffer = Buffer.alloc(0);
  for (const samples of hum(text, voice, STREAM_RATE)) {
    waiting = Buffer.concat([waiting, joinSamples([samples])]);
    // Blocks from hum needn't fit a frame, so the rest waits for the next block. A frame is 24,000
    // * 2 * 0.2 = 9,600 bytes, or 12,800 characters in base64; 10,000 waiting bytes give one frame
    // and leave 400.
    for (; waiting.length >= FRAME_BYTES; waiting = waiting.subarray(FRAME_BYTES))
      yield waiting.subarray(0, FRAME_BYTES);
  }
  if (waiting.length) yield waiting;
}

async function* speechEvents({ body, fault }: Call): AsyncGenerator<string> {
  const print = async (event: string, data: object) => {
    // The delay falls on each event, "start" and "end" included.
    if (fault?.delayMs) await new Promise((resolve) => setTimeout(resolve, fault.delayMs));
    return `event: ${event}\ndata: ${JSON.stringify(data)}\n\n`;
  };
  const format = { sampleRate: STREAM_RATE, channels: 1, format: "pcm16le" };
  yield print("start", { provider: PROVIDER, configVersion: PROMPT_VERSION, ...format });
  let sequence = 0;
  for (const frame of framesOf(textOf(body.text), textOf(body.voiceStyleId))) {
    if (fault?.how === "cut" && sequence === EVENTS_BEFORE_CUT) throw new Error("cut");
    yield print("audio", { sequence, audio: frame.toString("base64") });
    sequence += 1;
  }
  // By now the sequence equals the number of frames sent, so a listener can tell whether one is
  // missing.
  yield print("end", { sequence, outcome: "success" });
}

async function speakStream(call: Call): Promise<Answer> {
  const refused = refuseSpeech(call);
  if (refused) return refused;
  // From here on the status is fixed at 200, so refusals have to come before this line.
  call.response.writeHead(200, { "Content-Type": "text/event-stream", "Cache-Control": "no-store" });
  // The listener may leave at any moment.
  await pipeline(Readable.from(speechEvents(call)), call.response).catch(() => {});
  return undefined;
}

export const speechRoutes = [
  route("POST", "/ai/tts/speech", "any", speakFile),
  route("POST", "/ai/tts/stream", "any", speakStream),
  route("POST", "/ai/voice/events", "any", () => ({ json: { ok: true } })),
  route("GET", "/ai/voice/capabilities", "any", () => ({
    json: { ttsStream: true, asrRealtime: true, asrConsentRevision: "aliyun-asr-v1" },
  })),
  route("GET", "/health/providers", "none", () => {
    const tts = { status: "available", provider: PROVIDER, model: MODEL, promptVersion: PROMPT_VERSION };
    return { json: { voice: { stt: { status: "available" }, tts } } };
  }),
];
