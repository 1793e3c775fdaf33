/*
 * Shows a short conversation in a sheet, with the messages in a scrolling list and the text field
 * fixed in the footer. The words go from the local draft to useQuickChat, which returns the
 * messages, the busy state and the last words that may be carried over. From the footer the user
 * can move to the full companion page, taking those last words along.
 */
import { type ComponentRef, useRef, useState } from "react";
import { ActivityIndicator, ScrollView, StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import { ChatBubbleRichText } from "@/features/talk/chat/text/ChatBubbleRichText";
import { bubbleStyles, growsWithText } from "@/features/talk/companion/bubbles/bubbleStyles";
import { emitCompanionIntent } from "@/features/talk/intents";
import { sleepPersona } from "@/features/user/profile/personaStore";
import {
  AppSheet,
  AppText,
  AppTextInput,
  Button,
  Colors,
  h5Styles,
  openPage,
  type PageProps,
  Pressable,
  Spacing,
  Typography,
  useReadingWindow,
} from "@/ui";
import { VelmoAnimated } from "@/ui/character/VelmoAnimated";
import { ChevronRight } from "@/ui/lineIcons";
import { useOpenField } from "./useOpenField";
import { useQuickChat } from "./useQuickChat";

const LONGEST = 300;

/** A few words with Velmo without leaving the screen. */
export default function PetChatSheet({ visible, onClose }: PageProps<"petChat">) {
  const { height, readingScale } = useReadingWindow();
  // The hook is told whether the sheet is visible because a conversation lasts for one opening;
  // the next one starts anew.
  const { messages, isBusy, send, lastSaid } = useQuickChat(visible, useStored(sleepPersona));
  // The draft is cleared only when send returns true. Words that were refused stay in the field.
  const [draft, setDraft] = useState("");
  const list = useRef<ComponentRef<typeof ScrollView>>(null);
  const input = useOpenField(visible);
  // Runs on layout as well as on a change of content, so the newest message stays in view when a
  // bubble is added, the waiting sign appears or the list gets less room. Before the list is
  // mounted the call does nothing.
  const showNewest = () => list.current?.scrollToEnd({ animated: true });

  // Carries over only the last words, not the whole conversation. When there are none, the spread
  // adds no key, and the intent goes out without an initial message.
  function goOn() {
    emitCompanionIntent({ when: "canChat", ...(lastSaid && { initialMessage: lastSaid }) });
    openPage("companion");
    onClose();
  }

  // Spaces and line breaks alone leave the button disabled.
  const isEmpty = !draft.trim();
  // The character gives way to the text on low windows and with large print. At a height of 844
  // and scale 1 she is shown, and the sheet may take min(742.72, 560) = 560. At scale 1.5 she is
  // left out, and the limit becomes min(742.72, 840) = 742.72.
  const isRoomy = height >= 700 && readingScale < 1.3;
  return (
    <AppSheet
      visible={visible}
      onClose={onClose}
      title="和Velmo聊两句"
      subtitle="不用切 Tab，说完就走"
      visual={isRoomy ? <VelmoAnimated size={36} /> : undefined}
      scrollable={false}
      keyboardAvoiding
      maxHeight={Math.min(0.88 * height, 560 * readingScale)}
      footer={
        <View style={styles.footer}>
          <View style={styles.composer}>
            <AppTextInput
              ref={input}
              aria-label="说点什么"
              value={draft}
              onChangeText={setDraft}
              placeholder="说点什么…"
              maxLength={LONGEST}
              multiline
              style={[h5Styles.field, styles.input, growsWithText]}
            />
            <Button
              label="发送"
              accessibilityLabel="发送消息"
              disabled={isEmpty}
              onPress={() => send(draft) && setDraft("")}
            />
          </View>
          <Pressable role="button" onPress={goOn} style={({ pressed }) => [styles.link, pressed && styles.pressed]}>
            <AppText style={styles.linkText}>在Velmo Tab 里继续聊</AppText>
            <ChevronRight size={16} color={Colors.brand.primaryLight} />
          </Pressable>
        </View>
      }
    >
      <ScrollView
        ref={list}
        onLayout={showNewest}
        onContentSizeChange={showNewest}
        keyboardShouldPersistTaps="handled"
        keyboardDismissMode="on-drag"
        contentContainerStyle={styles.messages}
      >
        {messages.map(({ id, role, text }) => (
          <View
            key={id}
            style={[
              role === "user" ? bubbleStyles.user : bubbleStyles.ai,
              styles.bubble,
              role !== "user" && styles.hers,
            ]}
          >
            <ChatBubbleRichText text={text} style={bubbleStyles.text} />
          </View>
        ))}
        {isBusy ? (
          <View
            style={[bubbleStyles.ai, styles.bubble, styles.hers]}
            role="status"
            aria-live="polite"
            aria-label="Velmo在想"
          >
            <ActivityIndicator size="small" color={Colors.brand.primaryLight} />
          </View>
        ) : null}
      </ScrollView>
    </AppSheet>
  );
}

/**
 * The list spaces its bubbles with a gap, so the bubble style removes their own margin; it has to
 * follow the shared bubble style to win. The same holds for the lighter background of Velmo's
 * bubbles. In the composer, minWidth 0 lets the field shrink beside the button, and beyond a
 * height of 110 it grows no further.
 */
const styles = StyleSheet.create({
  messages: { gap: Spacing.sm, paddingHorizontal: Spacing.lg, paddingVertical: Spacing.sm },
  bubble: { marginBottom: 0 },
  /** The sheet is lighter than the page behind the conversation. */
  hers: { alignSelf: "flex-start", backgroundColor: Colors.bg.card3 },
  footer: { gap: Spacing.xs },
  composer: { flexDirection: "row", alignItems: "flex-end", gap: Spacing.sm },
  input: { flex: 1, minWidth: 0, maxHeight: 110 },
  link: { flexDirection: "row", alignItems: "center", justifyContent: "center", gap: 2, minHeight: 44 },
  linkText: { ...Typography.styles.secondary, color: Colors.brand.primaryLight },
  pressed: { opacity: 0.7 },
});
