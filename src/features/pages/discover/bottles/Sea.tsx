import { LinearGradient } from "expo-linear-gradient";
import type { ReactNode } from "react";
import { StyleSheet } from "react-native";
import { Colors, GradientCard, Spacing } from "@/ui";

/** Night above, and a little light where the water begins. */
const NIGHT = [Colors.bg.deep, "#0E1430", "#1B2554"] as const;

/** One thought, with the dark around it; as high as the sheet has room. */
export const Sea = ({ children }: { children: ReactNode }) => (
  <GradientCard variant="moonlight" style={styles.sea}>
    <LinearGradient colors={NIGHT} style={styles.night} />
    {children}
  </GradientCard>
);

const styles = StyleSheet.create({
  sea: {
    flexGrow: 1,
    alignItems: "center",
    justifyContent: "center",
    gap: Spacing["2xl"],
    paddingVertical: Spacing["3xl"],
    paddingHorizontal: Spacing.lg,
  },
  night: { ...StyleSheet.absoluteFill, pointerEvents: "none" },
});
