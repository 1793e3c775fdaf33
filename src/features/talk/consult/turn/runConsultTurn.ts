import { rememberedHealth } from "@/features/mind/memory/replyMemories";
import { tellMemory } from "@/features/mind/memory/toldOn";
import { isSleepRelatedText } from "@/features/talk/safety/sleepText";
import type { ConsultSession } from "../consultTypes";
import { awaitsComplaint } from "../continuation";
import { buildConsultHealthEvidence, formatConsultEvidenceForPrompt } from "../evidence";
import { buildConsultInterimSummary, buildConsultTurnFallback } from "../fallback";
import type { ConsultHealthEvidence, ConsultTurnPayload } from "../payload/payloadTypes";
import { type ConsultTurnLlmResult, requestConsultTurnLlm } from "../payload/request";
import { consultPayloadToSpeechText } from "../payload/speech";
import { assembleConsultSessionPrompt, buildConsultUserMessageForLlm } from "../prompt";
import { sessionTurnsToHistory } from "../session";
import { commitTurn } from "./commitTurn";
import { openTurn, superseded } from "./openTurn";
import { type ShapedReply, shapeReply } from "./shapeReply";
import type { ConsultTurnInput, ConsultTurnResult, OpenedTurn } from "./turnTypes";

export type { ConsultTurnInput, ConsultTurnResult } from "./turnTypes";

const QUOTA_SUMMARY = "今日对话次数已用完。我把你已经提供的信息整理成一个简短小结。";

async function gatherEvidence({ working, outputPhase }: OpenedTurn): Promise<ConsultHealthEvidence | undefined> {
  if (outputPhase === "safety" || !isSleepRelatedText(working.chiefComplaint)) return undefined;
  return buildConsultHealthEvidence().catch(() => undefined);
}

function ask(
  { input, working, outputPhase }: OpenedTurn,
  fallbackPayload: ConsultTurnPayload,
  evidence: ConsultHealthEvidence | undefined,
): Promise<ConsultTurnLlmResult> {
  const { userMessage, consultAnswer, control } = input;
  return requestConsultTurnLlm({
    userMessage: control ? userMessage : buildConsultUserMessageForLlm(userMessage, working, consultAnswer),
    history: sessionTurnsToHistory(working),
    systemPrompt: assembleConsultSessionPrompt({
      session: working,
      healthCtx: formatConsultEvidenceForPrompt(evidence),
      hasHealthData: Boolean(evidence?.metrics.length),
      knownHealth: rememberedHealth().map(tellMemory),
      control,
    }),
    outputPhase,
    fallbackPayload,
  });
}

/** Asides leave no trace; nor does a turn that the model failed, so that the user can simply try again. */
function leavesNoTrace({ input, resumesPaused }: OpenedTurn, { isAside, usedFallback }: ShapedReply): boolean {
  const { control, semanticCase, consultAnswer } = input;
  if (isAside || (resumesPaused && control === "summarize")) return true;
  return semanticCase !== undefined && !consultAnswer && usedFallback && control !== "finish";
}

/** Without a trace in the case, a question of the rules could not be answered. */
function askToTryAgain(
  { input, opensCase }: OpenedTurn,
  { payload, isSafety, usedFallback }: ShapedReply,
): ConsultTurnPayload {
  if (!input.semanticCase || !usedFallback || isSafety || input.control) return payload;
  const ack = opensCase ? "这次暂时没能开启咨询，可以再试一次。" : "这次暂时没能更新咨询，可以再发一次。";
  return { ...payload, question: undefined, followUpChips: undefined, ack };
}

const toResult = (payload: ConsultTurnPayload, session: ConsultSession, usedFallback: boolean): ConsultTurnResult => ({
  replyText: consultPayloadToSpeechText(payload),
  consultPayload: payload,
  session,
  sessionClosed: false,
  usedFallback,
});

/**
 * One turn of the consultation, from the user's words to the reply and the stored case. Fails only where the turn is
 * overtaken or fits no case; whatever goes wrong with the model ends in a reply by rules.
 */
export async function runConsultChatTurn(input: ConsultTurnInput): Promise<ConsultTurnResult> {
  const turn = await openTurn(input);
  const { base, working, isAtLimit, outputPhase } = turn;
  const evidence = await gatherEvidence(turn);
  if (!turn.isCurrent()) throw superseded();

  const fallback =
    isAtLimit && outputPhase !== "safety"
      ? buildConsultInterimSummary(working)
      : buildConsultTurnFallback(working, input.userMessage);
  // Somebody who only wants to begin gives a model nothing to think about.
  const isMereOpening = !input.control && awaitsComplaint(working);
  let received: ConsultTurnLlmResult = isMereOpening
    ? { payload: fallback, usedFallback: false, usedApi: false }
    : await ask(turn, fallback, evidence);
  if (!turn.isCurrent()) throw superseded();
  // The rules alone would repeat his words, ask on, and know too little in the end.
  if (input.isUnasked && !received.usedApi)
    return { ...toResult(received.payload, base ?? working, true), isUnopened: true };
  if (received.quotaExceeded) {
    if (input.control !== "finish") return toResult(received.payload, base ?? working, true);
    received = { ...received, payload: { ...fallback, ack: QUOTA_SUMMARY } };
  }

  const reply = shapeReply(turn, received, fallback, evidence);
  if (leavesNoTrace(turn, reply)) {
    return toResult(askToTryAgain(turn, reply), base ?? reply.recorded, reply.usedFallback);
  }
  const summaryPreview = await commitTurn(turn, reply, received.usedApi);
  const { payload, next, usedFallback } = reply;
  return { ...toResult(payload, next, usedFallback), sessionClosed: next.status === "closed", summaryPreview };
}
