/*
 * Shows a round face beside a name and a text, with room for an extra element at the right end of
 * the name's line.
 */
import face from "@assets/velmo/velmo-open.png";
import type { ReactNode } from "react";
import { Image, StyleSheet, View } from "react-native";
import { AppText, Colors, LiveText, Spacing, Typography } from "@/ui";

/**
 * The size is the picture's side, and half of it the corner radius, which makes the circle.
 */
interface Props {
  text: string;
  size?: number;
  trailing?: ReactNode;
}

/** What Velmo says to the step at hand. */
export const GuideRow = ({ text, size = 40, trailing }: Props) => (
  <View style={styles.row}>
    <Image source={face} style={{ width: size, height: size, borderRadius: size / 2 }} />
    <View style={styles.words}>
      <View style={styles.nameRow}>
        <AppText style={styles.name}>Velmo</AppText>
        {trailing}
      </View>
      <LiveText standing keepsClauses style={styles.text}>
        {text}
      </LiveText>
    </View>
  </View>
);

/**
 * With minWidth 0 the column of words may become narrower than its content, so a long text wraps.
 */
const styles = StyleSheet.create({
  row: { flexDirection: "row", gap: Spacing.md },
  words: { flex: 1, minWidth: 0, gap: 2 },
  nameRow: { flexDirection: "row", alignItems: "center", justifyContent: "space-between", gap: Spacing.sm },
  name: { ...Typography.styles.caption, color: Colors.text.muted },
  text: { ...Typography.styles.secondary, color: Colors.text.primary },
});
