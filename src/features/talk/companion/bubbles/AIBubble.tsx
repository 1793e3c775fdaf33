import { View } from "react-native";
import { getFollowUpChips } from "@/features/mind/velmo/content/offlineReplies";
import { isVisibleNightSchoolChip } from "@/features/mind/velmo/nightSchoolEntry";
import { styleLabel } from "@/features/mind/velmo/persona/chatStyles";
import { shownTime } from "@/features/talk/chat/model/chatMessage";
import type { ChatMessage } from "@/features/talk/chat/model/chatTypes";
import { ChatBubbleRichText } from "@/features/talk/chat/text/ChatBubbleRichText";
import { openingWords } from "@/features/talk/consult/renderable";
import { AppText } from "@/ui";
import { bubbleStyles } from "./bubbleStyles";
import { ReadAloudButton } from "./ReadAloudButton";
import { ReplyChips } from "./simpleBubbles";
import { VelmoAvatarChip } from "./VelmoAvatarChip";

interface Props {
  msg: ChatMessage;
  mood: string;
  isLively: boolean;
  onSendChip: (text: string) => void;
}

/** Velmo's words. A consultation says only its first ones here, if it has any: its card carries the rest. */
export function AIBubble({ msg, mood, isLively, onSendChip }: Props) {
  const { text, stageDirection, chatStyle, consultPayload, time } = msg;
  const body = consultPayload ? openingWords(consultPayload) : text;
  const chips = consultPayload ? [] : getFollowUpChips(text).filter(isVisibleNightSchoolChip);
  return (
    <View style={[bubbleStyles.row, consultPayload && { marginBottom: 0 }]}>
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
            <AppText style={bubbleStyles.caption}>{shownTime(msg)}</AppText>
            <ReadAloudButton messageId={msg.id ?? time ?? ""} text={text} />
          </View>
        </View>
        {chips.length ? (
          <>
            <AppText style={bubbleStyles.caption}>你可能还想知道</AppText>
            <ReplyChips chips={chips} onSendChip={onSendChip} />
          </>
        ) : null}
      </View>
    </View>
  );
}
