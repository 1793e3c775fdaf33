/*
 * Draws the top of an evening page: title, host and hint on one side, the close button on the
 * other. It keeps no state of its own; useCramped chooses between the full and the small form, and
 * closing is left to onClose.
 */
import { StyleSheet, View } from "react-native";
import { AppText, Colors, Layout, Pressable, Spacing, Typography } from "@/ui";
import { X } from "@/ui/lineIcons";
import { useCramped } from "./useCramped";

interface Props {
  host: string;
  title: string;
  /**
   * Shares one line with the host and vanishes with it when cramped, so nothing essential may
   * stand only here.
   */
  hint: string;
  onClose: () => void;
}

export function EveningHeader({ host, title, hint, onClose }: Props) {
  const isCramped = useCramped();
  return (
    <View style={styles.header}>
      <View style={styles.texts}>
        <AppText role="heading" style={[styles.title, isCramped && styles.small]}>
          {title}
        </AppText>
        {isCramped ? null : <AppText style={styles.note}>{`${host} · ${hint}`}</AppText>}
      </View>
      <Pressable role="button" aria-label="关闭" onPress={onClose} style={styles.close}>
        <X size={22} color={Colors.text.muted} />
      </Pressable>
    </View>
  );
}

/**
 * In a row, minWidth 0 lets long texts shrink instead of pushing out the button.
 */
const styles = StyleSheet.create({
  header: {
    flexDirection: "row",
    alignItems: "flex-start",
    gap: Spacing.sm,
    paddingLeft: Spacing.lg,
    paddingRight: Spacing.sm,
    paddingVertical: Spacing.sm,
    ...Layout.column,
  },
  texts: { flex: 1, minWidth: 0, paddingTop: Spacing.sm },
  title: { ...Typography.styles.cardTitle, fontFamily: Typography.fontFamily.brandBold, color: Colors.text.primary },
  small: { ...Typography.styles.rowTitle, fontWeight: "600" },
  note: { ...Typography.styles.caption, color: Colors.text.muted },
  close: { width: 46, height: 46, alignItems: "center", justifyContent: "center" },
});
