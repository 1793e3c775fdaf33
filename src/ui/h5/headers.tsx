/*
 * Provides the headings of the h5 pages: one for a tab, one for a page with a way back, and one
 * for a section. Each puts its titles beside something optional on the right. The tab and section
 * headings move that part out of the row when the reader's layout is stacked, while the page
 * heading keeps its row.
 */
import type { ReactNode } from "react";
import { type StyleProp, View, type ViewStyle } from "react-native";
import { ChevronLeft, X } from "../lineIcons";
import { Pressable } from "../Pressable";
import { AppText } from "../reading/AppText";
import { useStackedLayout } from "../reading/ReadingPreferencesProvider";
import { TextLink } from "../TextLink";
import { Colors } from "../theme";
import { h5Styles } from "./styles";

interface TabHeaderProps {
  eyebrow?: string;
  title: string;
  trailing?: ReactNode;
  /** What trails is a single icon, which has room beside the largest title. */
  isIcon?: boolean;
}

export function H5TabHeader({ eyebrow, title, trailing, isIcon = false }: TabHeaderProps) {
  // Stacking needs something to stack: without trailing content, or with a single icon, the row
  // stays. The hook comes first in the condition so that it runs on every render.
  const isStacked = useStackedLayout() && Boolean(trailing) && !isIcon;
  return (
    <View style={isStacked ? h5Styles.tabHeaderStacked : h5Styles.tabHeader}>
      <View style={!isStacked && h5Styles.tabHeaderTitles}>
        {eyebrow ? <AppText style={h5Styles.eyebrow}>{eyebrow}</AppText> : null}
        <AppText role="heading" style={h5Styles.tabHeaderTitle}>
          {title}
        </AppText>
      </View>
      {trailing ? <View style={h5Styles.tools}>{trailing}</View> : null}
    </View>
  );
}

interface SecondaryHeaderProps {
  title: string;
  eyebrow?: string;
  /**
   * Called for the arrow and the cross alike; the choice of icon changes the look and the spoken
   * label, not what a press does.
   */
  onBack?: () => void;
  /** A cross instead of the arrow back. */
  close?: boolean;
  trailing?: ReactNode;
  style?: StyleProp<ViewStyle>;
}

export function H5SecondaryHeader({ title, eyebrow, onBack, close, trailing, style }: SecondaryHeaderProps) {
  // Kept under a capitalised name because JSX takes a lowercase tag for a built-in element.
  const Icon = close ? X : ChevronLeft;
  return (
    <View style={[h5Styles.secondaryHeader, style]}>
      <Pressable
        role="button"
        aria-label={close ? "关闭" : "返回"}
        onPress={onBack}
        style={({ pressed }) => [h5Styles.backArea, pressed && { opacity: 0.75 }]}
      >
        <View style={h5Styles.backButton}>
          <Icon size={19} color={Colors.text.primary} />
        </View>
      </Pressable>
      <View style={h5Styles.secondaryTitles}>
        {eyebrow ? <AppText style={h5Styles.eyebrow}>{eyebrow}</AppText> : null}
        <AppText role="heading" style={h5Styles.secondaryTitle}>
          {title}
        </AppText>
      </View>
      <View style={h5Styles.trailing}>{trailing}</View>
    </View>
  );
}

interface SectionHeaderProps {
  title: string;
  subtitle?: string;
  /**
   * The link appears only together with a handler; a label alone draws none.
   */
  action?: string;
  onAction?: () => void;
}

export function H5SectionHeader({ title, subtitle, action, onAction }: SectionHeaderProps) {
  // Again the hook goes first, so a heading that gains or loses its action keeps the same order of
  // hooks.
  const isStacked = useStackedLayout() && Boolean(action);
  return (
    <View style={[h5Styles.sectionHeader, isStacked && h5Styles.sectionHeaderStacked]}>
      <View style={h5Styles.sectionTitles}>
        <AppText role="heading" style={h5Styles.sectionTitle}>
          {title}
        </AppText>
        {subtitle ? <AppText style={h5Styles.sectionSubtitle}>{subtitle}</AppText> : null}
      </View>
      {action && onAction ? <TextLink label={action} onPress={onAction} /> : null}
    </View>
  );
}
