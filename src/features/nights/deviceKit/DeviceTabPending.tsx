/*
 * Draws a spinner beside a title and an optional second line; it has no timer or state of its own,
 * so it keeps turning until the parent draws something else in its place.
 */
import { ActivityIndicator, StyleSheet, View } from "react-native";
import { AppText, Colors, h5Styles, Spacing } from "@/ui";

/** Stands where a panel will be once the device answers. */
export function DeviceTabPending({ title, subtitle }: { title: string; subtitle?: string }) {
  return (
    <View style={styles.card}>
      <ActivityIndicator size="small" color={Colors.brand.primary} />
      <View style={h5Styles.hubTexts}>
        <AppText style={h5Styles.hubTitle}>{title}</AppText>
        {subtitle ? <AppText style={h5Styles.hubCaption}>{subtitle}</AppText> : null}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({ card: { flexDirection: "row", alignItems: "center", gap: Spacing.md } });
