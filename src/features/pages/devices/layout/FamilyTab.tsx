/*
 * Both tabs pick the panel by the family module at hand: `crp` first, then `healthwear`, and
 * nothing when neither is there. Until `linkReady` a pending notice takes the panel's place, so no
 * panel is mounted before its link is ready.
 */
import { DeviceTabPending } from "@/features/nights/deviceKit/DeviceTabPending";
import type { ControlState } from "../control/types";
import type { Panels } from "./layoutRules";

interface Props {
  state: ControlState;
  panels: Panels;
}

/** The curves of the day, as the device recorded them by itself. */
export function TrendsTab({ state, panels: { crp, healthwear } }: Props) {
  // As `initialExpandedChart` is also the panel's key, a change of it mounts a fresh panel and
  // drops what the old one held.
  const { linkReady, initialExpandedChart, sensorData } = state;
  // Made anew for each chart, which it then opens.
  const trends = { connected: true, steps: sensorData.movementScore, section: "trends", initialExpandedChart } as const;
  if (crp) {
    if (linkReady) return <crp.CrpRingPanel key={initialExpandedChart} {...trends} />;
    return <DeviceTabPending title="体征趋势加载中" subtitle="握手完成后将自动拉取今日/昨日定时历史" />;
  }
  if (!healthwear) return null;
  if (linkReady) return <healthwear.HealthWearBandPanel key={initialExpandedChart} {...trends} />;
  return <DeviceTabPending title="健康趋势加载中" subtitle="设备认证完成后将同步手环历史数据" />;
}

export function WorkoutTab({ state, panels: { crp, healthwear } }: Props) {
  const { linkReady, bandSyncing, sensorData } = state;
  if (crp) {
    // A ready link isn't enough here: during a band sync the panel is mounted, but is told that
    // the device isn't ready.
    if (linkReady) return <crp.CrpWorkoutPanel connected deviceReady={!bandSyncing} steps={sensorData.movementScore} />;
    return <DeviceTabPending title="运动功能加载中" subtitle="握手完成后可开始步行/跑步并查看记录" />;
  }
  if (!healthwear) return null;
  if (linkReady) return <healthwear.HealthWearSportPanel connected />;
  return <DeviceTabPending title="运动功能加载中" subtitle="握手完成后可启动手环运动模式" />;
}
