/*
 * Draws the tab contents of a HealthWear band from the one panel `state`, handing parts of it to
 * the band's own panels. Everything waits for `linkReady`: until then Measures draws nothing and
 * the other tabs show a pending notice. The inner panels are therefore mounted only on a ready
 * link, which is why `connected` is passed as a constant true.
 */
import { DeviceCapability } from "@/features/nights/deviceCore/contract/capabilities";
import { DeviceTabPending } from "@/features/nights/deviceKit/DeviceTabPending";
import type { PanelProps } from "@/features/nights/deviceKit/familyPanels";
import { HealthWearEcgPanel } from "./ecg/HealthWearEcgPanel";
import { HealthWearBandPanel } from "./HealthWearBandPanel";
import { HealthWearOtaPanel } from "./HealthWearOtaPanel";
import { HealthWearSettingsPanel } from "./HealthWearSettingsPanel";
import { HealthWearSportPanel } from "./HealthWearSportPanel";

export const nextStep = "概览可看趋势与 ECG；「运动」「设置」Tab 可用手环运动与 OTA";

export function Measures({ state }: PanelProps) {
  const { linkReady, dataLoading, sleepSyncing, bandSyncing, device, sensorData } = state;
  // Nothing rather than a pending notice here, unlike the other tabs.
  if (!linkReady) return null;
  return (
    <>
      <HealthWearEcgPanel
        connected
        syncBusy={dataLoading || sleepSyncing || bandSyncing}
        focused={state.ecgFocused}
        deviceId={device.mac}
      />
      <HealthWearBandPanel connected steps={sensorData.movementScore} section="all" />
    </>
  );
}

/** The curves of the day, as the band recorded them by itself. */
export function Trends({ state: { linkReady, initialExpandedChart, sensorData } }: PanelProps) {
  if (!linkReady) return <DeviceTabPending title="健康趋势加载中" subtitle="设备认证完成后将同步手环历史数据" />;
  // `as const` keeps "trends" a literal type instead of widening it to string when it is spread
  // into the panel's props.
  const chart = { section: "trends", initialExpandedChart } as const;
  // Made anew for each chart, which it then opens.
  return <HealthWearBandPanel key={initialExpandedChart} connected steps={sensorData.movementScore} {...chart} />;
}

export function Workout({ state }: PanelProps) {
  if (state.linkReady) return <HealthWearSportPanel connected />;
  return <DeviceTabPending title="运动功能加载中" subtitle="握手完成后可启动手环运动模式" />;
}

export function Settings({ state: { linkReady, capabilities } }: PanelProps) {
  // OTA needs two things: the ready link checked here and the capability listed for this device.
  if (!linkReady) return <DeviceTabPending title="设置加载中" subtitle="握手完成后可配置监测" />;
  return (
    <>
      <HealthWearSettingsPanel connected />
      {capabilities.includes(DeviceCapability.OTA) ? <HealthWearOtaPanel connected /> : null}
    </>
  );
}
