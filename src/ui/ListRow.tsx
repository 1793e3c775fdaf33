/*
 * Lays out a label with an optional icon, subtitle, value and right-hand content, as a plain view
 * or, given `onPress`, as a button. Whether the value stands beside the texts or below them is
 * decided once, and that choice picks matching styles for the row and both its halves. The same
 * content then goes into either wrapper.
 */
import type { ReactNode } from "react";
import { type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import { ChevronRight } from "./lineIcons";
import { Pressable } from "./Pressable";
import { AppText } from "./reading/AppText";
import { useStackedLayout } from "./reading/ReadingPreferencesProvider";
import { Borders, Colors, Radius, Spacing, Typography } from "./theme";

interface Props {
  label: string;
  subtitle?: string;
  icon?: ReactNode;
  iconBg?: string;
  value?: string;
  right?: ReactNode;
  /**
   * Has an effect only together with `onPress`: a row that can't be pressed draws no chevron.
   */
  showChevron?: boolean;
  onPress?: () => void;
  destructive?: boolean;
  accessibilityLabel?: string;
  style?: StyleProp<ViewStyle>;
}

export function ListRow(props: Props) {
  const { label, subtitle, icon, iconBg = Colors.bg.card3, value, right, showChevron, onPress, destructive } = props;
  // Only `value` can cause stacking: a row with just `right` or a chevron stays side by side. The
  // hook stands first so that it runs on each render; behind `Boolean(value) &&` it would be
  // skipped whenever the value is empty, which breaks React's order of hooks.
  const isStacked = useStackedLayout() && Boolean(value);
  const row = [styles.row, isStacked ? styles.stacked : styles.beside, props.style];
  const content = (
    <>
      <View style={[styles.left, !isStacked && styles.grows]}>
        {icon ? <View style={[styles.icon, { backgroundColor: iconBg }]}>{icon}</View> : null}
        <View style={styles.texts}>
          <AppText style={[styles.label, destructive && { color: Colors.semantic.error }]}>{label}</AppText>
          {subtitle ? <AppText style={styles.subtitle}>{subtitle}</AppText> : null}
        </View>
      </View>
      <View style={[styles.right, isStacked ? styles.rightStacked : styles.rightBeside]}>
        {value ? <AppText style={styles.value}>{value}</AppText> : null}
        {right}
        {showChevron && onPress ? <ChevronRight size={16} color={Colors.text.muted} strokeWidth={1.7} /> : null}
      </View>
    </>
  );
  // Without `accessibilityLabel`, the button below is heard as label, subtitle and value, with
  // empty ones dropped: "Language", no subtitle and "English" give "Language，English". What
  // `right` shows is not part of that name.
  if (!onPress) return <View style={row}>{content}</View>;
  return (
    <Pressable
      role="button"
      aria-label={props.accessibilityLabel ?? [label, subtitle, value].filter(Boolean).join("，")}
      onPress={onPress}
      style={({ pressed }) => [row, pressed && styles.pressed]}
    >
      {content}
    </Pressable>
  );
}

/**
 * `grows` and `rightBeside` belong together: side by side, the left half takes the free width
 * while the right one is held to 46% of the row. Stacked, the row is a column, where `flex: 1`
 * would act on the height, so `grows` is left out there.
 */
const styles = StyleSheet.create({
  row: {
    minHeight: 52,
    marginBottom: Spacing.sm,
    padding: Spacing.md,
    borderRadius: Radius.card,
    ...Borders.card,
    backgroundColor: Colors.bg.card,
  },
  beside: { flexDirection: "row", alignItems: "center" },
  stacked: { gap: Spacing.xs },
  pressed: { opacity: 0.7 },
  left: { flexDirection: "row", alignItems: "center", gap: 12, minWidth: 0 },
  grows: { flex: 1 },
  icon: { width: 36, height: 36, alignItems: "center", justifyContent: "center", borderRadius: Radius.tag },
  texts: { flex: 1, minWidth: 0 },
  label: { ...Typography.styles.rowTitle, fontFamily: Typography.fontFamily.bodyMedium, color: Colors.text.primary },
  subtitle: {
    ...Typography.styles.secondary,
    fontFamily: Typography.fontFamily.body,
    marginTop: 2,
    color: Colors.text.muted,
  },
  right: { flexDirection: "row", alignItems: "center", gap: 4 },
  rightBeside: { maxWidth: "46%", marginLeft: 8 },
  rightStacked: { justifyContent: "flex-end" },
  value: {
    ...Typography.styles.secondary,
    fontFamily: Typography.fontFamily.body,
    flexShrink: 1,
    color: Colors.text.muted,
  },
});
