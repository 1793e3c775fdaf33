import {
  captureMemoryScope,
  isMemoryScopeCurrent,
  subscribeMemoryScopeInvalidated,
} from "@/features/mind/memory/memoryScope";
import { type ApiVoiceSession, isApiVoiceSessionCurrent } from "@/features/user/account/captures";
import { subscribePrivacyConsent } from "@/features/user/consent/consentStore";
import { canUseCloudNeuralTts, canUseCloudVoiceStt } from "@/features/user/consent/gates";
import { openVoiceSession } from "./voiceSession";

export type VoiceTaskKind = "stt" | "tts";

/** How long a missing session may take: for speech the phone's own voice stands ready, for a recording nothing does. */
const SESSION_LIMIT_MS: Record<VoiceTaskKind, number> = { stt: 15_000, tts: 2000 };

/** Tells a piece of voice work whether it is still wanted. Its owner asks after every wait, and disposes of it at the end. */
export interface VoiceTask {
  signal: AbortSignal;
  abort(): void;
  /** Not aborted, the same account and session and, once bound to the cloud, still allowed. */
  isCurrent(): boolean;
  /** Still the same account, whether aborted or not. */
  scopeCurrent(): boolean;
  /** Declares the work as cloud work; null without a usable session. Rejects when the stored session can't be read. */
  bindCloud(): Promise<ApiVoiceSession | null>;
  dispose(): void;
}

export function createVoiceTask(kind: VoiceTaskKind, signal?: AbortSignal): VoiceTask {
  const isAllowed = kind === "tts" ? canUseCloudNeuralTts : canUseCloudVoiceStt;
  const scope = captureMemoryScope();
  const controller = new AbortController();
  const abort = () => controller.abort();
  let isBound = false;
  let session: ApiVoiceSession | undefined;

  const scopeCurrent = () => isMemoryScopeCurrent(scope);
  const isCurrent = () =>
    !controller.signal.aborted &&
    scopeCurrent() &&
    (!session || isApiVoiceSessionCurrent(session)) &&
    (!isBound || isAllowed());

  const releases = [
    subscribeMemoryScopeInvalidated(abort),
    subscribePrivacyConsent(() => {
      if (isBound && !isAllowed()) abort();
    }),
    () => signal?.removeEventListener("abort", abort),
  ];
  if (signal?.aborted) abort();
  signal?.addEventListener("abort", abort);

  return {
    signal: controller.signal,
    abort,
    isCurrent,
    scopeCurrent,
    async bindCloud() {
      isBound = true;
      if (!isCurrent()) return null;
      const captured = await openVoiceSession(SESSION_LIMIT_MS[kind]);
      if (!captured || !isCurrent() || !isApiVoiceSessionCurrent(captured)) return null;
      session = captured;
      return captured;
    },
    dispose() {
      for (const release of releases) release();
    },
  };
}

/** The promise's value, or nothing as soon as the signal aborts; the promise itself goes on and its failure is dropped. */
export function waitForVoiceTask<T>(promise: Promise<T>, signal: AbortSignal): Promise<T | undefined> {
  return new Promise((resolve, reject) => {
    const giveUp = () => resolve(undefined);
    if (signal.aborted) giveUp();
    signal.addEventListener("abort", giveUp);
    promise.then(resolve, reject).finally(() => signal.removeEventListener("abort", giveUp));
  });
}
