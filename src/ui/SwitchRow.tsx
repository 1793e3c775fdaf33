/*
 * Puts an optional icon, a title with its caption and a switch in one row. It keeps no state: the
 * switch shows `value` and reports through `onChange`, so a change becomes visible only once the
 * caller passes the new value. While `isBusy` is set, a spinner with a spoken status takes the
 * switch's place, and nothing here can be toggled until the caller clears it.
 */
import { ActivityIndicator, type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import { AppSwitch } from "./AppSwitch";
import type { KitIcon } from "./h5/rows";
import { h5Styles } from "./h5/styles";
import { AppText } from "./reading/AppText";
import { Colors, Spacing } from "./theme";

interface Props {
  Icon?: KitIcon;
  /**
   * Also handed to the switch as its label.
   */
  title: string;
  caption?: string;
  value: boolean;
  onChange: (value: boolean) => void;
  disabled?: boolean;
  /** What the switch asked for is on its way. */
  isBusy?: boolean;
  style?: StyleProp<ViewStyle>;
}

/** A switch within a card, with what it does. */
export const SwitchRow = ({ Icon, title, caption, value, onChange, disabled, isBusy = false, style }: Props) => (
  <View style={[styles.row, style]}>
    {Icon ? <Icon size={20} strokeWidth={1.7} color={Colors.brand.primaryLight} /> : null}
    <View style={h5Styles.hubTexts}>
      <AppText style={h5Styles.hubTitle}>{title}</AppText>
      {caption ? <AppText style={h5Styles.hubCaption}>{caption}</AppText> : null}
    </View>
    {isBusy ? (
      <View accessible role="status" aria-live="polite" aria-label="正在下发" style={styles.wait}>
        <ActivityIndicator size="small" color={Colors.brand.primaryLight} />
      </View>
    ) : (
      <AppSwitch label={title} value={value} disabled={disabled} onChange={onChange} />
    )}
  </View>
);

/**
 * `wait` centres the small spinner in a space of at least 44 by 44, instead of letting that end of
 * the row shrink to the spinner's own size.
 */
const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "center", gap: Spacing.md },
  wait: { minWidth: 44, minHeight: 44, alignItems: "center", justifyContent: "center" },
});
