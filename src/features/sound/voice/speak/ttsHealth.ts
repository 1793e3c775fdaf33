/*
 * Works out whether replies can be read in the server's voice and, if not, which hint tells why.
 * One status request feeds two memories: the last status, from which the render profile is built,
 * and a verdict with its hint, which is kept longer. Synthesis feeds back into both, since certain
 * error codes drop the verdict or age the status so that the next question is worked out afresh.
 * This state belongs to the module, so all callers share it.
 */
import { singleFlight } from "@/core/async";
import { asRecord, asText } from "@/core/read";
import { isApiEnabled } from "@/features/user/account/apiConfig";
import { callServer } from "@/features/user/account/serverCall";
import { loadPrivacyConsent } from "@/features/user/consent/consentStore";
import { canUseCloudNeuralTts } from "@/features/user/consent/gates";
import { getEffectiveVoiceConfig } from "../voicePrefs";
import { TTS_PROMPT_VERSION } from "./speechPlan";
import type { TtsRenderProfile } from "./speechTypes";
import { requestTtsSpeech, type TtsErrorCode, type TtsSpeechRequest, type TtsSpeechResult } from "./ttsClient";

const STATUS_LIMIT_MS = 2000;
const PROFILE_AGE_MS = 60_000;
const VERDICT_AGE_MS = 600_000;

interface TtsProviderStatus {
  status?: string;
  provider?: string;
  model?: string;
  promptVersion?: string;
}

export interface NeuralTtsHealth {
  ok: boolean;
  hint?: string;
}

/**
 * The last status that did arrive; a fetch that brings nothing leaves it standing.
 */
let lastStatus: TtsProviderStatus | undefined;
let lastFetchAt = 0;
let verdict: { health: NeuralTtsHealth; at: number } | undefined;
/** Raised when what a verdict rests on has changed, so that one under way is not kept. */
let verdictRound = 0;
let lastError: TtsErrorCode | null = null;

/** What the server says of its voice; null when it says nothing in time. */
export async function requestVoiceProviderStatus(
  signal?: AbortSignal,
  timeoutMs = STATUS_LIMIT_MS,
): Promise<TtsProviderStatus | null> {
  if (signal?.aborted) return null;
  const answer = await callServer({ path: "/health/providers", access: "none", timeoutMs, signal });
  // A failed answer or a missing level on the way to voice.tts ends in null, like silence.
  const entry = answer.ok && asRecord(asRecord(asRecord(answer.data)?.voice)?.tts);
  if (!entry) return null;
  return {
    status: asText(entry.status),
    provider: asText(entry.provider),
    model: asText(entry.model),
    promptVersion: asText(entry.promptVersion),
  };
}

const fetchStatus = singleFlight(async () => {
  const status = await requestVoiceProviderStatus();
  // Set even when no status came, so that a silent server doesn't make every profile call wait for
  // the time limit.
  lastFetchAt = Date.now();
  lastStatus = status ?? lastStatus;
  return status;
});

/** How the cloud's voice is rendered now, asked for at most once a minute. */
export async function currentTtsRenderProfile(): Promise<TtsRenderProfile> {
  if (Date.now() - lastFetchAt >= PROFILE_AGE_MS) await fetchStatus();
  // Until a first status has arrived the voice counts as available and the version is the app's
  // own; after that only "available" will do.
  return {
    version: lastStatus?.promptVersion ?? TTS_PROMPT_VERSION,
    provider: lastStatus?.provider,
    model: lastStatus?.model,
    available: !lastStatus || lastStatus.status === "available",
  };
}

/**
 * The first reason found wins, and the server is asked only when nothing on the phone already
 * rules its voice out. Consent must be loaded before the gate, which reads it without waiting.
 */
async function findHint(): Promise<string | undefined> {
  if (!isApiEnabled()) return "未配置语音服务，当前为系统朗读";
  await loadPrivacyConsent();
  if (!canUseCloudNeuralTts()) return "未授权云端神经朗读，当前为系统朗读";
  if (!(await getEffectiveVoiceConfig()).useNeuralTts) return "已关闭Velmo原声，当前为系统朗读";
  const status = (await fetchStatus())?.status;
  if (status === "available") return undefined;
  return status === "circuit_open" ? "Velmo原声暂时繁忙，当前为系统朗读" : "Velmo原声暂不可用，当前为系统朗读";
}

/** Whether replies are read in Velmo's own voice, and if not, why. */
export async function checkNeuralTtsHealth(force = false): Promise<NeuralTtsHealth> {
  if (!force && verdict && Date.now() - verdict.at < VERDICT_AGE_MS) return verdict.health;
  const round = verdictRound;
  const hint = await findHint();
  const health = hint ? { ok: false, hint } : { ok: true };
  // If the round went from 3 to 4 while the hint was sought, the caller still gets this answer,
  // but the next call checks again.
  if (round === verdictRound) verdict = { health, at: Date.now() };
  return health;
}

export function invalidateNeuralTtsHealthCache(): void {
  verdictRound += 1;
  verdict = undefined;
}

/**
 * Tells only that the API is enabled; consent, the user's setting and the server's state are
 * weighed in checkNeuralTtsHealth.
 */
export const isNeuralTtsAvailable = isApiEnabled;
export const getLastTtsApiError = (): TtsErrorCode | null => lastError;

/** Requests a chunk's sound, and learns from a failure. */
export async function synthesizeSpeech(request: TtsSpeechRequest): Promise<TtsSpeechResult> {
  const result = await requestTtsSpeech(request);
  // A late result of a task that is no longer current must not overwrite the error of the one that
  // replaced it.
  if (!request.task.isCurrent()) return result;
  lastError = result.bytes ? null : result.error;
  // Without this, a good verdict could stand for up to ten minutes after the provider failed.
  // Other errors, such as a timeout, leave it in place.
  if (lastError === "voice_provider_quota" || lastError === "voice_provider_unavailable") {
    invalidateNeuralTtsHealthCache();
  }
  // Zero makes the status older than any age limit, so the next render profile fetches the new
  // version first.
  if (lastError === "voice_config_changed") lastFetchAt = 0;
  return result;
}

const FALLBACK_HINTS: Record<string, string> = {
  voice_consent_required: "未授权云端神经朗读，已切换系统朗读",
  session: "安全会话已失效，已切换系统朗读",
  voice_quota_exceeded: "今日神经朗读额度已用完，已切换系统朗读",
  voice_provider_quota: "云端朗读服务额度不足，已切换系统朗读",
  voice_provider_auth: "云端朗读服务配置异常，已切换系统朗读",
  voice_busy: "云端朗读正忙，已切换系统朗读",
  voice_attempt_limited: "云端朗读正忙，已切换系统朗读",
  voice_config_changed: "朗读声音配置已更新，已切换系统朗读",
  timeout: "云端朗读超时，已切换系统朗读",
  network: "网络连接异常，已切换系统朗读",
  cancelled: "朗读已取消",
  disabled: "神经朗读未配置，当前为系统朗读",
};

/** Why the phone's own voice speaks, from an error code. */
export const friendlyTtsFallbackHint = (code: string | null): string | null =>
  code === null ? null : (FALLBACK_HINTS[code] ?? "云端朗读暂不可用，已切换系统朗读");
