import { asRecord, asText, parseJson } from "@/core/read";

/** What became of a recording: either a text or a reason why there is none. */
export interface SttResult {
  text: string | null;
  /** The server's own mark, such as "needs_review"; only with a text. */
  quality?: string;
  /** What the user is shown; only without a text. */
  error?: string;
  errorCode?: string;
}

export const NOT_HEARD = "没听清，请按住再说一次";
export const UNAVAILABLE = "语音识别暂不可用，请稍后重试";

const SERVER_ERRORS: Record<string, string> = {
  unauthorized: "安全语音会话已失效，请重试",
  audio_too_large: "录音文件过大，请缩短后重试",
  audio_too_long: "单次录音不能超过 60 秒",
  audio_type_unsupported: "录音格式无效，请重新录制",
  audio_invalid: "录音格式无效，请重新录制",
  no_speech: NOT_HEARD,
  voice_quota_exceeded: "今日语音识别额度已用完",
  voice_attempt_limited: "语音请求较多，请稍后再试",
  voice_busy: "语音服务正忙，请稍后再试",
  voice_timeout: "语音识别超时，请重试",
  request_cancelled: "语音识别已取消",
  voice_provider_quota: "云端语音服务额度不足，请稍后再试",
  voice_provider_auth: "云端语音服务配置异常，请稍后再试",
  voice_provider_unavailable: "云端语音识别暂不可用",
};

const MIME_TYPES = {
  ".webm": "audio/webm",
  ".3gp": "audio/3gp",
  ".wav": "audio/wav",
  ".aac": "audio/aac",
  ".mp3": "audio/mpeg",
  ".caf": "audio/x-caf",
};

export const sttFailure = (error: string, errorCode?: string): SttResult => ({
  text: null,
  error,
  ...(errorCode && { errorCode }),
});

/** A failure whose text the server's own code decides. */
export const friendlySttError = (code: string | undefined, message = ""): string =>
  (code && Object.hasOwn(SERVER_ERRORS, code) && SERVER_ERRORS[code]) || message.trim() || NOT_HEARD;

export function guessMime(uri: string): string {
  const name = uri.toLowerCase();
  return Object.entries(MIME_TYPES).find(([mark]) => name.includes(mark))?.[1] ?? "audio/mp4";
}

const isTextOrNone = (value: unknown) => value === undefined || value === null || typeof value === "string";

export function parseSttResponseBody(body: string, status: number): SttResult {
  const isRefusal = status >= 400;
  const answer = parseJson(body);
  const { text, quality, error, message } = asRecord(answer) ?? {};
  if (answer === undefined || answer === null || !isTextOrNone(text) || !isTextOrNone(message)) {
    return sttFailure(isRefusal ? UNAVAILABLE : NOT_HEARD);
  }
  // A server that is down has heard nothing: the user need not speak louder.
  if (isRefusal)
    return sttFailure(friendlySttError(asText(error), asText(message)?.trim() || UNAVAILABLE), asText(error));
  const transcript = asText(text)?.trim();
  return transcript ? { text: transcript, quality: asText(quality) ?? "unknown" } : sttFailure(NOT_HEARD);
}
