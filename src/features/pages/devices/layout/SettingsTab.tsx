/*
 * Shows what identifies the device, then the family's own settings if it has any, and last the two
 * ways to part from it. Disconnecting ends the link and leaves the device in the user's list,
 * while removing takes it out of the list after a question.
 */
import { StyleSheet, View } from "react-native";
import type { DevicePanels } from "@/features/nights/deviceKit/familyPanels";
import { DeviceInfoSection } from "@/features/nights/deviceKit/settingsSections";
import { isQelMqttAdapter } from "@/features/nights/devices/deviceIds";
import { AppText, Button, Colors, Spacing, Typography } from "@/ui";
import type { ControlProps } from "../control/types";

export function SettingsTab({ state, actions, panels: { Settings } }: ControlProps & { panels: DevicePanels }) {
  // The adapter may be missing, hence the general name below. For a bed the number is labelled as
  // a serial number; for others the label is left undefined, so the section decides.
  const { shownAdapter, device } = state;
  return (
    <>
      <DeviceInfoSection
        deviceName={shownAdapter?.name ?? "已连接设备"}
        firmwareVersion={device.firmwareVersion}
        mac={device.mac}
        idLabel={isQelMqttAdapter(device.id) ? "设备 SN" : undefined}
      />
      {Settings ? <Settings state={state} actions={actions} /> : null}
      <View style={styles.leave}>
        <Button label="断开连接" variant="ghost" fullWidth onPress={() => void actions.disconnectActiveDevice()} />
        <AppText style={styles.hint}>断开后设备仍保留在「我的设备」，随时可点回来重连</AppText>
        <Button label="移除设备" variant="ghost" fullWidth onPress={actions.removeActiveDevice} />
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  leave: { gap: Spacing.sm, marginTop: Spacing.md },
  hint: { ...Typography.styles.secondary, marginBottom: Spacing.sm, color: Colors.text.muted, textAlign: "center" },
});
