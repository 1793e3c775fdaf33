import { plainText } from "@/core/plainText";
import { extractMemoriesFromTurn } from "@/features/mind/memory/automaticMemory";
import type { CompanionRouteDecision } from "@/features/mind/velmo/persona/chatStyleTypes";
import { isBareConsultRequest } from "@/features/talk/consult/continuation";
import { getConsultSessionRevision, getConsultSessionSync } from "@/features/talk/consult/sessionStore";
import { runConsultChatTurn } from "@/features/talk/consult/turn/runConsultTurn";
import { chatMessageTimestamp } from "../model/chatMessage";
import { isChatMessageAvailableForContext } from "../model/chatStore";
import type { ChatMessage } from "../model/chatTypes";
import { namesComplaint, speaksOfHealth } from "../routing/intentClassifier";
import type { ChatSession } from "./chatSession";
import { addReply, logTurn, publishConsultReply, rememberStyle, speakReply } from "./replies";
import type { StyledTurn, Turn, TurnResult } from "./turnTypes";

/** Replies that are no part of the case, or that must leave no trace. */
const NOT_REMEMBERED = ["boundary", "answer_then_resume", "safety"];

const JUST_BEFORE_MS = 30 * 60_000;

/** "No chest pain" names what does not trouble him. */
const DENIED = /没有?[^，,。；;！!？?\s]*|不(?:怎么|太|再)?[疼痛晕闷喘]/g;

/** "Should he see a doctor", "it's like that every night": what it is about was said before, unless it is new. */
function withItsSubject({ question: text, history, startedAt }: Turn): string {
  if (speaksOfHealth(text) || (isBareConsultRequest(text) && text.includes("新"))) return text;
  const isRecent = (message: ChatMessage) => startedAt - (chatMessageTimestamp(message) ?? 0) < JUST_BEFORE_MS;
  const said = history.filter(
    (message) => message.role === "user" && isRecent(message) && isChatMessageAvailableForContext(message),
  );
  const complaint = said.findLast((message) => namesComplaint(plainText(message.text).replace(DENIED, "")));
  const subject = complaint ?? said.slice(-1).find((message) => speaksOfHealth(message.text));
  return subject ? `${subject.text}，${text}` : text;
}

/** Undefined where the rules alone would have opened a case for who asked for none (`isUnasked`): he is answered in words. */
export async function answerAsConsultation(
  session: ChatSession,
  turn: Turn,
  { standing, control, continues, wasJustAsked }: StyledTurn,
  { source }: CompanionRouteDecision,
  isUnasked: boolean,
): Promise<TurnResult | undefined> {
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
  const belongsToCase = continues || closing !== undefined || consultAnswer !== undefined;
  const result = await runConsultChatTurn({
    userMessage: belongsToCase ? turn.text : withItsSubject(turn),
    consultAnswer,
    control: closing,
    isJustAsked: wasJustAsked,
    newCase: known !== null && known.status !== "closed" && !continues && !closing,
    isUnasked,
    ...(consultAnswer && active && { semanticCase: { relation: "continue", revision, sessionId: active.sessionId } }),
    isCurrent: turn.isReplyCurrent,
  });
  if (!turn.isReplyCurrent()) return null;
  if (result.isUnopened) return undefined;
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
