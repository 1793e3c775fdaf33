/*
 * Shows a switch for each kind of timed measurement and passes a change on to the native ring
 * module. The switches begin all on and take the ring's own state once it answers. A touch moves
 * the switch at once, before the ring has confirmed; when the command fails, the switch goes back
 * and a toast says so.
 */
import { useEffect, useState } from "react";
import { createLog } from "@/core/log";
import { DeviceSettingsGroup, DeviceSettingsRow } from "@/features/nights/deviceKit/settingsSections";
import type { CrpMonitor, CrpTimingMonitorState } from "@/platform/crpModule.types";
import { AppSwitch, showToast } from "@/ui";
import { crpNative } from "./crpNative";

const MONITORS: readonly { kind: CrpMonitor; label: string; name: string }[] = [
  { kind: "heartRate", label: "定时心率", name: "心率" },
  { kind: "bloodOxygen", label: "定时血氧", name: "血氧" },
  { kind: "hrv", label: "定时 HRV", name: "HRV" },
  { kind: "stress", label: "定时压力", name: "压力" },
  { kind: "temp", label: "定时体温", name: "体温" },
];
const ALL_ON: CrpTimingMonitorState = { heartRate: true, bloodOxygen: true, hrv: true, stress: true, temp: true };

const log = createLog("CrpRingPanel");

/** What the ring measures by itself. */
export function CrpMonitors() {
  const [monitors, setMonitors] = useState(ALL_ON);

  // Asked once, on mounting. If the ring doesn't answer, the switches stay at ALL_ON and only the
  // log tells of it.
  useEffect(() => {
    crpNative.getTimingMonitorState().then(setMonitors, (failure) => log.warn("getTimingMonitorState", failure));
  }, []);

  async function turn({ kind, name }: (typeof MONITORS)[number], isOn: boolean) {
    // Works on the latest state and touches one kind only, so a late failure of one switch doesn't
    // undo what was meanwhile changed on another.
    const show = (value: boolean) => setMonitors((others) => ({ ...others, [kind]: value }));
    const done = `${name}定时监测已${isOn ? "开启" : "关闭"}`;
    show(isOn);
    try {
      await crpNative.setTimingMonitor(kind, isOn);
      showToast(done);
    } catch (failure) {
      log.warn("setTimingMonitor", failure);
      show(!isOn);
      showToast(`${name}设置失败`);
    }
  }

  return (
    <DeviceSettingsGroup title="自动监测" footer="连接后默认开启；关闭后戒指不再后台采集对应数据">
      {MONITORS.map((monitor, index) => (
        <DeviceSettingsRow
          key={monitor.kind}
          label={monitor.label}
          last={index === MONITORS.length - 1}
          trailing={
            <AppSwitch
              label={monitor.label}
              value={monitors[monitor.kind]}
              onChange={(isOn) => void turn(monitor, isOn)}
            />
          }
        />
      ))}
    </DeviceSettingsGroup>
  );
}
