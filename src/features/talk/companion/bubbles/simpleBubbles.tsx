/*
 * Draws the small parts of the conversation: the sign that a reply is coming, the line between
 * dates, the user's message and the chips to tap. UserBubble leaves a message that still carries
 * voicePending to VoicePendingBubble and draws the others itself. ReplyChips hands the tapped
 * words to its caller, who decides what becomes of them.
 */
import { StyleSheet, View } from "react-native";
import { shownTime } from "@/features/talk/chat/model/chatMessage";
import type { ChatMessage } from "@/features/talk/chat/model/chatTypes";
import { AppText, BorderColor, Colors, LiveText, Pressable, PulseGlow, Spacing, Typography, useLive } from "@/ui";
import { bubbleStyles } from "./bubbleStyles";
import { VelmoAvatarChip } from "./VelmoAvatarChip";
import { VoicePendingBubble } from "./VoicePendingBubble";

/**
 * The typing style comes after row and moves the avatar to the foot of the bubble.
 */
export const TypingIndicator = ({ mood }: { mood: string }) => (
  <View style={[bubbleStyles.row, styles.typing]}>
    <PulseGlow color={Colors.brand.primary} intensity="gentle" duration={3000}>
      <VelmoAvatarChip mood={mood} />
    </PulseGlow>
    <View style={bubbleStyles.ai}>
      <LiveText style={styles.typingText}>Velmo正在输入...</LiveText>
    </View>
  </View>
);

/**
 * Both lines take equal shares of the room left, which keeps the text in the middle.
 */
export const DateDivider = ({ text }: { text: string }) => (
  <View style={styles.divider}>
    <View style={styles.rule} />
    <AppText style={bubbleStyles.caption}>{text}</AppText>
    <View style={styles.rule} />
  </View>
);

export function UserBubble({ msg }: { msg: ChatMessage }) {
  const { id, text, voicePending } = msg;
  // Has to stay above the early return: hooks must run in the same order each time, and the same
  // message can lose its voicePending later.
  const time = useLive(() => shownTime(msg));
  if (voicePending) return <VoicePendingBubble id={id} pending={voicePending} />;
  return (
    <View style={bubbleStyles.user}>
      <AppText style={bubbleStyles.text}>{text}</AppText>
      {time ? <AppText style={bubbleStyles.userTime}>{time}</AppText> : null}
    </View>
  );
}

interface ChipsProps {
  chips: readonly string[];
  onSendChip: (text: string) => void;
}

/**
 * A chip's words are its label, its key and what is sent, so a list needs each of them once.
 * Callers check for an empty list; here it would leave an empty row.
 */
export const ReplyChips = ({ chips, onSendChip }: ChipsProps) => (
  <View style={bubbleStyles.chips}>
    {chips.map((chip) => (
      <Pressable
        key={chip}
        role="button"
        onPress={() => onSendChip(chip)}
        style={({ pressed }) => [bubbleStyles.chip, pressed && bubbleStyles.pressed]}
      >
        <AppText style={bubbleStyles.chipText}>{chip}</AppText>
      </Pressable>
    ))}
  </View>
);

/**
 * A flex of 1 stretches a rule sideways, while its height stays the thinnest line the screen can
 * draw.
 */
const styles = StyleSheet.create({
  typing: { alignItems: "flex-end" },
  typingText: { ...Typography.styles.secondary, fontStyle: "italic", color: Colors.text.muted },
  divider: { flexDirection: "row", alignItems: "center", gap: Spacing.md, marginVertical: Spacing.xl },
  rule: { flex: 1, height: StyleSheet.hairlineWidth, backgroundColor: BorderColor.interactive },
});
