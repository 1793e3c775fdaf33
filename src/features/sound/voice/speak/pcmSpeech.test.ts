/*
 * Feeds scripted event streams to the speech that plays frame by frame, and checks how each ends:
 * its status, whether anything was heard and whether it was rendered whole. The last test asks for
 * the server's capabilities and checks how long an answer is believed. Time is moved on by the
 * simulated phone, so a call that needs time is started first and awaited after it has passed.
 */
import { eventText, hang, json, type SpeakingPhone, START, startSpeaking, streamOf } from "@tests/speech";
import { afterEach, beforeEach, expect, it, vi } from "vitest";

/**
 * Silence: 24,000 zero bytes give 32,000 characters, of which 12,800 are kept, which decode to
 * 9,600 bytes.
 */
const AUDIO = Buffer.alloc(24_000).toString("base64").slice(0, 12_800);
const start = eventText("start", START);
const audio = (sequence: number, sound = AUDIO) => eventText("audio", { sequence, audio: sound });
/** More frames than are taken ahead of what is heard, so that what follows comes while it sounds. */
const HEARD = 20;
/**
 * The frames are numbered from 0 to 19, so the next one due is 20.
 */
const heard = [start, ...Array.from({ length: HEARD }, (_, sequence) => audio(sequence))];
/**
 * The end carries the number of frames sent: after frames 0 and 1 it says 2.
 */
const end = (sequence: number, outcome = "success") => eventText("end", { sequence, outcome });

let app: SpeakingPhone;
let tasks: typeof import("../voiceTask");
let pcm: typeof import("./pcmSpeech");
let capabilities: typeof import("../voiceCapabilities");

beforeEach(async () => {
  app = await startSpeaking();
  await app.loadPrivacyConsent();
  [tasks, pcm, capabilities] = await Promise.all([
    import("../voiceTask"),
    import("./pcmSpeech"),
    import("../voiceCapabilities"),
  ]);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

async function bindTask() {
  const task = tasks.createVoiceTask("tts");
  return { task, session: (await task.bindCloud())! };
}

async function play() {
  const input = {
    text: "晚安",
    voiceStyleId: "a",
    configVersion: START.configVersion,
    operationId: "o",
    playbackId: "p",
  };
  const onRendered = vi.fn();
  const playing = pcm.playMimoPcm(pcm.prepareMimoPcm({ ...input, ...(await bindTask()) }), {
    onAudible: () => undefined,
    onRendered,
  });
  await app.pass(10);
  // Rendered means reported exactly once; a second report would fail the test as well.
  return { ...(await playing), isRendered: onRendered.mock.calls.length === 1 };
}

const completed = { status: "completed", audible: true, isRendered: true };
/**
 * The stream broke after sound had been heard, unlike the next case, where it failed before any.
 */
const broken = { status: "failed", audible: true, isRendered: false };
const unheard = { status: "failed", audible: false, isRendered: false };

// Faults at the start leave the speech unheard; the others follow 20 good frames and break it
// midway. The gap sends frame 21 where 20 is due, and the wrong count claims 21 frames after 20.
// The error is followed by a correct end, which must not turn it into a success.
it.each([
  ["a whole stream", [start, audio(0), audio(1), eventText("note", 1), end(2)], completed],
  ["lines that end as in files", [start, audio(0), end(1)].map((text) => text.replaceAll("\n", "\r\n")), completed],
  ["pieces cut anywhere", (start + audio(0) + end(1)).split(/(?<=e)/), completed],
  ["another sample rate", [eventText("start", { ...START, sampleRate: 16_000 }), audio(0), end(1)], unheard],
  ["another profile", [eventText("start", { ...START, configVersion: "old" }), audio(0), end(1)], unheard],
  ["sound before the start", [audio(0), start, end(0)], unheard],
  ["a gap", [...heard, audio(HEARD + 1), end(HEARD + 2)], broken],
  ["an empty frame", [...heard, audio(HEARD, ""), end(HEARD + 1)], broken],
  ["a wrong count", [...heard, end(HEARD + 1)], broken],
  ["a failure at the end", [...heard, end(HEARD, "failed")], broken],
  ["an error", [...heard, eventText("error", {}), end(HEARD)], broken],
  ["a line too long", [...heard, audio(HEARD, "A".repeat(14_001)), end(HEARD + 1)], broken],
  ["a line without end", [...heard, "x".repeat(15_001), "\n\n", end(HEARD)], broken],
  ["no JSON", [...heard, "event: end\ndata: {\n\n"], broken],
])("judges %s", async (_, texts, expected) => {
  app.server["/ai/tts/stream"] = () => streamOf([...texts]);
  expect(await play()).toEqual(expected);
  // However the stream ends, no sound goes on and no timer is left behind.
  expect([app.isSilent(), vi.getTimerCount()]).toEqual([true, 0]);
});

it("gives up a player that does not come to its end", async () => {
  app.server["/ai/tts/stream"] = () => streamOf([start, audio(0), end(1)]);
  // The player never reports that it has played out. All frames were still handed over, so the
  // speech counts as rendered although its status is failed.
  app.phone.voice.pcm!.finishPlayback = async () => undefined;
  expect(await play()).toEqual({ ...completed, status: "failed" });
});

it("asks what the server can do once in a while, and only believes a plain yes", async () => {
  const { session } = await bindTask();
  // The text "true" is not the value true, so ttsStream comes out as false.
  app.server["/ai/voice/capabilities"] = () => json({ ttsStream: "true", asrRealtime: true, asrConsentRevision: "r" });
  // Two questions at once share one request, which the count below confirms.
  const answers = await Promise.all([1, 2].map(() => capabilities.getVoiceStreamCapabilities(session)));
  expect(answers[0]).toEqual({ ttsStream: false, asrRealtime: true, asrConsentRevision: "r" });
  expect(capabilities.peekVoiceStreamCapabilities()).toEqual(answers[0]);
  expect(app.sent("/ai/voice/capabilities")).toHaveLength(1);
  await app.pass(31);
  // After 31 seconds the answer is too old to be believed, and a peek says no again.
  expect(capabilities.peekVoiceStreamCapabilities().asrRealtime).toBe(false);
  app.server["/ai/voice/capabilities"] = hang;
  const late = capabilities.getVoiceStreamCapabilities(session);
  // A server that does not answer holds the caller up for no longer than this; both abilities then
  // count as absent.
  await app.pass(1.5);
  expect(await late).toEqual({ ttsStream: false, asrRealtime: false });
});
