/*
 * Draws one reply with its avatar, name, style badge, time, read-aloud button and chips. What
 * cardOpening returns decides the form: a string takes the place of the full text and drops both
 * the chips and the bottom margin, while undefined means an ordinary reply. Chips come from the
 * message's own suggests or else from its text, and a tapped one leaves through onSendChip.
 */
import { View } from "react-native";
import { isVisibleNightSchoolChip } from "@/core/nightSchoolEntry";
import { getFollowUpChips } from "@/features/mind/velmo/content/offlineReplies";
import { styleLabel } from "@/features/mind/velmo/persona/chatStyles";
import { cardOpening } from "@/features/talk/cards/messageCards";
import { chatMessageTimestamp, shownTime } from "@/features/talk/chat/model/chatMessage";
import type { ChatMessage } from "@/features/talk/chat/model/chatTypes";
import { CARE_MS } from "@/features/talk/chat/routing/dangerEarMemory";
import { ChatBubbleRichText } from "@/features/talk/chat/text/ChatBubbleRichText";
import { AppText, useLive } from "@/ui";
import { bubbleStyles } from "./bubbleStyles";
import { ReadAloudButton } from "./ReadAloudButton";
import { ReplyChips } from "./simpleBubbles";
import { VelmoAvatarChip } from "./VelmoAvatarChip";

interface Props {
  msg: ChatMessage;
  mood: string;
  isLively: boolean;
  /**
   * Suggests that came with the message are shown on the newest one alone; left out, this hides
   * them.
   */
  isNewest?: boolean;
  onSendChip: (text: string) => void;
}

/** Velmo's words; only the first ones, if any, above a card that carries the rest. */
export function AIBubble({ msg, mood, isLively, isNewest = false, onSendChip }: Props) {
  const { text, stageDirection, chatStyle, time, suggests } = msg;
  const madeAt = useLive(() => shownTime(msg));
  const opening = cardOpening(msg);
  // Compared with undefined because an empty opening is an opening too: it stays empty instead of
  // falling back to the text, and the bubble is drawn bare.
  const isOpening = opening !== undefined;
  const body = opening ?? text;
  // On a page left open overnight nobody wants to know any more what to do in yesterday's danger.
  const isLate = useLive(() => Date.now() - (chatMessageTimestamp(msg) ?? 0) > CARE_MS);
  // Below "call now, he may be unconscious" nobody asks whether snoring matters.
  const suggested = suggests ? (isNewest && !isLate ? suggests : []) : getFollowUpChips(text);
  // A message with its own suggests never falls back to chips made from its text, even when it is
  // old or the list is empty. One without a timestamp counts as made at 0, and so as late.
  const chips = isOpening ? [] : suggested.filter(isVisibleNightSchoolChip);
  // The button reads the full text aloud, not just the opening shown above a card.
  return (
    <View style={[bubbleStyles.row, isOpening && { marginBottom: 0 }]}>
      <VelmoAvatarChip mood={mood} animated={isLively} />
      <View style={bubbleStyles.column}>
        <View style={body ? bubbleStyles.ai : bubbleStyles.bare}>
          <View style={bubbleStyles.nameRow}>
            <AppText style={bubbleStyles.name}>Velmo</AppText>
            {chatStyle ? (
              <View style={bubbleStyles.badge}>
                <AppText style={bubbleStyles.name}>{styleLabel(chatStyle)}</AppText>
              </View>
            ) : null}
          </View>
          {body ? <ChatBubbleRichText text={body} stageDirection={stageDirection} style={bubbleStyles.text} /> : null}
          <View style={bubbleStyles.footer}>
            <AppText style={bubbleStyles.caption}>{madeAt}</AppText>
            <ReadAloudButton messageId={msg.id ?? time ?? ""} text={text} />
          </View>
        </View>
        {chips.length ? (
          <>
            <AppText style={bubbleStyles.caption}>{suggests ? "不用打字，点一下就行" : "你可能还想知道"}</AppText>
            <ReplyChips chips={chips} onSendChip={onSendChip} />
          </>
        ) : null}
      </View>
    </View>
  );
}
