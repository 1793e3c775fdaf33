/*
 * Draws a centred card with a device's icon, a spinner, a title and, if there is one, a name. It
 * holds no state of its own, so the card shows just what its props say.
 */
import { ActivityIndicator, StyleSheet, View } from "react-native";
import { iconOfAdapter } from "@/features/nights/deviceKit/deviceIcon";
import { AppText, Colors, h5Styles, LiveText, Spacing, Typography } from "@/ui";

interface Props {
  title: string;
  /**
   * An empty name counts as none, so it leaves no blank line in the card.
   */
  name?: string;
  /**
   * Chooses the icon and nothing else; it never appears as text.
   */
  adapterId?: string;
}

/** In place of everything else while a device is being linked. */
export function WaitingCard({ title, name, adapterId }: Props) {
  const Icon = iconOfAdapter(adapterId ?? "");
  return (
    <View style={styles.card}>
      <Icon size={40} color={Colors.brand.primaryLight} />
      <ActivityIndicator size="large" color={Colors.brand.primaryLight} />
      <LiveText style={[h5Styles.longLead, styles.title]}>{title}</LiveText>
      {name ? <AppText style={styles.name}>{name}</AppText> : null}
    </View>
  );
}

const { body } = Typography.fontFamily;

const styles = StyleSheet.create({
  card: { alignItems: "center", gap: Spacing.lg, paddingVertical: Spacing["5xl"] },
  title: { textAlign: "center" },
  name: { ...Typography.styles.secondary, fontFamily: body, color: Colors.text.muted, textAlign: "center" },
});
