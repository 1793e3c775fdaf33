/*
 * Hands one message of the conversation to the bubble that draws a consultation reply. Only the
 * message that the context names as open gets the option handler and the ref. An older question is
 * still drawn, but without anything to tap.
 */
import { useContext } from "react";
import type { MessageCardProps } from "@/features/talk/cards/messageCards";
import type { ConsultTurnPayload } from "../payload/payloadTypes";
import { ConsultResultBubble } from "./ConsultResultBubble";
import { OpenQuestionContext } from "./openQuestion";

/** A reply of the consultation in the conversation; the options of older questions are history. */
export default function ConsultCard({ card, message, newestRef, onSendChip }: MessageCardProps<ConsultTurnPayload>) {
  const { messageId, onSelectOption } = useContext(OpenQuestionContext);
  // By default the context has no messageId. The first test keeps a message without an id from
  // matching that.
  const isOpen = messageId !== undefined && messageId === message.id;
  return (
    <ConsultResultBubble
      payload={card}
      followUpChips={message.consultFollowUpChips}
      summaryPreview={message.consultSummaryPreview}
      onSendChip={onSendChip}
      onSelectOption={isOpen ? onSelectOption : undefined}
      questionRef={isOpen ? newestRef : undefined}
    />
  );
}
