import { createEmitter } from "@/core/emitter";
import { createLog } from "@/core/log";
import { keepsQuiet } from "@/core/quiet";
import { loadPrivacyConsent } from "@/features/user/consent/consentStore";
import {
  canUseCloudVoiceStt,
  canUseRealtimeVoiceStt,
  hasCloudVoiceConsentDecision,
} from "@/features/user/consent/gates";
import { pulse } from "@/platform/haptics";
import { getNativeVoicePcm } from "@/platform/voicePcm";
import {
  ALIYUN_STT_CONSENT_REVISION,
  peekVoiceStreamCapabilities,
  warmVoiceStreamCapabilities,
} from "../voiceCapabilities";
import { requestVoiceCloudConsent } from "../voiceConsent";
import { deleteTemporaryClip } from "../voiceFiles";
import { MIC_REFUSED, requestMicForVoice, STT_REFUSED } from "./prepareVoiceInput";
import { createRealtimeVoiceCapture, type RealtimeVoiceCapture } from "./realtimeCapture";
import {
  getRecordingDurationMs,
  isClearlyUncertainTranscript,
  isRecordingTooShort,
  MAX_RECORD_MS,
} from "./recordingLimits";
import { NOT_HEARD } from "./sttMessages";
import { getSttUnavailableHint, isSttAvailable, transcribeAudioUri } from "./transcribe";
import type { VoiceClip } from "./voiceClip";
import { beginVoiceClipDetailed, cancelVoiceCapture, endVoiceClip } from "./voiceRecorder";

export interface HoldToSpeakHandlers {
  /** Takes the recording; without it the bar has it recognised and hands over the text. */
  onClip?: (clip: VoiceClip) => void;
  onTranscript: (text: string) => void;
  /** Takes a text that the user should look at first. */
  onUncertainTranscript?: (text: string) => void;
  onError?: (message: string) => void;
}

export type HoldPhase = "idle" | "authorizing" | "preparing" | "recording" | "transcribing";

export interface HoldView {
  phase: HoldPhase;
  /** Letting go now throws the recording away. */
  isCancelling: boolean;
  /** The words recognised so far. */
  liveText: string;
  /** 0 until the recording runs. */
  recordingSince: number;
}

/** One touch of the bar. Whatever it waits for is dropped as soon as it is no longer the current one. */
interface Press {
  y: number;
  at: number;
  /** Resolves when the finger is gone: no sheet may open under it. */
  lifted: Promise<void>;
  lift: () => void;
  realtime?: RealtimeVoiceCapture;
  autoStop?: ReturnType<typeof setTimeout>;
  transcription?: AbortController;
  /** The finger left before the recording ran. */
  release?: { cancels: boolean };
  isFinishing?: boolean;
  /** His words could have been shown while he speaks, and he was never asked about that. */
  couldBeLive?: boolean;
}

const CANCEL_DISTANCE = 72;
const PULSE_MS = 18;
const START_FAILED = "录音启动失败，请稍后重试";
const SAVE_FAILED = "录音保存失败，请再试一次";

const IDLE: HoldView = { phase: "idle", isCancelling: false, liveText: "", recordingSince: 0 };
const log = createLog("HoldToSpeak");

const closeMicrophone = () => {
  cancelVoiceCapture().catch((failure) => log.warn("microphone not released", failure));
};

function canRecogniseLive(): boolean {
  const { asrRealtime, asrConsentRevision } = peekVoiceStreamCapabilities();
  return getNativeVoicePcm() !== null && asrRealtime && asrConsentRevision === ALIYUN_STT_CONSENT_REVISION;
}

/** Who puts the question off is asked again at the app's next start. */
let hasAskedForRealtime = false;

export function createHoldToSpeak(handlers: () => HoldToSpeakHandlers) {
  const changes = createEmitter();
  let view = IDLE;
  let current: Press | null = null;

  const isCurrent = (press: Press) => current === press;

  function show(press: Press, patch: Partial<HoldView>) {
    if (!isCurrent(press)) return;
    view = { ...view, ...patch };
    changes.emit();
  }

  function end(press: Press, message?: string) {
    if (!isCurrent(press)) return;
    clearTimeout(press.autoStop);
    press.realtime?.cancel();
    press.transcription?.abort();
    current = null;
    view = IDLE;
    changes.emit();
    if (message) handlers().onError?.(message);
  }

  function discard(press: Press, message?: string) {
    if (!isCurrent(press)) return;
    end(press, message);
    closeMicrophone();
  }

  /** What keeps this press from recording. One that had to ask for a consent never records: the finger is elsewhere. */
  async function findObstacle(press: Press): Promise<string | undefined> {
    if (!canUseCloudVoiceStt()) {
      if (hasCloudVoiceConsentDecision("stt")) return STT_REFUSED;
      show(press, { phase: "authorizing" });
      await press.lifted;
      if (!isCurrent(press)) return undefined;
      return (await requestVoiceCloudConsent("stt")) ? "云端语音识别已开启，请重新按住说话" : STT_REFUSED;
    }
    return (await requestMicForVoice()) ? undefined : MIC_REFUSED;
  }

  /** What he says is understood without it, too: nobody loses his words over this question. */
  async function askForRealtime({ couldBeLive }: Press) {
    if (!couldBeLive || hasAskedForRealtime || keepsQuiet()) return;
    hasAskedForRealtime = true;
    await requestVoiceCloudConsent("realtime_stt");
  }

  async function start(press: Press) {
    if (!isSttAvailable()) return end(press, getSttUnavailableHint());
    await loadPrivacyConsent();
    if (!isCurrent(press)) return;
    const canBeLive = Boolean(handlers().onClip) && canRecogniseLive();
    const obstacle = await findObstacle(press);
    if (!isCurrent(press)) return;
    if (obstacle) return end(press, obstacle);

    press.couldBeLive = canBeLive && !hasCloudVoiceConsentDecision("realtime_stt");
    if (canBeLive && canUseRealtimeVoiceStt()) {
      press.realtime = createRealtimeVoiceCapture(press.at, (liveText) => show(press, { liveText }));
    }
    const started = await beginVoiceClipDetailed({ permissionGranted: true, pcmId: press.realtime?.operationId });
    if (!isCurrent(press)) return;
    if (!started.ok) return end(press, started.message);
    if (started.pcm) void press.realtime?.activate();
    else {
      press.realtime?.cancel();
      press.realtime = undefined;
    }
    pulse(PULSE_MS);
    press.autoStop = setTimeout(() => finishSafely(press, false), MAX_RECORD_MS);
    show(press, { phase: "recording", recordingSince: Date.now() });
    if (press.release) await finish(press, press.release.cancels);
  }

  async function finish(press: Press, cancels: boolean) {
    if (view.phase === "authorizing" || view.phase === "preparing") press.release = { cancels };
    if (view.phase !== "recording" || press.isFinishing) return;
    if (cancels) return discard(press);
    if (isRecordingTooShort(view.recordingSince)) return discard(press, "说话时间太短");
    const durationMs = getRecordingDurationMs(view.recordingSince);
    press.isFinishing = true;
    clearTimeout(press.autoStop);
    if (handlers().onClip) await handOver(press, durationMs);
    else await recognise(press, durationMs);
  }

  async function handOver(press: Press, durationMs: number) {
    const releasedAt = Date.now();
    const clip = await endVoiceClip(durationMs);
    if (!clip) return end(press, SAVE_FAILED);
    const realtime = press.realtime?.finish(releasedAt);
    press.realtime = undefined;
    end(press);
    handlers().onClip?.({ ...clip, ...(realtime && { realtime }) });
    await askForRealtime(press);
  }

  async function recognise(press: Press, durationMs: number) {
    show(press, { phase: "transcribing" });
    const clip = await endVoiceClip(durationMs);
    if (clip && !isCurrent(press)) return deleteTemporaryClip(clip.uri);
    if (!clip) return end(press, SAVE_FAILED);
    press.transcription = new AbortController();
    const { signal } = press.transcription;
    const result = await transcribeAudioUri(clip.uri, { signal }).catch(() => ({ text: null, error: "语音识别失败" }));
    if (!isCurrent(press)) return;
    const { text } = result;
    if (!text) return end(press, result.error || NOT_HEARD);
    end(press);
    const { onTranscript, onUncertainTranscript = onTranscript } = handlers();
    const isDoubtful = result.quality === "needs_review" || isClearlyUncertainTranscript(text);
    (isDoubtful ? onUncertainTranscript : onTranscript)(text);
  }

  /** The phone may refuse to give back its audio session: the press is over all the same. */
  const giveUp = (press: Press, message: string) => (failure: unknown) => {
    log.warn("press failed", failure);
    discard(press, message);
  };
  const finishSafely = (press: Press, cancels: boolean) =>
    void finish(press, cancels).catch(giveUp(press, SAVE_FAILED));

  /** Learns ahead what the server can do: a press has no time to ask. */
  function warmUp() {
    if (handlers().onClip && getNativeVoicePcm()) void warmVoiceStreamCapabilities();
  }

  return {
    subscribe: changes.subscribe,
    view: () => view,
    warmUp,
    press(y: number) {
      if (current) return;
      let lift = () => {};
      const lifted = new Promise<void>((resolve) => {
        lift = resolve;
      });
      const press: Press = { y, at: Date.now(), lifted, lift };
      current = press;
      warmUp();
      show(press, { phase: "preparing" });
      start(press).catch(giveUp(press, START_FAILED));
    },
    move(y: number) {
      if (!current || (view.phase !== "recording" && view.phase !== "preparing")) return;
      const isCancelling = current.y - y >= CANCEL_DISTANCE;
      if (isCancelling !== view.isCancelling) show(current, { isCancelling });
    },
    release(cancels = view.isCancelling) {
      if (!current) return;
      current.lift();
      finishSafely(current, cancels);
    },
    /** Ends whatever runs, without a word. A clip that the finger has sent goes its way. */
    stop() {
      const isSent = current?.isFinishing && view.phase === "recording";
      if (current && !isSent) discard(current);
    },
  };
}

export type HoldToSpeak = ReturnType<typeof createHoldToSpeak>;
