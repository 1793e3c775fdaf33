import { wait } from "@/core/async";
import { isClearlyUncertainTranscript } from "./recordingLimits";
import { NOT_HEARD, type SttResult, sttFailure } from "./sttMessages";
import type { RealtimeFinish } from "./voiceClip";
import type { VoicePending } from "./voicePending";

export interface VoiceQueueItem {
  /** The message that stands for the recording until it has a text. */
  id: string;
  uri?: string;
  /** Known already when there is no recording. */
  text?: string;
  durationMs: number;
  realtime?: RealtimeFinish;
  /** Called once, when the recording is no longer needed here. */
  release?: () => void;
}

/** The conversation that the recordings go to. */
export interface VoiceQueueHost {
  recognize(uri: string, operationId: string, signal: AbortSignal): Promise<SttResult>;
  /**
   * Resolves when the conversation has taken the text, rejects when it has not. `isLate`: the network came back long after
   * he spoke, maybe while he sleeps.
   */
  submit(id: string, text: string, isLate: boolean): Promise<void>;
  /** Such a text can't wait for anything. */
  isUrgent(text: string): boolean;
  isBusy(): boolean;
  /** Equal as long as the conversation goes on as it was. */
  context(): unknown;
  update(id: string, pending: VoicePending): void;
  remove(id: string): void;
  onSize?(count: number): void;
  waitMs?: number;
}

export interface VoiceMessageQueue {
  /** False when there is no room, or the message is known already. */
  add(item: VoiceQueueItem): boolean;
  retry(id: string): void;
  confirm(id: string, text?: string): void;
  dismiss(id: string): void;
  clear(removesMessages: boolean): void;
  size(): number;
}

type ConfirmReason = NonNullable<VoicePending["confirmReason"]>;

interface Draft extends VoiceQueueItem {
  operationId: string;
  phase: VoicePending["status"] | "submitting";
  confirmReason?: ConfirmReason;
  retryable?: boolean;
  error?: string;
  context: unknown;
  upload: AbortController;
  expiry?: ReturnType<typeof setTimeout>;
  /** Until it is tried again by itself. */
  nextTry?: ReturnType<typeof setTimeout>;
  /** It is tried by itself: nothing on the screen changes until that tells something new. */
  isLate?: boolean;
}

export const VOICE_DRAFT_LIMIT = 3;
/** So long a recording waits for its user. */
export const VOICE_DRAFT_MINUTES = 15;
const EXPIRY_MS = VOICE_DRAFT_MINUTES * 60_000;
const LATE_MS = 60_000;
const BUSY_LIMIT_MS = 15_000;
const NEXT_TRY_MS = 15_000;
const NO_NETWORK = "网络好像不通，通了就接着识别";
const BUSY_POLL_MS = 150;

/** Errors that are not worth another try: the same recording would fail the same way again. */
const FINAL_ERRORS = new Set([
  "audio_invalid",
  "invalid_audio",
  "invalid_control",
  "audio_type_unsupported",
  "no_speech",
  "request_cancelled",
  "quota_exceeded",
  "attempt_budget",
  "already_completed",
]);

/**
 * Brings recordings into the conversation in the order in which they were spoken. One worker turns them into text, a
 * second hands the texts over; a recording that waits for its user holds back all later ones, unless they are urgent.
 */
export function createVoiceMessageQueue(host: VoiceQueueHost): VoiceMessageQueue {
  let drafts: Draft[] = [];
  let isTranscribing = false;
  let isSubmitting = false;

  const isHeld = (draft: Draft) => drafts.includes(draft);
  const find = (id: string) => drafts.find((draft) => draft.id === id);

  function show({ id, durationMs, phase, text, confirmReason, retryable, error }: Draft) {
    const status = phase === "submitting" ? "ready" : phase;
    host.update(id, { durationMs, status, transcript: text, confirmReason, retryable, error });
  }

  function remove(draft: Draft, removesMessage: boolean) {
    if (!isHeld(draft)) return;
    drafts = drafts.filter((other) => other !== draft);
    clearTimeout(draft.expiry);
    clearTimeout(draft.nextTry);
    draft.upload.abort();
    draft.realtime?.cancel();
    draft.release?.();
    if (removesMessage) host.remove(draft.id);
    host.onSize?.(drafts.length);
  }

  function askUser(draft: Draft, reason: ConfirmReason) {
    draft.phase = "confirm";
    draft.confirmReason = reason;
    show(draft);
  }

  /** The conversation puts the user's message in the place of the draft's. */
  async function submit(draft: Draft, text: string) {
    draft.phase = "submitting";
    try {
      await host.submit(draft.id, text, draft.isLate === true);
      remove(draft, false);
    } catch {
      if (isHeld(draft)) askUser(draft, "context_changed");
    }
  }

  const submitUrgently = (draft: Draft, text: string) => void submit(draft, text).then(submitReady);

  async function submitReady() {
    if (isSubmitting) return;
    isSubmitting = true;
    for (let head = drafts[0]; head?.phase === "ready" && head.text; head = drafts[0]) {
      const deadline = Date.now() + (host.waitMs ?? BUSY_LIMIT_MS);
      while (host.isBusy() && isHeld(head) && Date.now() < deadline) await wait(BUSY_POLL_MS);
      if (!isHeld(head)) continue;
      if (head.context !== host.context()) askUser(head, "context_changed");
      else if (host.isBusy()) askUser(head, "chat_busy");
      else {
        head.phase = "submitting";
        show(head);
        await submit(head, head.text);
      }
    }
    isSubmitting = false;
  }

  async function recognise(draft: Draft): Promise<SttResult> {
    const live = await draft.realtime?.result;
    // A later try uploads the recording.
    draft.realtime = undefined;
    if (live || !isHeld(draft) || !draft.uri) return live ?? sttFailure(NOT_HEARD);
    return host
      .recognize(draft.uri, draft.operationId, draft.upload.signal)
      .catch(() => sttFailure("识别失败，可以重试", "network"));
  }

  function take(draft: Draft, { text, quality, error, errorCode }: SttResult) {
    const transcript = text?.trim();
    if (!transcript) {
      draft.phase = "failed";
      const isOffline = errorCode === "network";
      draft.error = isOffline ? NO_NETWORK : error || NOT_HEARD;
      draft.retryable = !errorCode || !FINAL_ERRORS.has(errorCode);
      if (isOffline) draft.nextTry = setTimeout(() => tryAgain(draft, true), NEXT_TRY_MS);
      return show(draft);
    }
    draft.text = transcript;
    if (host.isUrgent(transcript)) submitUrgently(draft, transcript);
    else if (quality === "needs_review") askUser(draft, "transcript_disagreement");
    else if (isClearlyUncertainTranscript(transcript)) askUser(draft, "short_transcript");
    else {
      draft.phase = "ready";
      show(draft);
    }
  }

  async function transcribeQueued() {
    if (isTranscribing) return;
    isTranscribing = true;
    const next = () => drafts.find(({ phase }) => phase === "queued");
    for (let draft = next(); draft; draft = next()) {
      draft.phase = "transcribing";
      if (!draft.isLate) show(draft);
      const result = await recognise(draft);
      if (!isHeld(draft)) continue;
      take(draft, result);
      void submitReady();
    }
    isTranscribing = false;
  }

  /** The user wants it now, and sees that it is tried. */
  function beginAnew(draft: Draft) {
    draft.isLate = false;
    draft.error = undefined;
    show(draft);
  }

  function tryAgain(draft: Draft, isLate: boolean) {
    clearTimeout(draft.nextTry);
    draft.phase = "queued";
    if (isLate) draft.isLate = true;
    else beginAnew(draft);
    void transcribeQueued();
  }

  /** A phone that lay locked held this timer too, and its user has seen nothing of the draft since: he gets his time anew. */
  function startExpiry(draft: Draft) {
    const dueAt = Date.now() + EXPIRY_MS;
    draft.expiry = setTimeout(() => {
      if (Date.now() > dueAt + LATE_MS) return startExpiry(draft);
      remove(draft, true);
      void submitReady();
    }, EXPIRY_MS);
  }

  return {
    add(item) {
      if (drafts.length >= VOICE_DRAFT_LIMIT || find(item.id)) return false;
      const draft: Draft = {
        ...item,
        operationId: item.realtime?.operationId ?? item.id,
        phase: item.uri ? "queued" : "ready",
        context: host.context(),
        upload: new AbortController(),
      };
      startExpiry(draft);
      drafts = [...drafts, draft];
      host.onSize?.(drafts.length);
      if (item.text && host.isUrgent(item.text)) submitUrgently(draft, item.text);
      else if (item.text && isClearlyUncertainTranscript(item.text)) askUser(draft, "short_transcript");
      else {
        show(draft);
        void transcribeQueued();
        void submitReady();
      }
      return true;
    },
    retry(id) {
      const draft = find(id);
      if (!draft?.retryable || !draft.uri) return;
      if (draft.phase === "failed") tryAgain(draft, false);
      else if (draft.isLate && (draft.phase === "queued" || draft.phase === "transcribing")) beginAnew(draft);
    },
    confirm(id, edited) {
      const draft = find(id);
      const text = (edited ?? draft?.text ?? "").trim();
      if (draft?.phase !== "confirm" || !text) return;
      Object.assign(draft, { text, phase: "ready", confirmReason: undefined, context: host.context(), isLate: false });
      show(draft);
      if (host.isUrgent(text)) submitUrgently(draft, text);
      else void submitReady();
    },
    dismiss(id) {
      const draft = find(id);
      if (draft && draft.phase !== "submitting") remove(draft, true);
      void submitReady();
    },
    clear(removesMessages) {
      for (const draft of drafts) remove(draft, removesMessages);
    },
    size: () => drafts.length,
  };
}
