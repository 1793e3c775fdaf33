import type { ReactNode, Ref } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { H5SecondaryHeader } from "./h5";
import { PageList, type PageListHandle } from "./PageList";
import { PressedPageContext } from "./pressing";
import { useKeyboardRoom } from "./sheetHooks";
import { Borders, Colors, Layout, Spacing } from "./theme";

interface Props {
  eyebrow?: string;
  title: string;
  onBack: () => void;
  /** The header shows a cross: the page closes instead of going back. */
  close?: boolean;
  trailing?: ReactNode;
  /** What may be long follows the children row by row: see `PageList`. */
  rows?: readonly ReactNode[];
  listRef?: Ref<PageListHandle>;
  /** What stays in view below it all. */
  footer?: ReactNode;
  children?: ReactNode;
}

/** The frame of every page with a way back: header, then what scrolls. */
export function PageFrame({ children, rows, listRef, footer, ...header }: Props) {
  const insets = useSafeAreaInsets();
  const keyboard = useKeyboardRoom();
  const bottom = keyboard > 0 ? 0 : insets.bottom;
  const content = [settingsStyles.content, { paddingBottom: (footer ? 0 : bottom) + 24 }];
  return (
    <PressedPageContext value={header.title}>
      <View style={[settingsStyles.page, { paddingTop: insets.top, paddingBottom: keyboard }]}>
        <H5SecondaryHeader {...header} />
        {rows ? (
          <PageList ref={listRef} rows={rows} contentContainerStyle={content}>
            {children}
          </PageList>
        ) : (
          <ScrollView
            showsVerticalScrollIndicator={false}
            keyboardShouldPersistTaps="handled"
            keyboardDismissMode="on-drag"
            automaticallyAdjustKeyboardInsets
            contentContainerStyle={content}
          >
            {children}
          </ScrollView>
        )}
        {footer ? <View style={[settingsStyles.footer, { paddingBottom: bottom + 12 }]}>{footer}</View> : null}
      </View>
    </PressedPageContext>
  );
}

export const settingsStyles = StyleSheet.create({
  page: { flex: 1, backgroundColor: Colors.bg.deep },
  content: { paddingHorizontal: Spacing.lg, paddingTop: Spacing.sm, ...Layout.column },
  footer: { paddingHorizontal: Spacing.lg, paddingTop: Spacing.md, ...Borders.dividerTop, ...Layout.column },
  stack: { gap: Spacing.sm },
});
