import type { ComponentRef, ReactNode, Ref } from "react";
import { StyleSheet, View } from "react-native";
import { Spacing, useStackedLayout } from "@/ui";

/** The avatar beside the bubble above, and the gap after it. */
const INDENT = 28 + Spacing.sm;

interface Props {
  /** A card higher than the screen is read from its beginning. */
  newestRef?: Ref<ComponentRef<typeof View>>;
  children: ReactNode;
}

/** A card below Velmo's words; large texts need the whole width. */
export const CardFrame = ({ newestRef, children }: Props) => (
  <View ref={newestRef} style={[styles.frame, !useStackedLayout() && styles.indented]}>
    {children}
  </View>
);

const styles = StyleSheet.create({
  frame: { marginTop: Spacing.sm, marginBottom: Spacing.lg },
  indented: { marginLeft: INDENT },
});
