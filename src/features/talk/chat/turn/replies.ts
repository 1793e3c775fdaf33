import { incrementCompanionMessages } from "@/features/mind/memory/messageCounter";
import { logConsultAnalytics } from "@/features/talk/consult/analytics";
import { consultMessage, repeatedQuestion } from "@/features/talk/consult/card";
import type { ConsultSession } from "@/features/talk/consult/consultTypes";
import type { ConsultTurnResult } from "@/features/talk/consult/turn/runConsultTurn";
import { velmoMessage } from "../model/chatMessage";
import { appendChatMessages, updateChatMessage } from "../model/chatStore";
import type { ChatMessage } from "../model/chatTypes";
import { mayBeOverheard } from "../routing/howThingsStand";
import { saveLastResolvedAutoStyle } from "../routing/styleModeStore";
import { answerToDenial } from "../text/afterAlarm";
import { suggestAfter } from "../text/suggested";
import { isHushed } from "./hush";
import { listenBeside } from "./listenBeside";
import type { ReplySession, Turn } from "./turnTypes";

/** Puts Velmo's words into the conversation; answers the message's id. */
export function addReply(
  session: ReplySession,
  reply: Partial<ChatMessage> & { text: string },
  isCounted = true,
): string {
  const message = velmoMessage({ suggests: suggestAfter(reply.text), ...reply });
  void appendChatMessages(message);
  session.screen.scrollToBottom();
  if (isCounted) void incrementCompanionMessages();
  return message.id ?? "";
}

/**
 * At dead of night who writes is answered in writing: somebody may sleep beside him, and the rain plays on. So is whoever
 * wanted silence or was threatened: the other one may be in the next room.
 */
export function speakReply(session: ReplySession, { options, snapshot }: Turn, text: string, messageId?: string): void {
  const isNight = snapshot.mode === "silent_guard" && !options.replaceMessageId;
  const isQuiet = isNight || isHushed() || mayBeOverheard();
  if (options.speak !== false && !isQuiet && text.trim()) session.screen.speak(text.trim(), messageId);
}

export function logTurn(turn: Turn, outcome: string, more: Record<string, string | boolean | undefined> = {}): void {
  logConsultAnalytics({
    name: "companion_turn_resolved",
    preferredMode: turn.mode,
    outcome,
    elapsedMs: Date.now() - turn.startedAt,
    ...more,
  });
}

/** A command that was understood late must not reach the AI with the next message. */
export const markAsControl = (turn: Turn) => void updateChatMessage(turn.messageId, { memoryControl: true });

/** A short answer of the app itself, never spoken. */
export function replyToControl(session: ReplySession, turn: Turn, text: string): string {
  logTurn(turn, "control");
  addReply(session, { id: `${turn.messageId}:control`, text, chatStyle: "chat" });
  return text;
}

export function answerHush(session: ReplySession, turn: Turn): string {
  markAsControl(turn);
  void listenBeside(turn);
  return replyToControl(session, turn, "好，不出声了。");
}

/**
 * Answers a "no" by itself: the model knows nothing of the card, and could make nothing of a mere "no". Not spoken:
 * somebody may have made him say it.
 */
export function answerDenial(session: ReplySession, turn: Turn): string {
  const text = answerToDenial(turn.text, turn.options.isAnswerNext);
  markAsControl(turn);
  logTurn(turn, "control");
  addReply(session, { id: `${turn.messageId}:denial`, text, memoryControl: true });
  return text;
}

export const publishConsultReply = (
  session: ReplySession,
  { messageId }: Turn,
  result: ConsultTurnResult,
  suffix: string,
): string => addReply(session, { id: `${messageId}:${suffix}`, ...consultMessage(result) });

/** Whoever takes a consultation up again sees the question that it stopped at. */
export function askAgain(
  session: ReplySession,
  { messageId }: Turn,
  resumed: ConsultSession,
  ack: string,
  suffix: string,
): string {
  const message = repeatedQuestion(resumed, ack);
  addReply(session, { id: `${messageId}:${suffix}`, ...message });
  return message.text;
}

export function rememberStyle(session: ReplySession, { style, mode }: Turn): void {
  session.styleSwitched = false;
  session.lastStyle = style;
  if (mode === "auto") saveLastResolvedAutoStyle(style);
}
