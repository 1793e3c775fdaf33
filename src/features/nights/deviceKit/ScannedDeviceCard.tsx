/*
 * Draws a device found by a scan as one large button with its icon, name, family and address. What
 * is known of its charge and signal stands next to the word 连接. That word is plain text: the press
 * belongs to the card, and linking itself is left to `onConnect`.
 */
import { StyleSheet, View } from "react-native";
import type { ScannedDevice } from "@/features/nights/deviceCore/contract/types";
import { kindOf } from "@/features/nights/devices/deviceKinds";
import { AppText, Colors, h5Styles, Pressable, Spacing, Typography, useStackedLayout } from "@/ui";
import { Battery, ChevronRight, Signal } from "@/ui/lineIcons";
import { iconOfAdapter } from "./deviceIcon";

/**
 * In percent, and itself still low: 20 is drawn in the error colour, 21 in the success colour.
 */
const LOW_BATTERY = 20;

/**
 * A cloud device shows 云端 and no signal, even if it has an `rssi`. For the others the minus sign
 * is dropped, so -67 reads "67dB" and a larger number means a weaker signal.
 */
function Facts({ device }: { device: ScannedDevice }) {
  // An unknown charge becomes 0, and 0 isn't drawn, so it can't pass for an empty battery.
  const { battery = 0, rssi, connectionType } = device;
  const batteryColor = battery > LOW_BATTERY ? Colors.semantic.success : Colors.semantic.error;
  return (
    <>
      {battery > 0 ? (
        <View style={styles.fact}>
          <Battery size={14} color={batteryColor} />
          <AppText style={styles.factText}>{`${battery}%`}</AppText>
        </View>
      ) : null}
      {connectionType === "cloud" ? <AppText style={styles.factText}>云端</AppText> : null}
      {connectionType !== "cloud" && rssi !== undefined ? (
        <View style={styles.fact}>
          <Signal size={14} color={Colors.text.muted} />
          <AppText style={styles.factText}>{`${Math.abs(rssi)}dB`}</AppText>
        </View>
      ) : null}
    </>
  );
}

/** One found device; the whole card links it. */
export function ScannedDeviceCard({ device, onConnect }: { device: ScannedDevice; onConnect: () => void }) {
  const Icon = iconOfAdapter(device.adapterId);
  const isStacked = useStackedLayout();
  // An unknown kind goes by its adapter's id. The line is left out below when the device's name
  // already contains this text.
  const family = kindOf(device.adapterId)?.name ?? device.adapterId;
  // Built once for two places: beside the name, or below the address in the stacked layout.
  const end = (
    <View style={styles.end}>
      <Facts device={device} />
      <AppText style={styles.connect}>连接</AppText>
    </View>
  );
  // The address line uses `||`, so an empty `mac` gives way to the device's id just as a missing
  // one does.
  return (
    <Pressable
      role="button"
      aria-label={`连接 ${device.name}`}
      onPress={onConnect}
      style={({ pressed }) => [h5Styles.hubRow, pressed && h5Styles.pressed]}
    >
      <View style={h5Styles.iconMark}>
        <Icon size={18} strokeWidth={1.7} color={Colors.brand.primaryLight} />
      </View>
      <View style={h5Styles.hubTexts}>
        <View style={!isStacked && styles.beside}>
          <AppText style={[h5Styles.hubTitle, !isStacked && styles.name]}>{device.name}</AppText>
          {isStacked ? null : end}
        </View>
        {device.name.includes(family) ? null : <AppText style={h5Styles.hubCaption}>{family}</AppText>}
        <AppText numberOfLines={1} style={[h5Styles.hubCaption, styles.address]}>
          {device.mac || device.deviceId}
        </AppText>
        {isStacked ? end : null}
      </View>
      <ChevronRight size={16} strokeWidth={1.7} color={Colors.text.muted} />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  beside: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
  name: { flex: 1 },
  address: { fontVariant: ["tabular-nums"] },
  end: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", gap: Spacing.sm },
  fact: { flexDirection: "row", alignItems: "center", gap: 3 },
  factText: { ...Typography.styles.caption, color: Colors.text.muted, fontVariant: ["tabular-nums"] },
  connect: { ...Typography.styles.secondaryAction, color: Colors.brand.primaryLight },
});
