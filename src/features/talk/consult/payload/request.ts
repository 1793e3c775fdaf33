import { createLog } from "@/core/log";
import { postAiConsultTurn } from "@/features/mind/ai/aiClient";
import type { AiHistoryMessage } from "@/features/mind/ai/types";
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

/** The server's own test is trusted, but a safety card without words would leave somebody in danger alone. */
function readValidated(value: unknown): ConsultTurnPayload | undefined {
  const payload = readConsultPayload(value);
  return payload && (!isSafetyReply(payload) || validateConsultTurnPayload(payload)) ? payload : undefined;
}

function readModelText(text: string, heard: string): ConsultTurnPayload | undefined {
  const payload = parseConsultTurnPayload(text);
  return payload && validateConsultTurnPayload(payload) ? payload : recoverConsultPayloadFromProse(text, heard);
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
  const { validated, isFallback, text } = response;
  const sent = validated ? readValidated(response.payload) : undefined;
  if (sent) return { payload: sent, usedFallback: isFallback, usedApi: true };
  // A server that fell back repeats the speech it was given: no words of a model.
  const written = isFallback ? undefined : readModelText(text, fallbackPayload.heard ?? userMessage);
  if (written) return { payload: written, usedFallback: false, usedApi: true };
  log.warn("model output was not usable, using local ack fallback");
  return { payload: fallbackPayload, usedFallback: true, usedApi: true };
}
