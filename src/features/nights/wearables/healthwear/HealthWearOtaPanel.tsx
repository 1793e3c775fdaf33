/*
 * Lets the user put the band into OTA mode and start a firmware upgrade from a file path typed by
 * hand. Whether an upgrade runs, and how far it is, comes from a store outside the component, so a
 * panel that is closed and opened again shows the current state. The path and the forced flag are
 * local and start afresh with each mount.
 */
import { useEffect, useState, useSyncExternalStore } from "react";
import { StyleSheet, View } from "react-native";
import { createLog } from "@/core/log";
import { DeviceSettingsGroup } from "@/features/nights/deviceKit/settingsSections";
import { AppText, AppTextInput, BusyRow, Button, Colors, h5Styles, Spacing, showToast, Typography } from "@/ui";
import { getFirmwareUpgrade, startFirmwareUpgrade, subscribeFirmwareUpgrade } from "./firmwareUpgrade";
import { healthwearExtendedNative as band } from "./healthwearExtendedNative";

const log = createLog("HealthWearOta");

function enterOtaMode(): void {
  band.setOtaMode(true).then(
    () => showToast("已进入 OTA 模式，请保持连接"),
    (failure: Error) => showToast(failure.message || "进入 OTA 失败"),
  );
}

/**
 * The path is trimmed before use, so one made of spaces counts as empty and only brings up the
 * hint.
 */
function start(path: string): void {
  if (path.trim()) void startFirmwareUpgrade(path.trim());
  else showToast("请填写固件包绝对路径");
}

/** The band's firmware, from a file on the phone. An upgrade goes on without this panel. */
export function HealthWearOtaPanel({ connected }: { connected: boolean }) {
  const { isRunning, progress } = useSyncExternalStore(
    subscribeFirmwareUpgrade,
    getFirmwareUpgrade,
    getFirmwareUpgrade,
  );
  const [isForced, setForced] = useState(false);
  const [path, setPath] = useState("");

  // Asks again on each new connection. A failure is only logged and leaves the flag as it was,
  // which is enough because the flag changes nothing but the explanatory text.
  useEffect(() => {
    if (connected) band.isForceOta().then(setForced, (failure) => log.warn("isForceOta", failure));
  }, [connected]);

  // Must stay below the hooks: React needs the same hooks in the same order on every render.
  if (!band.isAvailable()) return null;
  // Locks both buttons and the path field, so neither a second upgrade nor a mode change can be
  // started from here while one runs. Until progress is reported, the busy row shows 0%.
  const cannot = !connected || isRunning;
  return (
    <DeviceSettingsGroup title="固件升级 (OTA)">
      <View style={styles.panel}>
        <AppText style={styles.quiet}>
          {`对齐原厂升级流程。${isForced ? "设备要求强制 OTA。" : "连接正常时可检查更新。"}`}
        </AppText>
        {isRunning ? <BusyRow text={`升级进度 ${progress?.percent ?? 0}%`} /> : null}
        <Button label="进入 OTA 模式" variant="secondary" fullWidth disabled={cannot} onPress={enterOtaMode} />
        <Button label={isRunning ? "升级中…" : "开始升级"} fullWidth disabled={cannot} onPress={() => start(path)} />
        <AppTextInput
          aria-label="固件包绝对路径"
          placeholder="/sdcard/Download/firmware.bin"
          value={path}
          onChangeText={setPath}
          editable={!cannot}
          autoCapitalize="none"
          autoCorrect={false}
          style={h5Styles.field}
        />
      </View>
    </DeviceSettingsGroup>
  );
}

const styles = StyleSheet.create({
  panel: { gap: Spacing.md, paddingVertical: Spacing.md },
  quiet: { ...Typography.styles.secondary, flexShrink: 1, color: Colors.text.muted },
});
