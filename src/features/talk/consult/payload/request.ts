import { createLog } from "@/core/log";
import { postAiConsultTurn } from "@/features/mind/ai/aiClient";
import type { AiConsultTurnResponse, AiHistoryMessage } from "@/features/mind/ai/types";
import { userWords } from "@/features/mind/ai/userWords";
import { enforceAiText } from "@/features/nights/sleepSafety/aiText";
import { buildConsultSafetyCard } from "../fallback";
import { isSafetyReply } from "../session";
import type { ConsultTurnPayload } from "./payloadTypes";
import { parseConsultTurnPayload, readConsultPayload } from "./read";
import { recoverConsultPayloadFromProse } from "./recover";
import { consultPayloadToSpeechText } from "./speech";
import { validateConsultTurnPayload } from "./validate";

const log = createLog("consult");
const TEMPERATURE = 0.35;
const MAX_TOKENS = 1100;

const QUOTA_PAYLOAD: ConsultTurnPayload = {
  phase: "clarify",
  progressStep: 2,
  intent: "ask",
  ack: "今日对话次数已用完。",
  showDisclaimer: false,
};

export interface ConsultTurnLlmInput {
  userMessage: string;
  history: readonly AiHistoryMessage[];
  systemPrompt: string;
  outputPhase: string;
  /** Stands in for a reply that can't be used. */
  fallbackPayload: ConsultTurnPayload;
}

export interface ConsultTurnLlmResult {
  payload: ConsultTurnPayload;
  usedFallback: boolean;
  /** The server answered, whatever it said. */
  usedApi: boolean;
  quotaExceeded?: boolean;
}

/** The reply as the server tested it, or else as its model wrote it. */
function readReply({ validated, isFallback, payload, text }: AiConsultTurnResponse, heard: string) {
  const sent = validated ? readConsultPayload(payload) : undefined;
  if (sent) return sent;
  // A server that fell back repeats the speech it was given: no words of a model.
  if (isFallback) return undefined;
  const written = parseConsultTurnPayload(text);
  const isUsable = written && (isSafetyReply(written) || validateConsultTurnPayload(written));
  return isUsable ? written : recoverConsultPayloadFromProse(text, heard);
}

/** What the model says of its own, without the user's words that it retells. */
function mayBeSaid(
  { empathy, ack, question, analysis, plan, followUpChips }: ConsultTurnPayload,
  said: string,
): boolean {
  const words = JSON.stringify([empathy, ack, question, analysis, plan, followUpChips]);
  return !enforceAiText(words, { said, fallback: "", isTalk: true }).replaced;
}

/** Asks for the next reply of a consultation. Never fails: `fallbackPayload` stands in for what doesn't come. */
export async function requestConsultTurnLlm(input: ConsultTurnLlmInput): Promise<ConsultTurnLlmResult> {
  const { userMessage, history, systemPrompt, outputPhase, fallbackPayload } = input;
  const response = await postAiConsultTurn({
    message: userMessage,
    history,
    systemPrompt,
    outputPhase,
    fallbackSpeech: consultPayloadToSpeechText(fallbackPayload),
    temperature: TEMPERATURE,
    maxTokens: MAX_TOKENS,
  });
  if (!response) return { payload: fallbackPayload, usedFallback: true, usedApi: false };
  if (response.quotaExceeded) {
    return { payload: QUOTA_PAYLOAD, usedFallback: true, usedApi: true, quotaExceeded: true };
  }
  const heard = fallbackPayload.heard ?? userMessage;
  const reply = readReply(response, heard);
  const answered = { usedFallback: response.isFallback, usedApi: true };
  if (reply && isSafetyReply(reply)) {
    // Whoever is in danger gets a card with words on it, whatever the model left out.
    return { ...answered, payload: validateConsultTurnPayload(reply) ? reply : buildConsultSafetyCard(heard) };
  }
  if (reply && mayBeSaid(reply, userWords(userMessage, history))) return { ...answered, payload: reply };
  log.warn("model output was not usable, using local ack fallback");
  return { payload: fallbackPayload, usedFallback: true, usedApi: true };
}
