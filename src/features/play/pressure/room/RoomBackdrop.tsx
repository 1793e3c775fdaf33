/*
 * Lays a dusk gradient over the whole place, a coloured glow on top of it, and then the content in
 * a column. Standing alone, the content is padded by the safe-area insets; embedded, it keeps only
 * a small margin below.
 */
import { LinearGradient } from "expo-linear-gradient";
import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { Layout, Spacing } from "@/ui";

interface Props {
  /**
   * Must be a six-digit hex colour, as two alpha digits are appended: "#9bb6ff" becomes
   * "#9bb6ff24", about 14% opaque, and fades to "#9bb6ff00".
   */
  accent?: string | undefined;
  embedded: boolean;
  children: ReactNode;
}

/** Dusk, and a glow of the monster's colour from the upper right corner. */
export function RoomBackdrop({ accent = "#9bb6ff", embedded, children }: Props) {
  const { top, bottom } = useSafeAreaInsets();
  const room = embedded ? styles.embedded : { paddingTop: top, paddingBottom: bottom + Spacing.md };
  return (
    <View style={styles.place}>
      <LinearGradient colors={["#14143a", "#1c1a36", "#2b2729"]} style={styles.fill} />
      <LinearGradient
        colors={[`${accent}24`, `${accent}00`]}
        start={{ x: 1, y: 0 }}
        end={{ x: 0.3, y: 0.45 }}
        style={styles.fill}
      />
      <View style={[styles.content, room]}>{children}</View>
    </View>
  );
}

const styles = StyleSheet.create({
  place: { flex: 1 },
  fill: { position: "absolute", top: 0, right: 0, bottom: 0, left: 0 },
  content: { flex: 1, ...Layout.column },
  embedded: { paddingBottom: Spacing.md },
});
