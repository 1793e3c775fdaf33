/*
 * Draws a section's heading, an icon beside its text, with the heading role on the text alone so
 * that screen readers can jump to it.
 */
import { StyleSheet, View } from "react-native";
import { AppText, Colors, h5Styles, type KitIcon, Spacing } from "@/ui";

export const SectionTitle = ({ Icon, title }: { Icon: KitIcon; title: string }) => (
  <View style={styles.row}>
    <Icon size={20} strokeWidth={1.7} color={Colors.brand.icon.lavender} />
    <AppText role="heading" style={h5Styles.sectionTitle}>
      {title}
    </AppText>
  </View>
);

const styles = StyleSheet.create({ row: { flexDirection: "row", alignItems: "center", gap: Spacing.sm } });
