/*
 * Fills the place of a list or page that has nothing to show: an icon on a tile, a title, and
 * below them an optional subtitle and up to two buttons. It holds no state; presses go straight to
 * the caller's handlers.
 */
import { StyleSheet, View } from "react-native";
import { Button } from "./Button";
import { getLineIcon } from "./icons/getLineIcon";
import { AppText } from "./reading/AppText";
import { Colors, Typography } from "./theme";

interface Props {
  icon?: string;
  title: string;
  subtitle?: string;
  /**
   * Drawn only together with `onAction`: a label without a handler shows no button. The secondary
   * pair follows the same rule, and neither pair needs the other.
   */
  actionLabel?: string;
  onAction?: () => void;
  secondaryLabel?: string;
  onSecondary?: () => void;
}

export function EmptyState(props: Props) {
  const { icon, title, subtitle, actionLabel, onAction, secondaryLabel, onSecondary } = props;
  // An empty name falls back to the moon just as a missing one does, which `??` would not do.
  const Icon = getLineIcon(icon || "moon");
  return (
    <View style={styles.box}>
      <View style={styles.tile}>
        <Icon size={28} color={Colors.brand.primaryLight} strokeWidth={1.6} />
      </View>
      <AppText style={styles.title}>{title}</AppText>
      {subtitle ? <AppText style={styles.subtitle}>{subtitle}</AppText> : null}
      {actionLabel && onAction ? <Button label={actionLabel} onPress={onAction} style={styles.action} /> : null}
      {secondaryLabel && onSecondary ? (
        <Button label={secondaryLabel} onPress={onSecondary} variant="ghost" size="sm" />
      ) : null}
    </View>
  );
}

/**
 * Extra margins add to the gap of 10: the title stands 10 + 4 = 14 below the tile, the main button
 * 10 + 6 = 16 below the text above it.
 */
const styles = StyleSheet.create({
  box: {
    alignItems: "center",
    gap: 10,
    paddingVertical: 37,
    paddingHorizontal: 20,
  },
  tile: {
    width: 59,
    height: 59,
    alignItems: "center",
    justifyContent: "center",
    marginBottom: 4,
    borderRadius: 20,
    backgroundColor: Colors.brand.primaryGlow,
  },
  title: {
    ...Typography.styles.cardTitle,
    fontFamily: Typography.fontFamily.brand,
    color: Colors.text.primary,
    textAlign: "center",
  },
  subtitle: {
    ...Typography.styles.secondary,
    fontFamily: Typography.fontFamily.body,
    maxWidth: 280,
    color: Colors.text.secondary,
    textAlign: "center",
  },
  action: { minWidth: 112, marginTop: 6 },
});
