import { StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import { standinMissions } from "@/features/mind/dreams/proxy/standinStore";
import { formatForceWakeRemaining } from "@/features/talk/chat/text/drowsy";
import { AutonomousStandinStrip } from "@/features/talk/dreams/AutonomousStandinStrip";
import { AppText, Colors, openPage, Spacing, Typography } from "@/ui";

interface Props {
  firstNightHint: string | null;
  /** Velmo is awake before its time, for this long. */
  drowsyMs: number | null;
  /** The talk needs the room: tomorrow's letter comes all the same. */
  isBusy: boolean;
}

export function CompanionTonightStrip({ firstNightHint, drowsyMs, isBusy }: Props) {
  const ownDream = useStored(standinMissions, (missions) =>
    missions.find(({ isAutonomous, status }) => isAutonomous && (status === "dispatched" || status === "generating")),
  );
  if (firstNightHint && !isBusy) {
    return (
      <View style={styles.strip}>
        <AppText style={styles.hint}>{firstNightHint}</AppText>
      </View>
    );
  }
  if (drowsyMs === null) {
    return ownDream && !isBusy ? (
      <AutonomousStandinStrip mission={ownDream} onOpenProfile={() => openPage("standinRecord")} />
    ) : null;
  }
  return (
    <View style={styles.strip}>
      <AppText style={styles.title}>{formatForceWakeRemaining(drowsyMs)}</AppText>
      <AppText style={styles.note}>半梦半醒模式 · 说话会打哈欠</AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  strip: {
    alignItems: "center",
    gap: 2,
    marginHorizontal: Spacing.lg,
    marginBottom: Spacing.sm,
  },
  hint: { ...Typography.styles.secondary, textAlign: "center", color: Colors.brand.icon.lavender },
  title: { ...Typography.styles.secondary, fontWeight: "600", color: Colors.brand.secondary },
  note: { ...Typography.styles.caption, color: Colors.text.muted },
});
