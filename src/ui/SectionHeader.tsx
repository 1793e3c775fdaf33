/*
 * Shows a section's title and subtitle with an optional link for an action. The link stands at the
 * end of the row, or below the titles when the reading layout is stacked; that one decision picks
 * the styles of both the header and the block of titles.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import { AppText } from "./reading/AppText";
import { useStackedLayout } from "./reading/ReadingPreferencesProvider";
import { TextLink } from "./TextLink";
import { Spacing, UIStyles } from "./theme";

interface Props {
  title: string;
  subtitle?: string;
  /**
   * Drawn only when `onAction` is given too.
   */
  actionLabel?: string;
  onAction?: () => void;
  /** Lines the title up with those of the page kit. */
  visualH5?: boolean;
  style?: StyleProp<ViewStyle>;
}

export function SectionHeader({ title, subtitle, actionLabel, onAction, visualH5, style }: Props) {
  // Without an action label there is nothing to move below the titles, so the row layout stays.
  // The hook comes first because it must run on each render, label or not.
  const isStacked = useStackedLayout() && Boolean(actionLabel);
  return (
    <View style={[styles.header, isStacked ? styles.stacked : styles.row, style]}>
      <View style={isStacked ? styles.fullTitles : styles.titles}>
        <AppText role="heading" style={[UIStyles.sectionTitle, visualH5 && styles.aligned]}>
          {title}
        </AppText>
        {subtitle ? <AppText style={UIStyles.sectionSubtitle}>{subtitle}</AppText> : null}
      </View>
      {actionLabel && onAction ? <TextLink label={actionLabel} onPress={onAction} /> : null}
    </View>
  );
}

const styles = StyleSheet.create({
  header: { marginBottom: Spacing.md },
  row: { flexDirection: "row", alignItems: "center" },
  stacked: { alignItems: "flex-start", gap: Spacing.xs },
  titles: { flex: 1, minWidth: 0, marginRight: Spacing.md },
  fullTitles: { alignSelf: "stretch" },
  aligned: { marginLeft: 1 },
});
