/*
 * Draws a row of equal tiles, one for each action passed in; the running state, the texts and the
 * press handlers stay with the parent.
 */
import { StyleSheet, View } from "react-native";
import { AppText, Colors, h5Styles, Pressable, Spacing, Typography } from "@/ui";
import { Activity, HeartPulse, RefreshCw, Settings } from "@/ui/lineIcons";
import type { DeviceQuickAction } from "./types";

/**
 * Looked up by an action's `icon`; a name that isn't listed here gets the Settings icon.
 */
const ICONS = new Map([
  ["health_snapshot", HeartPulse],
  ["refresh", RefreshCw],
  ["activity", Activity],
]);

function Tile({ title, subtitle, icon, loading, disabled, onPress }: Omit<DeviceQuickAction, "key">) {
  const Icon = ICONS.get(icon) ?? Settings;
  // A running action is blocked as well, so it can't be started twice from here. An action without
  // a handler looks and behaves as if disabled.
  const isInactive = disabled || loading || !onPress;
  return (
    <Pressable
      role="button"
      aria-disabled={isInactive}
      aria-busy={loading}
      disabled={isInactive}
      onPress={onPress}
      style={({ pressed }) => [styles.tile, pressed && h5Styles.pressed, isInactive && styles.inactive]}
    >
      <View style={h5Styles.iconMark}>
        <Icon size={19} strokeWidth={1.7} color={Colors.brand.primaryLight} />
      </View>
      <AppText style={styles.title}>{loading ? `${title}…` : title}</AppText>
      {subtitle ? <AppText style={h5Styles.tileCaption}>{subtitle}</AppText> : null}
    </Pressable>
  );
}

/** What is done most with the open device. */
export const DeviceQuickActions = ({ actions }: { actions: readonly DeviceQuickAction[] }) => (
  <View style={styles.row}>
    {actions.map(({ key, ...action }) => (
      <Tile key={key} {...action} />
    ))}
  </View>
);

/**
 * `flex: 1` with `minWidth: 0` splits the row evenly, however long a title is.
 */
const styles = StyleSheet.create({
  row: { flexDirection: "row", gap: Spacing.xs },
  tile: {
    flex: 1,
    minWidth: 0,
    alignItems: "center",
    gap: 2,
  },
  inactive: { opacity: 0.45 },
  title: {
    ...Typography.styles.secondaryAction,
    marginTop: Spacing.xs,
    fontWeight: "600",
    color: Colors.text.primary,
    textAlign: "center",
  },
});
