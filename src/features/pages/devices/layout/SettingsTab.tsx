import { StyleSheet, View } from "react-native";
import { DeviceCapability } from "@/features/nights/deviceCore/contract/capabilities";
import { DeviceTabPending } from "@/features/nights/deviceKit/DeviceTabPending";
import { DeviceInfoSection } from "@/features/nights/deviceKit/settingsSections";
import { isQelMqttAdapter } from "@/features/nights/devices/deviceIds";
import { AppText, Button, Colors, Spacing, Typography } from "@/ui";
import type { ControlProps, ControlState } from "../control/types";
import type { Panels } from "./layoutRules";

function FamilySettings({ state, panels: { crp, healthwear } }: { state: ControlState; panels: Panels }) {
  const { linkReady, bandSyncing, capabilities, sensorData } = state;
  if (healthwear) {
    if (!linkReady) return <DeviceTabPending title="设置加载中" subtitle="握手完成后可配置监测" />;
    return (
      <>
        <healthwear.HealthWearSettingsPanel connected />
        {capabilities.includes(DeviceCapability.OTA) ? <healthwear.HealthWearOtaPanel connected /> : null}
      </>
    );
  }
  if (!crp) return null;
  if (linkReady) {
    return (
      <>
        <crp.CrpOtaPanel connected deviceReady={!bandSyncing} />
        <crp.CrpRingPanel connected steps={sensorData.movementScore} section="monitors" />
      </>
    );
  }
  return (
    <>
      <DeviceTabPending title="固件信息加载中" subtitle="握手完成后可检查固件更新" />
      <DeviceTabPending title="自动监测设置加载中" subtitle="握手完成后可查看/切换定时监测开关" />
    </>
  );
}

export function SettingsTab({ state, actions, panels }: ControlProps & { panels: Panels }) {
  const { shownAdapter, device } = state;
  return (
    <>
      <DeviceInfoSection
        deviceName={shownAdapter?.name ?? "已连接设备"}
        firmwareVersion={device.firmwareVersion}
        mac={device.mac}
        idLabel={isQelMqttAdapter(device.id) ? "设备 SN" : undefined}
      />
      <FamilySettings state={state} panels={panels} />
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
