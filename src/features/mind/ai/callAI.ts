import { isApiEnabled } from "@/features/user/account/apiConfig";
import { postAiChat } from "./aiClient";
import { VELMO_BASE_SYSTEM_PROMPT } from "./prompts/companion";
import type { AiChatResult, AiHistoryMessage, AiMessageUse } from "./types";

export interface AiCallOptions extends AiMessageUse {
  temperature?: number;
  maxTokens?: number;
  /** Stands where no model answers; may be empty. */
  fallback: string;
}

/** A text in any case: the model's, or the caller's own. */
export async function callAI(
  message: string,
  { temperature = 0.8, maxTokens = 600, fallback, isMaterial, said, timeoutMs }: AiCallOptions,
  systemPrompt?: string,
  history?: readonly AiHistoryMessage[],
): Promise<AiChatResult> {
  const startedAt = Date.now();
  const prompt = systemPrompt || VELMO_BASE_SYSTEM_PROMPT;
  const request = { message, history, systemPrompt: prompt, fallback, temperature, maxTokens };
  const reply = isApiEnabled() ? await postAiChat(request, { isMaterial, said, timeoutMs }) : null;
  if (!reply) return { text: fallback, isFallback: true, latencyMs: Date.now() - startedAt, usedApi: false };
  // The server knows only the beginning of a long fallback, and an empty reply would be an empty bubble.
  const isOwnText = !reply.text.trim() || (reply.isFallback && fallback.startsWith(reply.text));
  return { ...reply, ...(isOwnText && { text: fallback, isFallback: true }), usedApi: true };
}
