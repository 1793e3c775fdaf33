import { withTimeLimit } from "@/core/async";
import { asRecord } from "@/core/read";
import type { ApiVoiceSession } from "@/features/user/account/captures";
import { openRequest } from "@/features/user/account/request";
import { getNativeVoicePcm, subscribePcmPlayback } from "@/platform/voicePcm";
import type { VoicePcm } from "@/platform/voicePcm.types";
import { createVoiceRequestId } from "../requestId";
import { type VoiceTask, waitForVoiceTask } from "../voiceTask";
import { type ByteReader, readEvents, type ServerSentEvent } from "./sse";

const FIRST_FRAME_MS = 4500;
/** Without another frame, a stream that plays is given up. */
const SILENCE_MS = 95_000;
const PLAY_OUT_MS = 6500;
/** The longest chunk, read slowly, is over long before. */
const LONGEST_STREAM_MS = 900_000;

export interface PcmStreamInput {
  text: string;
  voiceStyleId: string;
  configVersion: string;
  session: ApiVoiceSession;
  task: VoiceTask;
  operationId: string;
  playbackId: string;
}

export interface PcmStreamHandle {
  input: PcmStreamInput;
  /** The stream; nothing when the server does not stream. */
  reader: Promise<ByteReader | undefined>;
  /** Aborts when the stream is closed, by whomever. */
  signal: AbortSignal;
  /** The player has taken a frame. */
  frameTaken(): void;
  close(): void;
}

export interface PcmPlaybackResult {
  status: "completed" | "failed" | "cancelled";
  /** Some of the chunk was heard. */
  audible: boolean;
}

async function openStream(input: PcmStreamInput, signal: AbortSignal): Promise<ByteReader | undefined> {
  const { text, voiceStyleId, configVersion, playbackId, operationId, session, task } = input;
  if (!task.isCurrent()) return undefined;
  const opened = await openRequest({
    path: "/ai/tts/stream",
    body: { text, voiceStyleId, configVersion, playbackId, scene: "chat" },
    token: session.token,
    headers: { Accept: "text/event-stream", "Idempotency-Key": operationId, "X-Request-Id": playbackId },
    timeoutMs: LONGEST_STREAM_MS,
    signal,
  });
  if (typeof opened === "string") return undefined;
  const { response, release } = opened;
  // To release the request ends its body: that comes when the stream is closed, by whomever.
  signal.addEventListener("abort", release);
  if (signal.aborted) release();
  const reader = response.body?.getReader();
  const isStream = response.ok && response.headers.get("Content-Type")?.includes("text/event-stream");
  if (isStream && !signal.aborted) return reader;
  reader?.cancel().catch(() => undefined);
  return undefined;
}

/** Asks for one chunk's sound as a stream, at once; it is closed by itself when nobody plays it soon. */
export function prepareMimoPcm(input: PcmStreamInput): PcmStreamHandle {
  const controller = new AbortController();
  const { signal } = controller;
  const reader = openStream(input, signal).catch(() => undefined);
  const close = () => {
    clearTimeout(timer);
    input.task.signal.removeEventListener("abort", close);
    controller.abort();
    void reader.then((opened) => opened?.cancel()).catch(() => undefined);
  };
  let timer = setTimeout(close, FIRST_FRAME_MS);
  input.task.signal.addEventListener("abort", close);
  if (input.task.signal.aborted) close();
  return {
    input,
    reader,
    signal,
    frameTaken() {
      clearTimeout(timer);
      if (!signal.aborted) timer = setTimeout(close, SILENCE_MS);
    },
    close,
  };
}

/** Checks the order and format of a stream; answers each event's part, or "refused" for one that does not belong. */
function createStreamCheck(configVersion: string) {
  let isStarted = false;
  let count = 0;
  return ({ name, data }: ServerSentEvent): { audio: string } | "ended" | "ignored" | "refused" => {
    const event = asRecord(data) ?? {};
    if (name === "start") {
      const isPlayable =
        event.provider === "xiaomi" &&
        event.configVersion === configVersion &&
        event.sampleRate === 24_000 &&
        event.channels === 1 &&
        event.format === "pcm16le";
      if (isStarted || !isPlayable) return "refused";
      isStarted = true;
      return "ignored";
    }
    if (name === "audio") {
      const { audio, sequence } = event;
      if (!isStarted || sequence !== count || typeof audio !== "string" || !audio) return "refused";
      count += 1;
      return { audio };
    }
    if (name === "end") {
      return count > 0 && event.sequence === count && event.outcome === "success" ? "ended" : "refused";
    }
    return name === "error" ? "refused" : "ignored";
  };
}

/** Hands the stream to the player; true when all of it has arrived. */
async function feed(pcm: VoicePcm, id: string, handle: PcmStreamHandle): Promise<boolean> {
  const { signal, input } = handle;
  const reader = await waitForVoiceTask(handle.reader, signal);
  if (!reader || !(await waitForVoiceTask(pcm.beginPlayback(id), signal))) return false;
  const check = createStreamCheck(input.configVersion);
  for await (const event of readEvents(reader)) {
    const step = check(event);
    if (!input.task.isCurrent() || step === "refused") return false;
    if (step === "ended") return true;
    if (step === "ignored") continue;
    if (!(await waitForVoiceTask(pcm.appendPlayback(id, step.audio), signal))) return false;
    handle.frameTaken();
  }
  return false;
}

/** Plays a prepared chunk. `onRendered`: the server has sent all of it, while its end still sounds. */
export async function playMimoPcm(
  handle: PcmStreamHandle,
  callbacks: { onAudible(): void; onRendered(): void },
): Promise<PcmPlaybackResult> {
  const { task } = handle.input;
  const pcm = getNativeVoicePcm();
  const id = createVoiceRequestId();
  let audible = false;
  let settle: (status: string) => void = () => undefined;
  const settled = new Promise<string>((resolve) => {
    settle = resolve;
  });
  const stop = async () => {
    if (await pcm?.stopPlayback(id).catch(() => false)) audible = true;
  };
  const cancel = () => {
    void stop();
    settle("cancelled");
  };
  const unsubscribe = subscribePcmPlayback(id, (event) => {
    if (event.audible && !audible) {
      audible = true;
      if (task.isCurrent()) callbacks.onAudible();
    }
    if (event.status === "audible") return;
    settle(event.status);
    if (event.status !== "completed") handle.close();
  });
  task.signal.addEventListener("abort", cancel);
  let isCompleted = false;
  try {
    if (pcm && task.isCurrent() && (await feed(pcm, id, handle))) {
      pcm.finishPlayback(id).catch(() => undefined);
      callbacks.onRendered();
      isCompleted = (await withTimeLimit(settled, PLAY_OUT_MS)) === "completed";
    }
  } catch {
    // A broken stream, or a player that does not come to its end.
  }
  handle.close();
  task.signal.removeEventListener("abort", cancel);
  await stop();
  unsubscribe();
  if (!task.isCurrent()) return { status: "cancelled", audible };
  return isCompleted ? { status: "completed", audible: true } : { status: "failed", audible };
}
