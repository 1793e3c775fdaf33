/*
 * Fits the ring's panels into the tabs of the device screen. Each tab shows a pending notice until
 * the link is ready and then passes the live state on, with movementScore as the step count.
 */
import { DeviceTabPending } from "@/features/nights/deviceKit/DeviceTabPending";
import type { PanelProps } from "@/features/nights/deviceKit/familyPanels";
import { CrpOtaPanel } from "./CrpOtaPanel";
import { CrpRingPanel } from "./CrpRingPanel";
import { CrpWorkoutPanel } from "./CrpWorkoutPanel";

export const nextStep = "点击 KPI 查看趋势，或点「即时测量」采集";

/** The curves of the day, as the ring recorded them by itself. */
export function Trends({ state: { linkReady, initialExpandedChart, sensorData } }: PanelProps) {
  if (!linkReady) return <DeviceTabPending title="体征趋势加载中" subtitle="握手完成后将自动拉取今日/昨日定时历史" />;
  // The const assertion keeps "trends" a literal type, which the panel's section needs when this
  // is spread.
  const chart = { section: "trends", initialExpandedChart } as const;
  // The panel is made anew for each chart, which it then opens.
  return <CrpRingPanel key={initialExpandedChart} connected steps={sensorData.movementScore} {...chart} />;
}

/**
 * The panel appears as soon as the link is ready, but a running synchronisation keeps its commands
 * disabled.
 */
export function Workout({ state: { linkReady, bandSyncing, sensorData } }: PanelProps) {
  if (!linkReady) return <DeviceTabPending title="运动功能加载中" subtitle="握手完成后可开始步行/跑步并查看记录" />;
  return <CrpWorkoutPanel connected deviceReady={!bandSyncing} steps={sensorData.movementScore} />;
}

/**
 * Both sections wait for the link, so each has its own notice until then. A synchronisation holds
 * back only the firmware panel.
 */
export function Settings({ state: { linkReady, bandSyncing, sensorData } }: PanelProps) {
  if (linkReady) {
    return (
      <>
        <CrpOtaPanel connected deviceReady={!bandSyncing} />
        <CrpRingPanel connected steps={sensorData.movementScore} section="monitors" />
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
