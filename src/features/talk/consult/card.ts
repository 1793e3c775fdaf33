/*
 * Ties the consultation to the chat's messages. A turn's result becomes message fields through
 * consultMessage, while repeatedQuestion builds such a message from the session alone. The payload
 * carries the session id and the question, and by these findOpenQuestion gets back from a session
 * to the message that asked.
 */
import type { MessageCard, MessageFields } from "@/features/talk/cards/messageCards";
import type { ConsultAnswer, ConsultQuestion, ConsultSession } from "./consultTypes";
import type { ConsultSummaryPreview, ConsultTurnPayload } from "./payload/payloadTypes";
import { readConsultPayload } from "./payload/read";
import { consultPayloadToSpeechText } from "./payload/speech";
import { openingWords } from "./renderable";
import type { ConsultTurnResult } from "./turn/turnTypes";

/**
 * Merges these fields into the interface that the cards module declares, so that the chat's
 * messages can carry them without that module importing the consultation.
 */
declare module "@/features/talk/cards/messageCards" {
  interface MessageFields {
    /** On the user's message: the option that was tapped. */
    consultAnswer?: ConsultAnswer;
    /**
     * Its presence alone makes a message a reply of the consultation, see `isConsultReply`.
     */
    consultPayload?: ConsultTurnPayload;
    consultFollowUpChips?: string[];
    consultSessionClosed?: boolean;
    consultSummaryPreview?: ConsultSummaryPreview;
  }
}

export const consultCard: MessageCard<ConsultTurnPayload> = {
  read: readConsultPayload,
  opening: openingWords,
  // Falls through on null and undefined only: an empty `heard` would still win over `ack`. The
  // summary is cut to 60 characters.
  gist: ({ heard, ack, analysis }) => `[专业] ${heard ?? ack ?? analysis?.summary.slice(0, 60) ?? "（专业咨询）"}`,
  load: () => import("./ui/ConsultCard"),
};

/** The message that brings a reply of the consultation. */
export const consultMessage = ({ replyText, consultPayload, sessionClosed, summaryPreview }: ConsultTurnResult) =>
  ({
    text: replyText,
    chatStyle: "consult",
    consultPayload,
    consultFollowUpChips: consultPayload.followUpChips,
    consultSessionClosed: sessionClosed,
    consultSummaryPreview: summaryPreview,
  }) as const;

/** The question that the case stopped at, for whoever takes it up again. */
export function repeatedQuestion({ sessionId, topicLabel, pendingQuestion }: ConsultSession, ack: string) {
  // The session says null for no question, the payload leaves the field out. The message is then
  // made of `ack` without a question.
  const question = pendingQuestion ?? undefined;
  const consultPayload: ConsultTurnPayload = { phase: "clarify", intent: "ask", sessionId, topicLabel, ack, question };
  return { text: consultPayloadToSpeechText(consultPayload), chatStyle: "consult", consultPayload } as const;
}

export const isConsultReply = ({ consultPayload }: MessageFields): boolean => consultPayload !== undefined;

export const questionIn = ({ consultPayload }: MessageFields): ConsultQuestion | undefined => consultPayload?.question;

/** The message whose question the case waits for: the last, when the talk came back to it. */
export function findOpenQuestion<Message extends MessageFields>(
  messages: readonly Message[],
  session: ConsultSession | null,
): Message | undefined {
  // A paused or closed case waits for nothing, even if its question is still stored.
  if (session?.status !== "active" || !session.pendingQuestion) return undefined;
  const { sessionId, pendingQuestion } = session;
  // The same question can stand in several messages once it has been repeated, and the last of
  // them is the open one.
  return messages.findLast(
    ({ consultPayload }) =>
      consultPayload?.sessionId === sessionId && consultPayload.question?.id === pendingQuestion.id,
  );
}
