/*
 * Draws one tile with the name of the device that holds a role and a hint below it. Without
 * `onPress` the tile is disabled and loses its chevron, but still shows its texts.
 */
import { StyleSheet, View } from "react-native";
import { AppText, Colors, h5Styles, type KitIcon, Pressable, Typography, useStackedLayout } from "@/ui";
import { ChevronRight } from "@/ui/lineIcons";

interface Props {
  Icon: KitIcon;
  title: string;
  /**
   * The holder's name, or the words for none. Screen readers hear it right after the title, and
   * the hint isn't part of that label.
   */
  value: string;
  hint: string;
  /** Absent when no device can take the role. */
  onPress?: () => void;
}

/** Which device one kind of data comes from. */
export function RoleOverview({ Icon, title, value, hint, onPress }: Props) {
  // Side by side, `flex: 1` gives the tiles equal widths. Stacked in a column it would act on
  // their height instead, so it is left out.
  const isStacked = useStackedLayout();
  return (
    <Pressable
      role="button"
      aria-label={`${title}，${value}`}
      disabled={!onPress}
      onPress={onPress}
      style={({ pressed }) => [styles.tile, !isStacked && styles.beside, pressed && h5Styles.pressed]}
    >
      <View style={styles.heading}>
        <Icon size={16} strokeWidth={1.7} color={Colors.brand.primaryLight} />
        <AppText style={styles.title}>{title}</AppText>
        {onPress ? <ChevronRight size={14} color={Colors.text.muted} /> : null}
      </View>
      <AppText style={styles.value}>{value}</AppText>
      <AppText style={styles.hint}>{hint}</AppText>
    </Pressable>
  );
}

const { body, bodySemibold } = Typography.fontFamily;

const styles = StyleSheet.create({
  tile: { gap: 2 },
  beside: { flex: 1 },
  heading: { flexDirection: "row", alignItems: "center", gap: 6, minHeight: 24 },
  title: { ...Typography.styles.secondary, fontFamily: body, flexShrink: 1, color: Colors.text.secondary },
  value: { ...Typography.styles.rowTitle, fontFamily: bodySemibold, fontWeight: "600", color: Colors.text.primary },
  hint: { ...Typography.styles.caption, fontFamily: body, color: Colors.text.muted },
});
