/*
 * Splits a bottle's content into its lines, takes the signature out and draws it beneath the poem,
 * then closes with the mood and, if given, the date. It keeps no state.
 */
import { StyleSheet, View } from "react-native";
import type { DreamBottleRecord } from "@/features/mind/dreams/diary/types";
import { AppText, Colors, Spacing, Typography } from "@/ui";

/** Set as three lines; who signed it stands beneath, and the mood of its dream last. */
export function Poem({ bottle: { content, mood }, date }: { bottle: DreamBottleRecord; date?: string }) {
  const lines = content.split("\n").filter((line) => line.trim());
  // Only a poem of several lines can have a signature, so a lone line that starts with the dash
  // stays the poem. "海很远\n\n——旅人" gives the body "海很远" and the signature "——旅人".
  const signature = lines.length > 1 ? lines.find((line) => line.startsWith("——")) : undefined;
  return (
    <View style={styles.page}>
      <AppText style={styles.poem}>{lines.filter((line) => line !== signature).join("\n")}</AppText>
      {signature ? <AppText style={[styles.note, styles.signature]}>{signature}</AppText> : null}
      <AppText style={styles.note}>{date ? `${mood} · ${date}` : mood}</AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  page: { gap: Spacing.lg },
  poem: {
    fontSize: 18,
    lineHeight: 38,
    fontStyle: "italic",
    letterSpacing: 0.5,
    textAlign: "center",
    color: Colors.text.primary,
  },
  signature: { fontStyle: "italic" },
  note: { ...Typography.styles.secondary, textAlign: "center", color: Colors.text.muted },
});
