/*
 * Shows a titled row that opens and closes the content under it. The section keeps its own state
 * unless the caller gives `open`, which then decides; in both cases a press reports the wanted
 * state through `onOpenChange`. Closed content isn't rendered, so whatever state its components
 * held is lost.
 */
import { type ReactNode, useState } from "react";
import { StyleSheet, View } from "react-native";
import { AppText, Borders, Colors, h5Styles, Pressable, Spacing } from "@/ui";
import { ChevronDown, ChevronUp } from "@/ui/lineIcons";

interface Props {
  title: string;
  subtitle?: string;
  /**
   * Counts at the first render only; a later change has no effect.
   */
  defaultOpen?: boolean;
  /** Given, the caller decides what is open: a press only tells him. */
  open?: boolean;
  onOpenChange?: (open: boolean) => void;
  children?: ReactNode;
}

export function CollapsibleSection(props: Props) {
  const { title, subtitle, defaultOpen = false, open, onOpenChange, children } = props;
  const [isOwnOpen, setOwnOpen] = useState(defaultOpen);
  // A given `false` counts too: with `open` false the section stays closed whatever its own state
  // says.
  const isOpen = open ?? isOwnOpen;
  const Chevron = isOpen ? ChevronUp : ChevronDown;
  return (
    <View style={styles.section}>
      <Pressable
        role="button"
        aria-expanded={isOpen}
        onPress={() => {
          if (open === undefined) setOwnOpen(!isOpen);
          onOpenChange?.(!isOpen);
        }}
        style={({ pressed }) => [styles.header, pressed && h5Styles.pressed]}
      >
        <View style={h5Styles.hubTexts}>
          <AppText style={h5Styles.hubTitle}>{title}</AppText>
          {subtitle ? <AppText style={h5Styles.hubCaption}>{subtitle}</AppText> : null}
        </View>
        <Chevron size={18} strokeWidth={1.7} color={Colors.text.muted} />
      </Pressable>
      {isOpen ? <View style={styles.body}>{children}</View> : null}
    </View>
  );
}

const styles = StyleSheet.create({
  section: Borders.dividerBottom,
  header: { flexDirection: "row", alignItems: "center", gap: Spacing.md, minHeight: 56, paddingVertical: Spacing.sm },
  body: { paddingBottom: Spacing.md },
});
