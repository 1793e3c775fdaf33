import { getConsultSessionRevision, getConsultSessionSync } from "@/features/consult/sessionStore";
import { runConsultChatTurn } from "@/features/consult/turn/runConsultTurn";
import { extractMemoriesFromTurn } from "../memory/automaticMemory";
import type { CompanionRouteDecision } from "../routing/routeTypes";
import type { ChatSession } from "./chatSession";
import { addReply, logTurn, publishConsultReply, rememberStyle, speakReply } from "./replies";
import type { StyledTurn, Turn, TurnResult } from "./turnTypes";

/** Replies that are no part of the case, or that must leave no trace. */
const NOT_REMEMBERED = ["boundary", "answer_then_resume", "safety"];

export async function answerAsConsultation(
  session: ChatSession,
  turn: Turn,
  { standing, control, continues }: StyledTurn,
  { source }: CompanionRouteDecision,
): Promise<TurnResult> {
  const { consultAnswer } = turn.options;
  const { revision, session: known } = standing;
  const active = getConsultSessionSync();
  if (consultAnswer && (getConsultSessionRevision() !== revision || active?.status !== "active")) {
    const text = "找不到这场咨询的最新状态，请选当前咨询再试。";
    const id = addReply(session, { id: `${turn.messageId}:semantic`, text, chatStyle: "chat" });
    logTurn(turn, "chat", { routeSource: "fallback", semanticFallbackReason: "stale_case", usedFallback: true });
    speakReply(session, turn, text, id);
    return text;
  }
  const closing = control === "finish" || control === "summarize" ? control : undefined;
  const result = await runConsultChatTurn({
    userMessage: turn.text,
    consultAnswer,
    control: closing,
    newCase: known !== null && known.status !== "closed" && !continues && !closing,
    ...(consultAnswer && active && { semanticCase: { relation: "continue", revision, sessionId: active.sessionId } }),
    isCurrent: turn.isReplyCurrent,
  });
  if (!turn.isReplyCurrent()) return null;
  rememberStyle(session, turn);
  logTurn(turn, "consult", { routeSource: source, usedFallback: result.usedFallback });
  const id = publishConsultReply(session, turn, result, "consult");
  const isOfTheCase = !NOT_REMEMBERED.includes(result.consultPayload.intent ?? "");
  if (!consultAnswer && !control && !result.usedFallback && isOfTheCase) {
    void extractMemoriesFromTurn(turn.text, turn.messageId, turn.scope);
  }
  speakReply(session, turn, result.replyText, id);
  return result.replyText;
}
