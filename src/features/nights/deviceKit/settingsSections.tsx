/*
 * Draws the parts of a device's settings: a titled group, the rows within it, and a ready-made
 * group that tells which device this is. The last one is built from the other two and adds a row
 * that can be tapped to switch between the masked and the whole address. That switch is the one
 * piece of state here; all else follows from the props.
 */
import { type ReactNode, useState } from "react";
import { StyleSheet, View } from "react-native";
import { AppText, Borders, Colors, H5SectionHeader, h5Styles, Pressable, Spacing, Typography } from "@/ui";
import { ChevronDown, ChevronUp } from "@/ui/lineIcons";
import { maskedMac } from "./maskedMac";

interface GroupProps {
  title: string;
  children?: ReactNode;
  footer?: string;
}

/**
 * An absent or empty `footer` draws no text, so no gap is left below the rows.
 */
export function DeviceSettingsGroup({ title, children, footer }: GroupProps) {
  return (
    <View>
      <H5SectionHeader title={title} />
      <View style={h5Styles.rows}>{children}</View>
      {footer ? <AppText style={styles.footer}>{footer}</AppText> : null}
    </View>
  );
}

interface RowProps {
  label: string;
  value?: string;
  /**
   * Takes the place of `value`, which is drawn just when this is null or undefined; `false`
   * therefore leaves the right side empty.
   */
  trailing?: ReactNode;
  /** No line below it. */
  last?: boolean;
}

export function DeviceSettingsRow({ label, value, trailing, last = false }: RowProps) {
  return (
    <View style={[styles.row, !last && Borders.dividerBottom]}>
      <AppText style={styles.label}>{label}</AppText>
      {trailing ?? (value ? <AppText style={styles.value}>{value}</AppText> : null)}
    </View>
  );
}

interface InfoProps {
  deviceName: string;
  model?: string;
  firmwareVersion?: string;
  mac: string;
  /** What `mac` is called, where it is a serial number. */
  idLabel?: string;
}

/**
 * Model and firmware have rows just while they are known. The address row comes last and so
 * carries no divider.
 */
export function DeviceInfoSection({ deviceName, model, firmwareVersion, mac, idLabel = "MAC 地址" }: InfoProps) {
  // Starts masked each time the section is mounted: "A1:B2:C3:D4:E5:F6" reads "···E5:F6" until the
  // row is tapped.
  const [isWhole, setWhole] = useState(false);
  const Chevron = isWhole ? ChevronUp : ChevronDown;
  return (
    <DeviceSettingsGroup title="设备信息">
      <DeviceSettingsRow label="名称" value={deviceName} />
      {model ? <DeviceSettingsRow label="型号" value={model} /> : null}
      {firmwareVersion ? <DeviceSettingsRow label="固件版本" value={firmwareVersion} /> : null}
      <Pressable
        role="button"
        aria-label={`显示完整 ${idLabel}`}
        aria-expanded={isWhole}
        onPress={() => setWhole(!isWhole)}
        style={({ pressed }) => [styles.row, pressed && h5Styles.pressed]}
      >
        <View style={h5Styles.hubTexts}>
          <AppText style={styles.label}>{idLabel}</AppText>
          <AppText style={[styles.footer, styles.mac]}>{isWhole ? mac : maskedMac(mac)}</AppText>
        </View>
        <Chevron size={18} strokeWidth={1.7} color={Colors.text.muted} />
      </Pressable>
    </DeviceSettingsGroup>
  );
}

/**
 * `footer` also styles the address, where `mac` must follow it in the style array to take its top
 * margin away.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    flexWrap: "wrap",
    alignContent: "center",
    alignItems: "center",
    justifyContent: "space-between",
    columnGap: Spacing.md,
    minHeight: 48,
    paddingVertical: Spacing.sm,
  },
  label: { ...Typography.styles.body, color: Colors.text.primary },
  value: { ...Typography.styles.secondary, flexShrink: 1, color: Colors.text.secondary, textAlign: "right" },
  footer: { ...Typography.styles.secondary, marginTop: Spacing.xs, color: Colors.text.muted },
  mac: { marginTop: 0, fontVariant: ["tabular-nums"] },
});
