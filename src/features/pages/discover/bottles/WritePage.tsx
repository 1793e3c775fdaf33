/*
 * Edits the mood and text of the dream that is to be thrown. Both live in dreamWords instead of
 * component state, so they outlast this page. Each control hands write only its own field; write
 * keeps the other and drops a poem kept from an earlier throw, since that belonged to the old
 * words.
 */
import { StyleSheet } from "react-native";
import { useStored } from "@/core/useStored";
import { MoodRow } from "@/features/pages/dreams/recorder/MoodRow";
import { AppText, AppTextInput, Colors, h5Styles, Spacing, Typography } from "@/ui";
import { dreamWords, write } from "./dreamWords";

export function WritePage() {
  const { text, mood } = useStored(dreamWords);
  return (
    <>
      <AppText style={styles.note}>只用于投瓶，不会写入Velmo记梦日记。</AppText>
      <AppText style={styles.label}>醒来时的情绪</AppText>
      <MoodRow mood={mood} onChange={(chosen) => write({ mood: chosen })} />
      <AppText style={styles.label}>梦的内容</AppText>
      <AppTextInput
        multiline
        aria-label="梦的内容"
        placeholder="描述你的梦…碎片、模糊都可以"
        value={text}
        onChangeText={(typed) => write({ text: typed })}
        style={[h5Styles.field, h5Styles.longField, styles.field]}
      />
    </>
  );
}

const { secondary } = Typography.styles;
const styles = StyleSheet.create({
  note: { ...secondary, color: Colors.text.muted },
  label: { ...secondary, marginTop: Spacing.sm, color: Colors.text.secondary },
  field: { flexGrow: 1, minHeight: 148 },
});
