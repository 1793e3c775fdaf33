import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { Spacing } from "@/ui";
import { NightColors } from "./nightLook";

/** A whole phone as dark as one that is on can be. Takes the focus, so that no button shines with it. */
export function NightScreen({ children }: { children: ReactNode }) {
  const insets = useSafeAreaInsets();
  const edges = { paddingTop: insets.top + Spacing.sm, paddingBottom: insets.bottom + Spacing.lg };
  return (
    <View tabIndex={-1} style={[styles.screen, edges]}>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  screen: {
    flex: 1,
    gap: Spacing.md,
    paddingHorizontal: Spacing.lg,
    outlineStyle: "solid",
    outlineWidth: 0,
    backgroundColor: NightColors.background,
  },
});
