/*
 * Lays out a titled body that scrolls, with an optional footer below it. The footer stands outside
 * the scroll view, so long contents slide past above it instead of pushing it away. Without a
 * footer its padded row is left out as well.
 */
import type { ReactNode } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { AppText, Colors, Spacing, Typography } from "@/ui";

interface Props {
  title: string;
  children: ReactNode;
  /** The way on, always in sight. */
  footer?: ReactNode;
}

/** A card that takes the stage while the user does something himself. */
export const StageCard = ({ title, children, footer }: Props) => (
  <View style={styles.card}>
    <ScrollView
      showsVerticalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      keyboardDismissMode="on-drag"
      contentContainerStyle={styles.content}
    >
      <AppText role="heading" style={styles.title}>
        {title}
      </AppText>
      {children}
    </ScrollView>
    {footer ? <View style={styles.footer}>{footer}</View> : null}
  </View>
);

/**
 * flexGrow lets short contents fill the whole height, while longer ones still grow beyond it and
 * scroll.
 */
const styles = StyleSheet.create({
  card: { flex: 1 },
  content: { flexGrow: 1, gap: Spacing.lg, paddingVertical: Spacing.md },
  title: { ...Typography.styles.caption, color: Colors.text.muted },
  footer: { gap: Spacing.sm, paddingTop: Spacing.md },
});
