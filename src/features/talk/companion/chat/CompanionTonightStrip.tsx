import { StyleSheet, View } from "react-native";
import { formatForceWakeRemaining } from "@/features/talk/chat/text/drowsy";
import { AppText, Colors, Radius, Spacing, Typography } from "@/ui";

interface Props {
  firstNightHint: string | null;
  /** Velmo is awake before its time, for this long. */
  drowsyMs: number | null;
}

// TODO(dreams): the strip of a dream proxy that is under way
export function CompanionTonightStrip({ firstNightHint, drowsyMs }: Props) {
  if (firstNightHint) {
    return (
      <View style={styles.strip}>
        <AppText style={styles.hint}>{firstNightHint}</AppText>
      </View>
    );
  }
  if (drowsyMs === null) return null;
  return (
    <View style={styles.strip}>
      <AppText style={styles.title}>{formatForceWakeRemaining(drowsyMs)}</AppText>
      <AppText style={styles.note}>半梦半醒模式 · 说话会打哈欠</AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  strip: {
    alignItems: "center",
    gap: 2,
    marginHorizontal: Spacing.lg,
    marginBottom: Spacing.sm,
    padding: Spacing.sm,
    borderRadius: Radius.input,
    backgroundColor: Colors.bg.card,
  },
  hint: { ...Typography.styles.secondary, textAlign: "center", color: Colors.semantic.success },
  title: { ...Typography.styles.secondary, fontWeight: "600", color: Colors.brand.secondary },
  note: { ...Typography.styles.caption, color: Colors.text.muted },
});
