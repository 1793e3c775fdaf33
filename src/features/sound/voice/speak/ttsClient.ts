/*
 * Fetches the sound of one chunk from the server and turns whatever can go wrong into an error
 * code, so callers branch on a result instead of catching. An answer is checked for status, voice
 * version, provider and content before its bytes are accepted. A lost connection gets one more
 * attempt under the same operation id, within one deadline for both.
 */
import { asRecord, parseJson } from "@/core/read";
import { isApiEnabled } from "@/features/user/account/apiConfig";
import type { ApiVoiceSession } from "@/features/user/account/captures";
import { openRequest } from "@/features/user/account/request";
import type { VoiceTask } from "../voiceTask";
import type { SpeechScene } from "./speechTypes";

/** The time for both attempts together. */
const BUDGET_MS = 90_000;

const SERVER_CODES = [
  "voice_busy",
  "voice_attempt_limited",
  "voice_quota_exceeded",
  "voice_provider_auth",
  "voice_provider_quota",
  "voice_provider_unavailable",
  "voice_config_changed",
] as const;

export type TtsErrorCode =
  (typeof SERVER_CODES)[number] | "disabled" | "cancelled" | "session" | "timeout" | "network" | "invalid_response";

export interface TtsSpeechRequest {
  /** The text, already prepared for speech. */
  text: string;
  scene: SpeechScene;
  voiceStyleId: string;
  task: VoiceTask;
  session: ApiVoiceSession;
  requestId: string;
  /** The server renders a repeated operation only once. */
  operationId: string;
  configVersion: string;
  provider?: string;
}

export type TtsSpeechResult =
  | { bytes: Uint8Array; configVersion: string; provider?: string; model?: string }
  | { bytes: null; error: TtsErrorCode };

const failed = (error: TtsErrorCode): TtsSpeechResult => ({ bytes: null, error });

/**
 * An unknown name counts as none, and is then not taken for a change of provider.
 */
const readProvider = (name: string | null) => (name === "siliconflow" || name === "xiaomi" ? name : undefined);

function readErrorCode(body: unknown): TtsErrorCode {
  const error = asRecord(body)?.error;
  if (error === "voice_timeout") return "timeout";
  if (error === "request_cancelled") return "cancelled";
  // Codes outside the list, and bodies that are no JSON, become "network". As a returned code it
  // is final and does not lead to another attempt.
  return SERVER_CODES.find((code) => code === error) ?? "network";
}

async function readAnswer(response: Response, request: TtsSpeechRequest): Promise<TtsSpeechResult> {
  const { status, ok, headers } = response;
  if (status === 401) return failed("session");
  if (!ok) return failed(readErrorCode(parseJson(await response.text().catch(() => ""))));
  const configVersion = headers.get("X-Tts-Prompt-Version");
  const provider = readProvider(headers.get("X-Tts-Provider"));
  const isOtherProvider = request.provider && provider && request.provider !== provider;
  // Sound from another version or provider is refused, since the caller asked for, and names its
  // sounds by, a certain voice.
  if (configVersion !== request.configVersion || isOtherProvider) return failed("voice_config_changed");
  if (!headers.get("Content-Type")?.includes("audio/mpeg")) return failed("invalid_response");
  const bytes = new Uint8Array(await response.arrayBuffer());
  if (!bytes.length) return failed("invalid_response");
  return { bytes, configVersion, provider, model: headers.get("X-Tts-Model") ?? undefined };
}

/** Undefined when the connection failed: that alone is worth another attempt. */
async function attempt(request: TtsSpeechRequest, deadline: number): Promise<TtsSpeechResult | undefined> {
  const { task, session, text, voiceStyleId, scene, configVersion, requestId, operationId } = request;
  // Also keeps the second attempt from being sent when the task ended during the first.
  if (!task.isCurrent()) return failed("cancelled");
  const opened = await openRequest({
    path: "/ai/tts/speech",
    body: { text, voiceStyleId, scene, configVersion, playbackId: requestId },
    token: session.token,
    headers: { "X-Request-Id": requestId, "Idempotency-Key": operationId },
    timeoutMs: Math.max(0, deadline - Date.now()),
    signal: task.signal,
  });
  // A string means that no response was opened. A body that breaks off midway is treated likewise,
  // and the response is released in either case once reading ends.
  const result =
    typeof opened === "string"
      ? undefined
      : await readAnswer(opened.response, request)
          .catch(() => undefined)
          .finally(opened.release);
  // Checked before the result, so even a complete sound is dropped when nobody waits for it.
  if (!task.isCurrent()) return failed("cancelled");
  const isLate = opened === "timeout" || (!result && Date.now() >= deadline);
  return isLate ? failed("timeout") : result;
}

/** The sound of one chunk from the cloud's voice. Never rejects. */
export async function requestTtsSpeech(request: TtsSpeechRequest): Promise<TtsSpeechResult> {
  if (!isApiEnabled()) return failed("disabled");
  const deadline = Date.now() + BUDGET_MS;
  // Only undefined reaches the next step: an error code is a value and ends the chain.
  return (await attempt(request, deadline)) ?? (await attempt(request, deadline)) ?? failed("network");
}
