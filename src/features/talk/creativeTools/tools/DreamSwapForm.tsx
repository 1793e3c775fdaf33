/*
 * Shows the date and up to three lines of the latest dream, or a hint when the diary is empty,
 * above the button that starts the swap. The button hands over an empty payload, so the form
 * itself passes no dream along.
 */
import { StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import { dreamDiary } from "@/features/mind/dreams/diary/diaryStore";
import { AppText, Button, Colors, Typography } from "@/ui";
import { ToolFrame } from "../forms/ToolFrame";
import type { ToolFormProps } from "../toolTypes";

/** Shows the dream that is given away. */
export function Form({ tool, onSubmit }: ToolFormProps) {
  // Takes the first entry, which relies on the diary being kept newest first; undefined when it's
  // empty.
  const newest = useStored(dreamDiary, ([dream]) => dream);
  return (
    <ToolFrame tool={tool} desc={tool.desc}>
      {newest ? (
        <View accessible>
          <AppText style={styles.note}>{`最近梦境 · ${newest.date}`}</AppText>
          <AppText numberOfLines={3} style={styles.text}>
            {newest.text}
          </AppText>
        </View>
      ) : (
        <AppText style={styles.note}>还没有记录过梦，快去记一个吧</AppText>
      )}
      <Button label="交换梦境" onPress={() => onSubmit({})} fullWidth />
    </ToolFrame>
  );
}

const styles = StyleSheet.create({
  note: { ...Typography.styles.caption, color: Colors.text.muted },
  text: { ...Typography.styles.secondary, color: Colors.text.secondary },
});
