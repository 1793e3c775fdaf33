/*
 * Draws the pillow's everyday settings and its rarely needed upkeep. A press hands run an action
 * name, a function that does the work and the texts to show, so nothing is sent while drawing.
 * Vibration and sensitivity go out through sendDeviceControl, the other actions through
 * pillowNative. Both groups read the same busy value from the panel: while one action is under
 * way, the controls of both are disabled.
 */
import { StyleSheet, View } from "react-native";
import { sendDeviceControl } from "@/features/nights/deviceCore/nights/pulls";
import { DeviceSettingsGroup } from "@/features/nights/deviceKit/settingsSections";
import { alert } from "@/platform/alert";
import { Button, H5SectionHeader, Spacing } from "@/ui";
import { clockLine, macTail } from "./panelTexts";
import { type Choice, MaintRow, SegmentedCapsule } from "./pieces";
import { pillowNative } from "./pillowNative";
import type { PillowAction, PillowPanel } from "./usePillowPanel";

/**
 * The level is what is sent and compared with the pillow's setting; a stored level of 4 equals
 * none of these.
 */
const VIBRATIONS: readonly Choice[] = [
  { label: "轻柔", level: 3, subLabel: "3 档" },
  { label: "适中", level: 5, subLabel: "5 档" },
  { label: "较强", level: 7, subLabel: "7 档" },
];
/**
 * Serves both the snoring and the noise choice, so a change here alters both.
 */
const SENSITIVITIES: readonly Choice[] = [
  { label: "低", level: 2 },
  { label: "中", level: 5 },
  { label: "高", level: 8 },
];

/** How the pillow answers snoring. */
export function PillowComfort({ panel }: { panel: PillowPanel }) {
  const { pillow, busy, isReady, run } = panel;
  const { vibrationLevel, snoreSensitivity, noiseSensitivity } = pillow.settings;
  // Any running action disables the whole group, not just its own button, so that two commands
  // aren't started side by side from here.
  const disabled = !isReady || busy !== null;
  // Any mode but 1 is treated as the vibration mode, so the button then sends 1; from mode 1 it
  // sends 2. Its done text names the mode being switched to, while the label names the present
  // one.
  const isWave = pillow.streamMode === 1;
  const setVibration = (level: number) =>
    run("setParam", () => sendDeviceControl({ capability: "vibration", action: "set", params: { level } }), {
      done: `振动强度已设为 ${level} 档`,
    });
  // Both sensitivities travel in one command, so each caller must add the current value of the one
  // it leaves alone. With snoring at 5 and noise at 2, choosing 8 for snoring sends 8 and 2.
  const setSensitivity = (snore: number, noise: number) =>
    run(
      "setParam",
      () =>
        sendDeviceControl({
          capability: "sleep_aid",
          action: "set",
          params: { snoreSensitivity: snore, noiseSensitivity: noise },
        }),
      { done: `灵敏度已更新（止鼾 ${snore} · 噪声 ${noise}）` },
    );
  // The trial vibration uses the level from the pillow's settings, so it follows a newly chosen
  // level only once those settings show it.
  return (
    <View>
      <H5SectionHeader title="舒适调节" />
      <View style={styles.card}>
        <SegmentedCapsule
          title="振动反馈"
          caption="设档后枕头短振确认"
          choices={VIBRATIONS}
          value={vibrationLevel}
          disabled={disabled}
          onChoose={(level) => void setVibration(level)}
        />
        <SegmentedCapsule
          title="止鼾触发"
          caption="连续打鼾几次后干预"
          choices={SENSITIVITIES}
          value={snoreSensitivity}
          disabled={disabled}
          onChoose={(level) => void setSensitivity(level, noiseSensitivity)}
        />
        <SegmentedCapsule
          title="环境噪声"
          caption="噪声触发阈值"
          choices={SENSITIVITIES}
          value={noiseSensitivity}
          disabled={disabled}
          onChoose={(level) => void setSensitivity(snoreSensitivity, level)}
        />
        <Button
          label={isWave ? "波形模式 · 点切震动保活" : "震动保活模式 · 点切波形"}
          variant="ghost"
          fullWidth
          disabled={disabled}
          loading={busy === "streamMode"}
          onPress={() =>
            void run("streamMode", () => pillowNative.setStreamMode(isWave ? 2 : 1), {
              done: `已切换为${isWave ? "震动保活" : "波形"}模式`,
            })
          }
        />
        <Button
          label="试震一下"
          variant="secondary"
          fullWidth
          disabled={disabled}
          loading={busy === "testVibrate"}
          onPress={() =>
            void run("testVibrate", () => pillowNative.triggerVibration(vibrationLevel), {
              done: "已发送试震（约3秒）",
            })
          }
        />
      </View>
    </View>
  );
}

/** What is seldom needed. */
export function PillowMaintenance({ panel, mac }: { panel: PillowPanel; mac: string }) {
  const { pillow, busy, isReady, run } = panel;
  // Every row is disabled during any action, but only the row whose name matches busy is marked as
  // running. The name given here must therefore equal the one given to run.
  const row = (action: PillowAction) => ({ disabled: !isReady || busy !== null, isRunning: busy === action });
  const clear = () => run("clearHistory", pillowNative.clearHistory, { done: "已发送清空指令" });
  // The history can't be brought back, so run is reached only from the second button of this
  // question; cancelling sends nothing.
  const askToClear = () =>
    alert("清空枕头记录", "将清除设备内已存的历史打鼾/止鼾数据，且不可恢复。确定继续？", [
      { text: "取消", style: "cancel" },
      { text: "清空", style: "destructive", onPress: () => void clear() },
    ]);
  // The order matters: the clock is set first and read back afterwards, so that the footer can
  // show the new time. If setting fails, the reading is skipped and the failure passes to run.
  async function setClock() {
    await pillowNative.syncTime();
    await pillowNative.refreshDeviceTime();
  }
  // The history row gives a text for the beginning instead of one for the end, unlike the rows
  // that read settings or set the clock.
  return (
    <DeviceSettingsGroup title="设备维护" footer={`MAC ···${macTail(mac)} · 设备时间 ${clockLine(pillow.clockSec)}`}>
      <MaintRow
        title="同步昨夜记录"
        subtitle="拉取枕头内存储的 2 分钟粒度数据"
        {...row("syncHistory")}
        onPress={() => void run("syncHistory", pillowNative.syncHistory, { begun: "正在同步历史…" })}
      />
      <MaintRow
        title="刷新设备参数"
        subtitle="读取振动与灵敏度三档"
        {...row("refreshSettings")}
        onPress={() => void run("refreshSettings", pillowNative.fetchSettings, { done: "已读取设备设置" })}
      />
      <MaintRow
        title="校准设备时间"
        subtitle="同步手机 UTC 时间"
        {...row("syncTime")}
        onPress={() => void run("syncTime", setClock, { done: "校时指令已发送" })}
      />
      <MaintRow
        title="清空本地记录"
        subtitle="不可恢复，需二次确认"
        danger
        last
        {...row("clearHistory")}
        onPress={askToClear}
      />
    </DeviceSettingsGroup>
  );
}

const styles = StyleSheet.create({ card: { gap: Spacing.lg } });
