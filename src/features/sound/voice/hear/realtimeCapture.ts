/*
 * Streams the sound of a running recording to the server and turns the replies into live words and
 * one final result. Frames wait in `early` until the server says "ready", then pass straight
 * through `send`. `activate` opens the connection, and `finish` asks for the final text and hands
 * out the promise of it. Every ending, whether a text, a failure, a timeout or a cancellation,
 * goes through `settle`, which counts only once and releases everything. Null means that the
 * recording should be uploaded instead.
 */
import { asRecord, asText, parseJson } from "@/core/read";
import { API_BASE_URL } from "@/features/user/account/apiConfig";
import type { ApiVoiceSession } from "@/features/user/account/captures";
import { subscribePrivacyConsent } from "@/features/user/consent/consentStore";
import { canUseRealtimeVoiceStt } from "@/features/user/consent/gates";
import { subscribeAppState } from "@/platform/appState";
import { openAuthorizedSocket } from "@/platform/authorizedSocket";
import { base64ToBytes } from "@/platform/base64";
import { subscribePcmFrames } from "@/platform/voicePcm";
import { createVoiceRequestId } from "../requestId";
import { ALIYUN_STT_CONSENT_REVISION } from "../voiceCapabilities";
import { reportClientVoiceEvent } from "../voiceEvents";
import { createVoiceTask } from "../voiceTask";
import { NOT_HEARD, type SttResult, sttFailure } from "./sttMessages";
import type { RealtimeFinish } from "./voiceClip";

export interface RealtimeVoiceCapture {
  /** Names the recording, the recognition and a later upload of the same clip. */
  operationId: string;
  /**
   * Resolves when the connection has been started, not when the server is ready. Failures show in
   * the result and don't reject.
   */
  activate(): Promise<void>;
  cancel(): void;
  /** The user let go: the text comes soon, or the recording has to be uploaded. */
  finish(releasedAt: number): RealtimeFinish;
}

/**
 * At 128 ms a frame this is about 2.5 s of sound.
 */
const EARLY_FRAMES = 20;
/**
 * Runs from `activate` and so includes the wait for the session.
 */
const READY_LIMIT_MS = 1900;
const FINAL_LIMIT_MS = 3600;
const LARGEST_BACKLOG_BYTES = 96_000;
/**
 * Characters of a single message; a longer one isn't even parsed.
 */
const LONGEST_MESSAGE = 16_000;
const OPEN = 1;

/**
 * `report` recognises a cancellation by comparing with this very object, so a copy with the same
 * content would be reported.
 */
const CANCELLED = sttFailure("实时识别已取消，请重新录音", "request_cancelled");

/**
 * A missing or empty reason becomes "audio_invalid".
 */
function failureOf(reason: string | undefined): SttResult {
  const error = reason === "quota_exceeded" ? "今天的语音识别额度已用完" : "实时识别未完成，请重试";
  return sttFailure(error, reason || "audio_invalid");
}

/**
 * Has the words recognised while they are spoken. The same sound is recorded too, so that everything that goes wrong
 * here is answered with null: then the recording is uploaded. `showText` gets the words so far.
 */
export function createRealtimeVoiceCapture(pressedAt: number, showText: (text: string) => void): RealtimeVoiceCapture {
  // The same id selects the sound frames, marks the messages in both directions and names the
  // report.
  const operationId = `asr_rt_${createVoiceRequestId()}`;
  const task = createVoiceTask("stt");
  let early: Uint8Array<ArrayBuffer>[] = [];
  let session: ApiVoiceSession | null = null;
  let socket: WebSocket | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isReady = false;
  let releasedAt: number | undefined;
  let firstTranscriptMs: number | undefined;
  /** Undefined until the capture is over. */
  let settled: SttResult | null | undefined;
  // Only a placeholder for the type: the promise below sets the real one at once.
  let resolve: (result: SttResult | null) => void = () => undefined;
  const result = new Promise<SttResult | null>((settle) => {
    resolve = settle;
  });

  // Null is a valid outcome, so only undefined can mean "still running".
  const isOver = () => settled !== undefined;
  const isAllowed = () => task.isCurrent() && canUseRealtimeVoiceStt();
  const fallBack = () => settle(null);
  const cancel = () => settle(CANCELLED);
  // Both limits share one timer, so a new limit replaces the one before.
  const limit = (ms: number) => {
    clearTimeout(timer);
    timer = setTimeout(fallBack, ms);
  };

  function report() {
    // Needs the release as well as the outcome, and either may come first. That is why both
    // `settle` and `finish` call this.
    if (releasedAt === undefined || settled === undefined || settled === CANCELLED) return;
    const ending = settled === null ? "fallback" : settled.text ? "success" : "failed";
    reportClientVoiceEvent(
      {
        outcome: `asr_realtime_${ending}`,
        latencyMs: Date.now() - releasedAt,
        scene: "chat",
        engine: "neural",
        firstTranscriptMs,
        reasonCode: settled?.errorCode,
        requestId: operationId,
        providerId: "aliyun",
      },
      session,
    );
  }

  // The first outcome wins. It is stored before the cleanup, so that whatever the cleanup sets off
  // finds the capture over.
  function settle(outcome: SttResult | null) {
    if (isOver()) return;
    settled = outcome;
    clearTimeout(timer);
    early = [];
    for (const release of releases) release();
    task.dispose();
    if (socket) {
      // The handlers go before the socket is closed, so its closing isn't taken for a lost
      // connection.
      socket.onopen = socket.onmessage = socket.onerror = socket.onclose = null;
      socket.close();
    }
    showText("");
    report();
    resolve(outcome);
  }

  // Tells whether the data went to the socket; false means that the capture is over. The consent
  // is checked anew for each frame.
  function send(data: Uint8Array<ArrayBuffer> | object): boolean {
    if (!isAllowed()) cancel();
    else if (socket?.readyState !== OPEN || socket.bufferedAmount > LARGEST_BACKLOG_BYTES) fallBack();
    else {
      try {
        socket.send(data instanceof Uint8Array ? data : JSON.stringify(data));
        return true;
      } catch {
        fallBack();
      }
    }
    return false;
  }

  // Sound after the release no longer counts. When the buffer is full the capture gives up, since
  // leaving out a frame would tear a hole in the speech.
  function hear(audio: string) {
    if (isOver() || releasedAt !== undefined) return;
    try {
      const frame = base64ToBytes(audio);
      if (isReady) send(frame);
      else if (early.length < EARLY_FRAMES) early.push(frame);
      else fallBack();
    } catch {
      fallBack();
    }
  }

  // Sends the waiting frames in their order. No new frame can slip in between because nothing here
  // awaits, and `every` stops at the first that fails.
  function beginStreaming() {
    isReady = true;
    clearTimeout(timer);
    const frames = early;
    early = [];
    frames.every((frame) => send(frame));
  }

  function showPartial(text: string) {
    // An empty partial text is shown but doesn't count as the first transcript.
    if (text && firstTranscriptMs === undefined) firstTranscriptMs = Date.now() - pressedAt;
    showText(text);
  }

  function receive(data: unknown) {
    if (!isAllowed()) return cancel();
    const isReadable = typeof data === "string" && data.length <= LONGEST_MESSAGE;
    const message = isReadable ? asRecord(parseJson(data)) : undefined;
    // Also catches what is unreadable or too long, as `message` is undefined then.
    if (message?.captureId !== operationId) return fallBack();
    const text = asText(message.text)?.trim();
    const isFinishing = releasedAt !== undefined;
    // What comes at the wrong time is ignored: a second "ready", a partial text after the release,
    // a final one before it.
    if (message.type === "ready" && !isReady) beginStreaming();
    else if (message.type === "partial" && !isFinishing && text !== undefined) showPartial(text);
    else if (message.type === "final" && isFinishing) {
      settle(message.outcome === "success" && text ? { text } : sttFailure(NOT_HEARD, "no_speech"));
    } else if (message.type === "error") settle(message.fallback ? null : failureOf(asText(message.reason)));
  }

  function connect({ token }: ApiVoiceSession) {
    // A lost connection leads to an upload only while the task is current; otherwise it counts as
    // cancelled.
    const breakOff = () => (task.isCurrent() ? fallBack() : cancel());
    // Only the leading "http" is replaced, so "https" turns into "wss".
    socket = openAuthorizedSocket(`${API_BASE_URL.replace(/^http/, "ws")}/ai/stt/realtime`, token);
    socket.onopen = () =>
      void send({ type: "start", captureId: operationId, consentRevision: ALIYUN_STT_CONSENT_REVISION });
    socket.onerror = socket.onclose = breakOff;
    socket.onmessage = ({ data }) => receive(data);
  }

  // Undone together by `settle`.
  const releases = [
    subscribePcmFrames(operationId, hear),
    subscribePrivacyConsent(() => {
      // A withdrawn consent ends the capture at once, without waiting for the next frame.
      if (!canUseRealtimeVoiceStt()) cancel();
    }),
    // Who leaves after his last word still wants it sent; one who leaves in the middle is cancelled by the bar.
    subscribeAppState((isActive) => {
      if (!isActive) fallBack();
    }),
    () => task.signal.removeEventListener("abort", cancel),
  ];
  task.signal.addEventListener("abort", cancel);

  return {
    operationId,
    cancel,
    async activate() {
      if (isOver()) return;
      limit(READY_LIMIT_MS);
      try {
        session = await task.bindCloud();
        // The capture may have ended during the wait; a socket opened now would never be closed.
        if (isOver()) return;
        if (!isAllowed()) cancel();
        else if (session) connect(session);
        else fallBack();
      } catch {
        fallBack();
      }
    },
    finish(at) {
      // Set first: it stops further frames and partial texts, and `report` measures from it.
      releasedAt = at;
      if (isOver()) report();
      else {
        showText("");
        // A server that isn't ready by now has heard nothing, so the upload begins without further
        // waiting.
        if (!isReady) fallBack();
        else if (send({ type: "finish" })) limit(FINAL_LIMIT_MS);
      }
      return { operationId, result, cancel };
    },
  };
}
