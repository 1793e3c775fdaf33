import { cutText } from "@/core/cutText";
import { createLog } from "@/core/log";
import { asArray, asNumber, asRecord, asText, type JsonRecord } from "@/core/read";
import { enforceAiText } from "@/features/nights/sleepSafety/aiText";
import { callServer, type ServerFailure, type ServerRequest } from "@/features/user/account/serverCall";
import { currentPlanMode } from "@/features/user/planMode/planMode";
import {
  isEarlyBedRequest,
  NIGHT_CHAT_PROMPT_MARKER,
  PLAN_AI_FALLBACK,
  planEarlyBedReply,
  withPlanSystemPrompt,
} from "@/features/user/planMode/planText";
import { type DreamImageRequest, dreamImageCall } from "./dreamImageClient";
import type {
  AiChatReply,
  AiChatRequest,
  AiConsultTurnRequest,
  AiConsultTurnResponse,
  AiMessageUse,
  AiStyleRouteRequest,
} from "./types";
import { userWords } from "./userWords";

const log = createLog("sleep-api");

const ANSWER_MS = 20_000;
const WRITING_MS = 120_000;
const LONGEST_CHAT_PROMPT = 11_500;
const LONGEST_PROMPT = 11_800;
const LONGEST_FALLBACK = 500;
const LONGEST_SPEECH = 2000;

function describeIssue(issue: unknown): string {
  const { path, message } = asRecord(issue) ?? {};
  return `${(asArray(path) ?? []).join(".")}: ${asText(message) ?? "invalid"}`;
}

/** What the server says of its refusal. */
function readRefusal(data: unknown): string | undefined {
  const { error, message } = asRecord(data) ?? {};
  const issues = asArray(asRecord(error)?.issues);
  if (issues?.length) return issues.map(describeIssue).join("; ");
  return asText(message) || asText(error);
}

function describeFailure({ error, status, data }: ServerFailure): string | undefined {
  if (error === "aborted" || error === "user_banned") return undefined;
  if (error === "no_session" || error === "api_disabled") return "skipped: no session token";
  if (status < 300 || error === "session_changed") return `error: ${error}`;
  const refusal = readRefusal(data);
  return `failed: ${status}${refusal ? ` (${refusal})` : ""}`;
}

/** The one way of every AI request: the reply's record, or null with a line in the log. */
async function post(call: Omit<ServerRequest, "access">, overQuota?: JsonRecord): Promise<JsonRecord | null> {
  const answer = await callServer({ timeoutMs: ANSWER_MS, ...call, access: "any" });
  if (call.signal?.aborted) return null;
  const reply = answer.ok && asRecord(answer.data);
  if (reply) return reply;
  if (!answer.ok && answer.status === 429 && overQuota) return overQuota;
  const reason = answer.ok ? "error: no record" : describeFailure(answer);
  if (reason) log.warn(call.path, reason);
  return null;
}

function readChatReply(reply: JsonRecord): AiChatReply | null {
  const text = asText(reply.text);
  if (text !== undefined) {
    return { text, isFallback: reply.isFallback === true, latencyMs: asNumber(reply.latencyMs) ?? 0 };
  }
  log.warn("/ai/chat", "error: no text");
  return null;
}

/**
 * While the six-week plan runs, its rules lead the prompt, and a wish to go to bed early is answered by the plan itself.
 * No text goes on that an AI must not say. Where the message is only material to write from, the plan has no say in the
 * text's place: the caller's own stands in. The night chat has rules of its own.
 */
export async function postAiChat(
  request: AiChatRequest,
  { isMaterial = false, said, timeoutMs = WRITING_MS }: AiMessageUse = {},
): Promise<AiChatReply | null> {
  const mode = currentPlanMode();
  const { message, history, systemPrompt = "", fallback } = request;
  const isNightChat = systemPrompt.includes(NIGHT_CHAT_PROMPT_MARKER);
  if (mode.level !== "off" && !isNightChat && !isMaterial && isEarlyBedRequest(message)) {
    return { text: planEarlyBedReply(mode), isFallback: false, latencyMs: 0 };
  }
  const prompt = isNightChat ? systemPrompt : withPlanSystemPrompt(systemPrompt, mode);
  const body = {
    ...request,
    fallback: cutText(fallback, LONGEST_FALLBACK),
    ...(prompt && { systemPrompt: cutText(prompt, LONGEST_CHAT_PROMPT) }),
  };
  const answer = await post({ path: "/ai/chat", body, timeoutMs });
  const reply = answer && readChatReply(answer);
  if (!reply || isNightChat) return reply;
  const { text, replaced } = enforceAiText(reply.text, {
    said: said ?? userWords(message, history),
    fallback,
    planFallback: isMaterial ? fallback : PLAN_AI_FALLBACK,
    isTalk: !isMaterial,
    mode,
  });
  return { ...reply, text, isFallback: reply.isFallback || (replaced && isMaterial) };
}

/** The model's verdict on how to answer, as JSON text in `text`. It also hears danger, and so has the time of a reply. */
export const postAiCompanionStyleRoute = (body: AiStyleRouteRequest): Promise<JsonRecord | null> =>
  post({ path: "/ai/companion-style-route", body, timeoutMs: WRITING_MS });

export const postAiCompanionSemanticPlan = (body: object, signal?: AbortSignal): Promise<JsonRecord | null> =>
  post({ path: "/ai/companion-semantic-plan", body, timeoutMs: 7000, signal });

export const postAiChatWithTools = (body: object): Promise<JsonRecord | null> =>
  post({ path: "/ai/chat-with-tools", body });

const OVER_QUOTA = { payload: null, text: "", isFallback: true, validated: false, latencyMs: 0, quotaExceeded: true };

export async function postAiConsultTurn(request: AiConsultTurnRequest): Promise<AiConsultTurnResponse | null> {
  const body = {
    ...request,
    systemPrompt: cutText(withPlanSystemPrompt(request.systemPrompt), LONGEST_PROMPT),
    fallbackSpeech: cutText(request.fallbackSpeech, LONGEST_SPEECH),
  };
  const reply = await post({ path: "/ai/consult-turn", body, timeoutMs: WRITING_MS }, OVER_QUOTA);
  return (
    reply && {
      payload: reply.payload ?? null,
      text: asText(reply.text) ?? "",
      isFallback: reply.isFallback === true,
      validated: reply.validated === true,
      latencyMs: asNumber(reply.latencyMs) ?? 0,
      ...(reply === OVER_QUOTA && { quotaExceeded: true }),
    }
  );
}

export const postAiDreamInterpret = (request: object & { systemPrompt: string }): Promise<JsonRecord | null> =>
  post({
    path: "/ai/dream/interpret",
    body: { ...request, systemPrompt: cutText(withPlanSystemPrompt(request.systemPrompt), LONGEST_PROMPT) },
  });

/** One try, without a word on what went wrong; `requestDreamImage` tells more. */
export const postAiDreamImage = (request: DreamImageRequest): Promise<JsonRecord | null> =>
  post(dreamImageCall(request));
