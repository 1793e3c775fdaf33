/*
 * Shows a device's link as a small dot and a word, in the warning colour when offline and in the
 * success colour otherwise.
 */
import { StyleSheet, View } from "react-native";
import { ConnectionStatusIndicator } from "@/features/nights/deviceKit/ConnectionStatusIndicator";
import { AppText, Colors, Typography } from "@/ui";
import type { DeviceLink } from "./deviceLink";

const { success, warning } = Colors.semantic;

/** Takes its room also while there is nothing to say: a link that comes up moves nothing. */
export function LinkLabel({ link }: { link: DeviceLink }) {
  // A null link also gets the success colour and the connected text, but at zero opacity and
  // hidden from screen readers: it only reserves the width.
  const color = link === "offline" ? warning : success;
  return (
    <View aria-hidden={!link} style={[styles.label, !link && styles.absent]}>
      <ConnectionStatusIndicator size={6} color={color} paused={link !== "live"} />
      <AppText style={[styles.text, { color }]}>{link === "offline" ? "已离线" : "已连接"}</AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  label: { flexDirection: "row", alignItems: "center", flexShrink: 0 },
  absent: { opacity: 0 },
  text: { ...Typography.styles.secondaryAction, fontFamily: Typography.fontFamily.bodyMedium },
});
