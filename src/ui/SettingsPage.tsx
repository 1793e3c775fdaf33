import type { ComponentRef, ReactNode, Ref } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { H5SecondaryHeader } from "./h5";
import { Colors, Spacing } from "./theme";

interface Props {
  eyebrow?: string;
  title: string;
  onBack: () => void;
  /** The header shows a cross: the page closes instead of going back. */
  close?: boolean;
  trailing?: ReactNode;
  /** For a page that scrolls by itself. */
  scrollRef?: Ref<ComponentRef<typeof ScrollView>>;
  children: ReactNode;
}

/** The frame of every settings page: header, then sections that scroll. */
export function SettingsPage({ children, scrollRef, ...header }: Props) {
  const insets = useSafeAreaInsets();
  return (
    <View style={[settingsStyles.page, { paddingTop: insets.top }]}>
      <H5SecondaryHeader {...header} />
      <ScrollView
        ref={scrollRef}
        showsVerticalScrollIndicator={false}
        keyboardShouldPersistTaps="handled"
        keyboardDismissMode="on-drag"
        contentContainerStyle={[settingsStyles.content, { paddingBottom: insets.bottom + 24 }]}
      >
        {children}
      </ScrollView>
    </View>
  );
}

export const settingsStyles = StyleSheet.create({
  page: { flex: 1, backgroundColor: Colors.bg.deep },
  content: { paddingHorizontal: Spacing.lg, paddingTop: Spacing.sm },
  stack: { gap: Spacing.sm },
});
