/*
 * Edits the band's monitoring, alarm and goal settings and sends each change as a command. The
 * confirmed values come from `useBandSettings`, while anything typed or chosen but not yet sent
 * lives in local drafts that cover them. Each command goes through `tell`, which passes
 * `setOnBand` the call together with the settings it changes, then reports the outcome. The
 * returned boolean decides whether a draft may be dropped.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { DeviceSettingsGroup, DeviceSettingsRow } from "@/features/nights/deviceKit/settingsSections";
import { AppSwitch, AppText, Button, Colors, H5SectionHeader, Spacing, showToast, Typography } from "@/ui";
import { type BandSettings, setOnBand, useBandSettings } from "./bandSettings";
import { healthwearExtendedNative as band } from "./healthwearExtendedNative";
import { NumberField, numberIn } from "./NumberField";

const LEAST_SPO2 = 90;
const LEAST_GOAL = 1000;
/**
 * Stands in when the typed limit gives no usable number.
 */
const USUAL_LIMIT = 100;
const [INTERVAL_STEP, LONGEST_INTERVAL] = [5, 60];

type Switch = "heartMonitor" | "temperatureMonitor" | "heartAlarm" | "spo2Alarm";

/** Sends a setting and says how it went. */
async function tell(send: () => Promise<boolean>, change: Partial<BandSettings>, done: string, failed: string) {
  const isTaken = await setOnBand(send, change);
  showToast(isTaken ? done : failed);
  return isTaken;
}

/**
 * The limit is sent along when switching off too, so both fields are part of the change.
 */
const setHeartAlarm = (heartAlarm: boolean, heartLimit: number) =>
  tell(
    () => band.setHeartAlarm(heartAlarm, heartLimit),
    { heartAlarm, heartLimit },
    heartAlarm ? `心率告警已开启 (>${heartLimit})` : "心率告警已关闭",
    "心率告警设置失败",
  );

/**
 * The threshold can't be edited: the command, the toast and the label on the panel take it from
 * the same constant.
 */
const setSpo2Alarm = (spo2Alarm: boolean) =>
  tell(
    () => band.setSpo2Alarm(spo2Alarm, LEAST_SPO2),
    { spo2Alarm },
    spo2Alarm ? `血氧告警已开启 (<${LEAST_SPO2}%)` : "血氧告警已关闭",
    "血氧告警设置失败",
  );

/**
 * Shares the `interval` setting with the temperature monitor, so the panel shows one interval for
 * both.
 */
const setHeartMonitor = (heartMonitor: boolean, interval: number) =>
  tell(
    () => band.setHeartMonitor(heartMonitor, interval),
    { heartMonitor, interval },
    `已${heartMonitor ? "开启" : "关闭"}定时心率监测`,
    "设置失败",
  );

const setTemperatureMonitor = (temperatureMonitor: boolean, interval: number) =>
  tell(
    () => band.setTemperatureMonitor(temperatureMonitor, interval),
    { temperatureMonitor, interval },
    `已${temperatureMonitor ? "开启" : "关闭"}定时体温监测`,
    "设置失败",
  );

/**
 * A goal below 1000 is not sent, nor is NaN, since any comparison with it is false. The false
 * result keeps the typed text in the field for correction.
 */
async function saveGoal(stepGoal: number): Promise<boolean> {
  if (stepGoal >= LEAST_GOAL) {
    return tell(() => band.setStepGoal(stepGoal), { stepGoal }, `步数目标已设为 ${stepGoal}`, "步数目标设置失败");
  }
  showToast("请输入有效步数目标");
  return false;
}

async function findBand(): Promise<void> {
  // A rejected call counts as a refusal, so both end in the same failure toast.
  showToast((await band.findDevice().catch(() => false)) ? "已发送找设备指令" : "找设备失败");
}

/** What the band measures by itself, when it warns, and its wearer's goal. */
export function HealthWearSettingsPanel({ connected }: { connected: boolean }) {
  const settings = useBandSettings();
  /** What was chosen or typed, but not sent yet. */
  const [interval, setInterval] = useState<number | null>(null);
  // Kept as text so that the field can hold unfinished input; null means untouched, and then the
  // confirmed setting is shown.
  const [limit, setLimit] = useState<string | null>(null);
  const [goal, setGoal] = useState<string | null>(null);
  if (!band.isAvailable()) return null;

  const shownInterval = interval ?? settings.interval;
  const shownLimit = limit ?? String(settings.heartLimit);
  const shownGoal = goal ?? String(settings.stepGoal);
  // `||` also replaces 0 and NaN, so the alarm is never sent with a limit of zero.
  const wantedLimit = numberIn(shownLimit) || USUAL_LIMIT;

  function lengthen() {
    // Wraps round at the top: 55 becomes 60, and 60 becomes 5.
    const next = shownInterval >= LONGEST_INTERVAL ? INTERVAL_STEP : shownInterval + INTERVAL_STEP;
    setInterval(next);
    // Nothing is sent here. The new interval travels with the next switch of either monitor, which
    // is what the toast tells the user.
    showToast(`间隔 ${next} 分钟（下次开关监测时生效）`);
  }
  // The draft is cleared only on success; after a failure the typed limit stays visible for
  // another try.
  async function turnHeartAlarm(isOn: boolean) {
    if (await setHeartAlarm(isOn, wantedLimit)) setLimit(null);
  }
  /** An alarm that is on must not show a limit that the band doesn't know. */
  function finishLimit() {
    // With the alarm off, the typed limit waits as a draft until the switch is turned on. With it
    // on and a setting of 100, typing 120 sends the alarm again with 120, while typing 100 sends
    // nothing.
    if (settings.heartAlarm && wantedLimit !== settings.heartLimit) void turnHeartAlarm(true);
  }
  async function finishGoal() {
    if (await saveGoal(numberIn(shownGoal))) setGoal(null);
  }
  // The switch shows the confirmed setting rather than a draft of its own, so its position follows
  // `settings` and not the tap.
  const switchFor = (name: Switch, label: string, turn: (isOn: boolean) => Promise<unknown>) => (
    <AppSwitch label={label} value={settings[name]} disabled={!connected} onChange={(isOn) => void turn(isOn)} />
  );

  return (
    <View>
      <H5SectionHeader title="健康监测设置" subtitle="对齐原厂设置：监测、告警、目标、找设备" />
      <DeviceSettingsGroup title="监测">
        <DeviceSettingsRow
          label="定时心率监测"
          trailing={switchFor("heartMonitor", "定时心率监测", (isOn) => setHeartMonitor(isOn, shownInterval))}
        />
        <DeviceSettingsRow
          label="定时体温监测"
          trailing={switchFor("temperatureMonitor", "定时体温监测", (isOn) =>
            setTemperatureMonitor(isOn, shownInterval),
          )}
        />
        <DeviceSettingsRow label="监测间隔" value={`${shownInterval} 分钟`} last />
        <Button
          label="调整监测间隔 (+5 分钟)"
          variant="secondary"
          fullWidth
          disabled={!connected}
          onPress={lengthen}
          style={styles.button}
        />
      </DeviceSettingsGroup>

      <DeviceSettingsGroup title="告警">
        <DeviceSettingsRow
          label="心率过高告警"
          trailing={
            <View style={styles.alarm}>
              <NumberField label="心率阈值" value={shownLimit} onChange={setLimit} onEnd={finishLimit} />
              {switchFor("heartAlarm", "心率过高告警", turnHeartAlarm)}
            </View>
          }
        />
        <DeviceSettingsRow
          label="血氧过低告警"
          trailing={
            <View style={styles.alarm}>
              <AppText style={styles.limit}>{`<${LEAST_SPO2}%`}</AppText>
              {switchFor("spo2Alarm", "血氧过低告警", setSpo2Alarm)}
            </View>
          }
          last
        />
      </DeviceSettingsGroup>

      <DeviceSettingsGroup title="目标">
        <DeviceSettingsRow
          label="步数目标"
          trailing={<NumberField label="步数目标" value={shownGoal} onChange={setGoal} />}
          last
        />
        <Button
          label="保存步数目标"
          variant="secondary"
          fullWidth
          disabled={!connected}
          onPress={() => void finishGoal()}
          style={styles.button}
        />
      </DeviceSettingsGroup>

      <Button
        label="找设备 / 振动"
        variant="secondary"
        fullWidth
        disabled={!connected}
        onPress={() => void findBand()}
        style={styles.find}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  alarm: { flexDirection: "row", alignItems: "center", gap: Spacing.md, marginLeft: "auto" },
  limit: { ...Typography.styles.secondary, color: Colors.text.secondary, fontVariant: ["tabular-nums"] },
  button: { marginBottom: Spacing.md },
  find: { marginTop: Spacing.lg },
});
