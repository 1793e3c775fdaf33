/*
 * Sends a recorded clip to the server and brings back its text or a reason why there is none.
 * `transcribeAudioUri` wraps each call in a voice task and keeps it in `running`, so that
 * `cancelActiveSttRequests` can end all of them. `recognise` then goes through the conditions in
 * order, `upload` makes the tries and `sendClip` makes a single one. Since a task can end during
 * any wait, `isCurrent()` is asked again after each one, and an ended task yields `CANCELLED`.
 */
import { TimeLimitError, withTimeLimit } from "@/core/async";
import { API_BASE_URL, isApiEnabled } from "@/features/user/account/apiConfig";
import type { ApiVoiceSession } from "@/features/user/account/captures";
import { loadPrivacyConsent } from "@/features/user/consent/consentStore";
import { canUseCloudVoiceStt } from "@/features/user/consent/gates";
import { fileFacts, uploadFile } from "@/platform/fileSystem";
import type { UploadAnswer } from "@/platform/fileSystem.types";
import { createVoiceRequestId } from "../requestId";
import { deleteTemporaryClip, voiceFileUri } from "../voiceFiles";
import { createVoiceTask, type VoiceTask, waitForVoiceTask } from "../voiceTask";
import {
  friendlySttError,
  guessMime,
  parseSttResponseBody,
  type SttResult,
  sttFailure,
  UNAVAILABLE,
} from "./sttMessages";

export interface TranscribeOptions {
  /**
   * Aborted before the call, it keeps anything from being sent.
   */
  signal?: AbortSignal;
  /** The same for each try of one clip, so that the server counts it once. */
  operationId?: string;
  /** False for a caller that may want to try the clip again. */
  deleteAfter?: boolean;
}

/**
 * Serves twice: as the limit of one try, and as the time after which no further try begins. A
 * first try that fails at 44 seconds may thus be followed by one of another 45.
 */
const LIMIT_MS = 45_000;
const TRIES = 2;
/** Less holds no word. */
const SMALLEST_BYTES = 800;

const failedAs = (code: string) => sttFailure(friendlySttError(code), code);
/**
 * One object shared by all cancelled calls, so nobody may change it.
 */
const CANCELLED = failedAs("request_cancelled");

const running = new Set<VoiceTask>();

/** What is wrong with the file, if anything. */
async function findFileProblem(uri: string): Promise<string | undefined> {
  // Such an address is not looked at here; whether it holds enough sound shows only in the
  // server's answer.
  if (uri.startsWith("content://")) return undefined;
  try {
    const { exists, size } = await fileFacts(uri);
    if (!exists) return "录音文件不存在";
    if (size <= 0) return "录音文件为空";
    return size < SMALLEST_BYTES ? "录音太短，请按住多说一会" : undefined;
  } catch {
    return "无法读取录音文件";
  }
}

/** One try; a failure says only whether it took too long. */
async function sendClip(
  uri: string,
  requestId: string,
  { token }: ApiVoiceSession,
  signal: AbortSignal,
): Promise<UploadAnswer | "timeout" | "network"> {
  // Each try has its own controller: running out of time must stop this upload without ending the
  // task, whose signal ends the other steps too.
  const controller = new AbortController();
  const stop = () => controller.abort();
  // A signal that is already aborted fires no event; `upload` therefore asks `isCurrent()` right
  // before each try.
  signal.addEventListener("abort", stop);
  const upload = uploadFile(`${API_BASE_URL}/ai/stt/transcribe`, uri, {
    headers: { Authorization: `Bearer ${token}`, "Idempotency-Key": requestId },
    mimeType: guessMime(uri),
    signal: controller.signal,
  });
  try {
    return await withTimeLimit(upload, LIMIT_MS);
  } catch (failure) {
    const isLate = failure instanceof TimeLimitError || (failure instanceof Error && failure.name === "AbortError");
    return isLate ? "timeout" : "network";
  } finally {
    // After the time limit the upload itself would still be running; this ends it.
    stop();
    signal.removeEventListener("abort", stop);
  }
}

async function upload(uri: string, requestId: string, session: ApiVoiceSession, task: VoiceTask): Promise<SttResult> {
  const startedAt = Date.now();
  for (let tries = 1; task.isCurrent(); tries++) {
    const answer = await waitForVoiceTask(sendClip(uri, requestId, session, task.signal), task.signal);
    if (!answer || !task.isCurrent()) break;
    if (typeof answer === "object") {
      // Any answer from the server ends the tries, even a 500. Only a failure to get an answer is
      // worth a second one.
      return answer.status === 401 ? failedAs("unauthorized") : parseSttResponseBody(answer.body, answer.status);
    }
    // Two tries that each fail after 30 seconds: at 30 the loop goes on, at 60 it reports a
    // timeout.
    if (answer === "timeout" || Date.now() - startedAt >= LIMIT_MS) return failedAs("voice_timeout");
    if (tries === TRIES) return sttFailure(UNAVAILABLE, "network");
  }
  return CANCELLED;
}

async function recognise(uri: string, requestId: string, task: VoiceTask): Promise<SttResult> {
  if (!task.isCurrent()) return CANCELLED;
  if (!isApiEnabled()) return sttFailure("语音识别服务未配置");
  await loadPrivacyConsent();
  if (!task.isCurrent()) return CANCELLED;
  // Must stay before `bindCloud`, so that no session is bound for a user who has not consented.
  if (!canUseCloudVoiceStt()) return sttFailure("请先在数据与隐私中同意云端语音识别");
  const session = await task.bindCloud();
  if (!task.isCurrent()) return CANCELLED;
  if (!session) return sttFailure("无法建立安全语音会话", "unauthorized");
  const problem = await findFileProblem(uri);
  if (!task.isCurrent()) return CANCELLED;
  return problem ? sttFailure(problem, "audio_invalid") : upload(uri, requestId, session, task);
}

/** Has a recording turned into text by the server. Rejects only when the stored session can't be read. */
export async function transcribeAudioUri(uri: string, options: TranscribeOptions = {}): Promise<SttResult> {
  // The id is made once per call, so both tries carry the same key.
  const { signal, operationId = createVoiceRequestId(), deleteAfter = true } = options;
  if (!uri) return sttFailure("录音无效", "audio_invalid");
  const task = createVoiceTask("stt", signal);
  running.add(task);
  try {
    return await recognise(voiceFileUri(uri), operationId, task);
  } finally {
    running.delete(task);
    task.dispose();
    if (deleteAfter) await deleteTemporaryClip(uri);
  }
}

export function cancelActiveSttRequests(): void {
  for (const task of running) task.abort();
}

export const isSttAvailable = isApiEnabled;
export const getSttUnavailableHint = (): string =>
  isApiEnabled()
    ? "无法启动麦克风，请在系统设置中允许Velmo使用麦克风"
    : "请配置 EXPO_PUBLIC_API_BASE_URL 后使用语音功能";
