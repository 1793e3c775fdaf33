/*
 * Asks the server for one painting and turns its answer into either an address or a reason to
 * show. Each answer is sorted into success, final failure or a failure worth another try, and the
 * request loop acts on that mark. Callers who only need the picture get null instead of the
 * reason, which is then logged.
 */
import { cutText } from "@/core/cutText";
import { createLog } from "@/core/log";
import { asRecord, asText } from "@/core/read";
import { callServer, type ServerAnswer, type ServerRequest } from "@/features/user/account/serverCall";
import { DREAM_IMAGE_NEGATIVE_PROMPT } from "./prompts/dreams";
import { holdOwner } from "./sameOwner";

export interface DreamImageRequest {
  prompt: string;
  seed: number;
  negativePrompt?: string;
}

/** The reason is a text to show. */
export type DreamImageResult = { ok: true; url: string } | { ok: false; reason: string };

const log = createLog("DreamImage");

const ATTEMPTS = 2;
const PAINTING_MS = 120_000;
const LONGEST_PROMPT = 3900;
const LONGEST_NEGATIVE_PROMPT = 1900;
const SEEDS = 9_999_999_999;

/**
 * Gives a whole number from 0 up to one below SEEDS: -5.7 becomes 5, and 9_999_999_999 wraps round
 * to 0. NaN and infinite seeds end as NaN after the remainder, and the last step turns that into
 * 0.
 */
export const normalizeDreamImageSeed = (seed: number): number => Math.floor(Math.abs(seed)) % SEEDS || 0;

/**
 * Cuts both prompts to their limits. An empty or absent negative prompt leaves its field out of
 * the body altogether.
 */
export const dreamImageCall = ({ prompt, seed, negativePrompt }: DreamImageRequest): ServerRequest => ({
  path: "/ai/dream/image",
  access: "any",
  timeoutMs: PAINTING_MS,
  body: {
    prompt: cutText(prompt, LONGEST_PROMPT),
    seed: normalizeDreamImageSeed(seed),
    ...(negativePrompt && { negativePrompt: cutText(negativePrompt, LONGEST_NEGATIVE_PROMPT) }),
  },
});

/** Failures that a second try can't mend: the session is gone, or the phone has another owner. */
const FINAL: Readonly<Record<string, string>> = {
  api_disabled: "未配置 API 地址",
  no_session: "无法建立 API 会话（请检查网络）",
  session_changed: "登录已过期，请重试",
  user_banned: "登录已过期，请重试",
};

function readAnswer(answer: ServerAnswer): DreamImageResult & { isFinal?: true } {
  if (answer.ok) {
    // A successful answer without an address is marked final, so the server isn't asked to paint
    // again.
    const url = asText(asRecord(answer.data)?.url);
    return url ? { ok: true, url } : { ok: false, reason: "服务端未返回图片 URL", isFinal: true };
  }
  const { error, status, data } = answer;
  // Status 401 decides before the error's name is looked up.
  const final = status === 401 ? "登录已过期，请重试" : FINAL[error];
  if (final) return { ok: false, reason: final, isFinal: true };
  if (error === "timeout") return { ok: false, reason: "文生图超时，请稍后重试" };
  // A failure with such a status has no HTTP error to quote, so the text stays general.
  if (status < 300) return { ok: false, reason: "文生图请求失败" };
  const body = asRecord(data);
  // The server's own message comes first, then its error name, then the bare status, such as "HTTP
  // 502".
  return { ok: false, reason: asText(body?.message) || asText(body?.error) || `HTTP ${status}` };
}

/** One painting; a failed try is repeated once. */
export async function requestDreamImage(request: DreamImageRequest): Promise<DreamImageResult> {
  const isSameOwner = await holdOwner();
  // The loop has no condition of its own; the return below ends it at the second try at the
  // latest. Two tries that both run into the time limit add up to about four minutes.
  for (let attempt = 1; ; attempt++) {
    // isFinal steers only this loop and is taken off before the result reaches a caller.
    const { isFinal, ...result } = readAnswer(await callServer(dreamImageCall(request)));
    if (result.ok || isFinal || attempt === ATTEMPTS || !isSameOwner()) return result;
    log.warn("API failed:", result.reason);
  }
}

/** The painting's address, or null. */
export async function generateDreamImage(prompt: string, seed: number): Promise<string | null> {
  const result = await requestDreamImage({ prompt, seed, negativePrompt: DREAM_IMAGE_NEGATIVE_PROMPT });
  if (result.ok) return result.url;
  log.warn("remote failed:", result.reason);
  return null;
}

/** Tells a developer whether the server paints. */
export const testDreamImageApi = (): Promise<DreamImageResult> =>
  requestDreamImage({
    prompt: "Surreal dream watercolor, soft moonlight over calm ocean, single painting",
    seed: 42,
    negativePrompt: "text, watermark, storyboard",
  });
