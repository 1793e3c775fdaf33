/*
 * Shows a mission as a strip with its title, its wish, the reason for it and the time when it will
 * be told. The mission's source selects the words, and the caller decides whether the strip can be
 * pressed.
 */
import { StyleSheet, View } from "react-native";
import { formatRevealTime } from "@/features/mind/dreams/proxy/revealTimes";
import type { StandinMission } from "@/features/mind/dreams/proxy/types";
import { AppText, Colors, Pressable, Radius, Spacing, Typography } from "@/ui";
import { DrawnEmoji } from "@/ui/DrawnEmoji";

interface Props {
  /**
   * Its status isn't looked at: the strip says that it is under way in any case, so the caller
   * must choose which missions to show.
   */
  mission: StandinMission;
  /**
   * Without it the strip is disabled and has no button role, so it isn't announced as something to
   * press.
   */
  onOpenProfile?: () => void;
}

const LAZY_BED = { emoji: "🛏️", label: "赖床加成", why: "你多躺了一会儿，她在梦里替你多铺了一集" };
const BY_HERSELF = { emoji: "🌙", label: "Velmo续梦", why: "你没吩咐，她替你接着走了" };

/** A dream that Velmo dreams without having been asked. */
export function AutonomousStandinStrip({ mission, onOpenProfile }: Props) {
  // Only "lazy_bed" has words of its own; a mission of another source gets the second set.
  const { emoji, label, why } = mission.source === "lazy_bed" ? LAZY_BED : BY_HERSELF;
  // Being accessible as a whole, the strip is one stop for a screen reader instead of one for each
  // text.
  return (
    <Pressable
      accessible
      role={onOpenProfile ? "button" : undefined}
      disabled={!onOpenProfile}
      onPress={onOpenProfile}
      style={({ pressed }) => [styles.strip, pressed && { opacity: 0.7 }]}
    >
      <DrawnEmoji emoji={emoji} size={22} color={Colors.brand.secondary} />
      <View style={styles.words}>
        <AppText style={styles.label}>{`${label} · 进行中`}</AppText>
        <AppText numberOfLines={1} style={styles.wish}>
          {mission.wish}
        </AppText>
        <AppText style={styles.note}>{why}</AppText>
        <AppText style={styles.note}>{`预计 ${formatRevealTime(mission.revealAfter)} 讲给你听`}</AppText>
      </View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  strip: {
    flexDirection: "row",
    alignItems: "center",
    gap: Spacing.md,
    marginHorizontal: Spacing.lg,
    marginBottom: Spacing.sm,
    padding: Spacing.md,
    borderRadius: Radius.input,
    backgroundColor: Colors.brand.secondaryGlow,
  },
  words: { flex: 1, minWidth: 0, gap: 2 },
  label: { ...Typography.styles.secondary, fontWeight: "600", color: Colors.brand.secondary },
  wish: { ...Typography.styles.secondary, color: Colors.text.primary },
  note: { ...Typography.styles.caption, color: Colors.text.muted },
});
