/*
 * The building blocks of the manage sheet: a titled section with its controls below, a line with
 * its buttons at the end, a quiet button, a pair of buttons and a line with a switch. They keep no
 * data of their own; callers pass in the words, values and handlers.
 */
import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { AppSwitch, AppText, Button, type ButtonProps, Spacing, useStackedLayout } from "@/ui";
import { CbtiLabel } from "../form/formControls";
import { cbtiFormStyles } from "../form/formStyles";

interface SectionProps {
  title: string;
  hint?: string;
  children: ReactNode;
}

export const Section = ({ title, hint, children }: SectionProps) => (
  <View>
    <CbtiLabel hint={hint}>{title}</CbtiLabel>
    <View style={styles.controls}>{children}</View>
  </View>
);

/** What can be done once in a while: its buttons stand small at the end of its line. */
export const Deed = ({ title, hint, children }: SectionProps) => {
  const isStacked = useStackedLayout();
  // Side by side, the text takes the room the buttons leave. Stacked, it drops `lineText`, as
  // `flex: 1` would then act on its height.
  return (
    <View style={[styles.deed, isStacked && styles.stacked]}>
      <View style={!isStacked && styles.lineText}>
        <AppText role="heading" style={cbtiFormStyles.label}>
          {title}
        </AppText>
        {hint ? <AppText style={cbtiFormStyles.hint}>{hint}</AppText> : null}
      </View>
      <View style={styles.ways}>{children}</View>
    </View>
  );
};

/**
 * The caller's props come last, so they win over the ghost variant and the small size.
 */
export const Quiet = (props: ButtonProps) => <Button variant="ghost" size="sm" {...props} />;

export const Pair = ({ children }: { children: ReactNode }) => <View style={cbtiFormStyles.footerRow}>{children}</View>;

interface SwitchProps {
  label: string;
  value: boolean;
  disabled: boolean;
  onChange: (value: boolean) => void;
}

export const SwitchLine = (props: SwitchProps) => (
  <View style={styles.line}>
    <AppText style={[cbtiFormStyles.paragraph, styles.lineText]}>{props.label}</AppText>
    <AppSwitch {...props} />
  </View>
);

/**
 * `minWidth: 0` in `lineText` lets long words wrap on the web too, where a flex item otherwise
 * won't shrink below its content.
 */
const styles = StyleSheet.create({
  controls: { gap: Spacing.sm },
  deed: { flexDirection: "row", alignItems: "center", gap: Spacing.md, marginTop: Spacing["2xl"] },
  stacked: { flexDirection: "column", alignItems: "flex-start", gap: Spacing.sm },
  ways: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.sm },
  line: { flexDirection: "row", alignItems: "center", gap: Spacing.md, minHeight: 44 },
  lineText: { flex: 1, minWidth: 0 },
});
