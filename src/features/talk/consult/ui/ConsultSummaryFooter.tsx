/*
 * Tells that a finished consultation was saved, with its topic and closing time. With onPress the
 * row is a button that ends in an arrow; without it the same content stands in a plain row.
 */
import { StyleSheet, View } from "react-native";
import { AppText, Colors, Pressable, Radius, Spacing, Typography } from "@/ui";
import { ChevronRight, CircleCheck } from "@/ui/lineIcons";
import type { ConsultSummaryPreview } from "../payload/payloadTypes";
import { formatClosingTime } from "./closingTime";
import { consultStyles } from "./consultStyles";

interface Props {
  preview: ConsultSummaryPreview;
  onPress?: () => void;
}

/** Under the reply that closed a case: its summary is kept, and is one tap away. */
export function ConsultSummaryFooter({ preview: { topicLabel, closedAt }, onPress }: Props) {
  // Built once for both forms of the row. formatClosingTime gives an empty string for a time it
  // can't read, so the caption then ends after the dot.
  const content = (
    <>
      <CircleCheck size={14} color={Colors.brand.primaryLight} />
      <View style={styles.texts}>
        <AppText style={styles.title}>咨询小结已保存</AppText>
        <AppText style={consultStyles.caption}>
          {topicLabel} · {formatClosingTime(closedAt)}
        </AppText>
      </View>
    </>
  );
  // Without an action the row must not be announced as a button, nor show an arrow that leads
  // nowhere.
  if (!onPress) return <View style={styles.row}>{content}</View>;
  // The aria-label replaces the inner text for a screen reader: it hears what a tap does and the
  // topic, but not the time.
  return (
    <Pressable
      role="button"
      aria-label={`查看咨询小结：${topicLabel}`}
      onPress={onPress}
      style={({ pressed }) => [styles.row, pressed && consultStyles.pressed]}
    >
      {content}
      <ChevronRight size={16} color={Colors.text.muted} />
    </Pressable>
  );
}

/**
 * The texts take all the free width, which pushes the arrow to the right edge, and minWidth 0 lets
 * them shrink.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: Spacing.sm,
    minHeight: 52,
    paddingHorizontal: Spacing.md,
    paddingVertical: Spacing.sm,
    borderRadius: Radius.input,
    backgroundColor: Colors.brand.primaryGlow,
  },
  texts: { flex: 1, minWidth: 0 },
  title: { ...Typography.styles.secondary, fontWeight: "600", color: Colors.text.primary },
});
