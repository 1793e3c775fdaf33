/*
 * Takes a note for Velmo and replaces the form with a confirmation once it is saved. The text
 * lives in the shared composer draft, not in this component: typing writes the draft, and useNote
 * hands it back as the note. While Velmo can chat, a second button leads to the conversation
 * instead.
 */
import { StyleSheet, View } from "react-native";
import { writeDraft } from "@/features/talk/companion/chat/composerDraft";
import { LONGEST_NOTE, useNote } from "@/features/talk/companion/circadian/useNote";
import {
  AppSheet,
  AppText,
  AppTextInput,
  Button,
  Colors,
  h5Styles,
  LiveText,
  type PageProps,
  Spacing,
  Typography,
  useLive,
} from "@/ui";
import { VelmoAnimated } from "@/ui/character/VelmoAnimated";
import { canChatNow, openTalk } from "../ways";
import { useOpenField } from "./useOpenField";

const SAVED_MS = 1400;

/** A note that Velmo reads when she gets up. */
export default function PetNoteSheet({ visible, onClose }: PageProps<"petNote">) {
  // The draft can arrive longer than LONGEST_NOTE. The field's limit then equals the present
  // length, so nothing is cut off, but the text can only get shorter until it is back under the
  // limit.
  const { note, phase, submit } = useNote(SAVED_MS, onClose);
  // Read live, so the subtitle and the extra button follow when Velmo wakes or falls asleep while
  // the sheet is open.
  const isAwake = useLive(canChatNow);
  const input = useOpenField(visible);

  // Leaves without submitting; what was typed is not cleared here.
  function talk() {
    openTalk();
    onClose();
  }

  // Once saved, the field and the footer both go, so the same note can't be sent again from here.
  const isSaved = phase === "saved";
  return (
    <AppSheet
      visible={visible}
      onClose={onClose}
      title="给Velmo留言"
      subtitle={isAwake ? "Velmo在线，也可以直接聊" : "Velmo醒来后会逐条看"}
      visual={<VelmoAnimated expression="sleeping" size={36} />}
      keyboardAvoiding
      maxHeight="72%"
      footer={
        isSaved ? undefined : (
          <View style={styles.buttons}>
            {isAwake ? <Button label="直接聊" variant="secondary" onPress={talk} style={styles.button} /> : null}
            <Button
              label="发送留言"
              disabled={!note.trim()}
              loading={phase === "saving"}
              onPress={submit}
              style={styles.button}
            />
          </View>
        )
      }
    >
      {isSaved ? (
        <View style={styles.saved}>
          <LiveText style={styles.savedTitle}>留言已送达</LiveText>
          <AppText style={styles.savedText}>Velmo醒来后会看到的</AppText>
        </View>
      ) : (
        <AppTextInput
          ref={input}
          aria-label="给Velmo留言"
          value={note}
          onChangeText={writeDraft}
          placeholder="想对Velmo说什么？"
          maxLength={Math.max(LONGEST_NOTE, note.length)}
          multiline
          style={[h5Styles.field, styles.input]}
        />
      )}
    </AppSheet>
  );
}

/**
 * Each button starts from a width of 120 and grows: a single one fills the row, and two wrap when
 * they don't fit side by side.
 */
const styles = StyleSheet.create({
  input: { minHeight: 96, textAlignVertical: "top" },
  buttons: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.sm },
  button: { flexGrow: 1, flexBasis: 120 },
  saved: { alignItems: "center", gap: Spacing.xs, paddingVertical: Spacing.xl },
  savedTitle: { ...Typography.styles.cardTitle, color: Colors.text.primary },
  savedText: { ...Typography.styles.secondary, color: Colors.text.secondary },
});
