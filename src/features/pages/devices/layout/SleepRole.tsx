/*
 * Draws one row that tells whether this device is the main or the second source of the night's
 * sleep. It keeps no state: isMain alone picks the words, the moon's colour and the tint.
 */
import { StyleSheet, View } from "react-native";
import { AppText, Borders, Colors, h5Styles, Radius, Spacing, Typography } from "@/ui";
import { Moon } from "@/ui/lineIcons";

const ROLES = {
  main: { title: "本设备是主睡眠设备", hint: "当夜睡眠数据优先采用本设备" },
  second: { title: "本设备是副睡眠设备", hint: "主睡眠设备无数据时，自动采用本设备最新记录" },
};

/** Whether the user's nights are this device's. */
export function SleepRole({ isMain }: { isMain: boolean }) {
  // The flag knows no third answer, so a caller that can't tell the role yet has to decide before
  // it draws this row.
  const { title, hint } = isMain ? ROLES.main : ROLES.second;
  return (
    <View style={[styles.role, isMain && styles.main]}>
      <Moon size={18} strokeWidth={1.7} color={isMain ? Colors.brand.primaryLight : Colors.text.muted} />
      <View style={h5Styles.hubTexts}>
        <AppText style={[styles.title, isMain && styles.mainTitle]}>{title}</AppText>
        <AppText style={styles.hint}>{hint}</AppText>
      </View>
    </View>
  );
}

/**
 * main and mainTitle hold only what differs. They stand last in the style arrays above, so their
 * colours win over those of role and title.
 */
const styles = StyleSheet.create({
  role: {
    flexDirection: "row",
    alignItems: "center",
    gap: Spacing.md,
    padding: Spacing.md,
    borderRadius: Radius.card,
    ...Borders.card,
    backgroundColor: Colors.bg.card2,
  },
  main: { backgroundColor: Colors.brand.primaryGlow },
  title: { ...Typography.styles.secondaryAction, color: Colors.text.secondary },
  mainTitle: { color: Colors.brand.primaryLight },
  hint: { ...Typography.styles.secondary, color: Colors.text.muted },
});
